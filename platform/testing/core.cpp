/*
 * Lets tests drive a printer's options without a window and see which updates the core was told
 * of. A State ties together the settings read from a description, the option tree over them, a
 * DEVMODE and the block that a plug-in receives. choose() changes an item and passes it to the
 * tree's update, while conflicts() reads the marks on the options. Separately, CoreUpdates hooks
 * record() into the core, which gathers calls in one list for the whole process until take()
 * empties it.
 */
#include "testing/core.h"

#include <mutex>
#include <stdexcept>
#include <utility>

#include "drivercore/devmode.h"
#include "drivercore/option_tree.h"
#include "kernel/machine.h"

namespace platform {
namespace {

// Guards the list below, since record() runs on whichever thread makes the update.
std::mutex updatesLock;
std::vector<CoreUpdate> updates;

void record(const OPTITEM& item, LONG previous, DWORD mode) {
    const USERDATA* keyword = reinterpret_cast<const USERDATA*>(item.UserData);
    // Sel counts as an index only when the item has a type and the value lies within it. With a
    // Count of 3, a Sel of 3 or -1 reads no option and is recorded as unmarked.
    const bool isOption = item.pOptType && item.Sel >= 0 && item.Sel < item.pOptType->Count;
    const BYTE flags = isOption ? item.pOptType->pOptParam[item.Sel].Flags : BYTE{0};
    std::lock_guard guard(updatesLock);
    updates.push_back({keyword && keyword->pKeyWordName ? keyword->pKeyWordName : "", item.DMPubID, item.Sel,
                       previous, mode, (flags & OPTPF_OVERLAY_WARNING_ICON) != 0,
                       (item.Flags & OPTIF_CHANGED) != 0});
}

constexpr std::size_t kPluginBytes = 6552;

}  // namespace

CoreUpdates::CoreUpdates() {
    // Throws away what an earlier recorder left behind. It comes before the watching starts, so
    // that no call of this recorder's own time is lost.
    take();
    drivercore::watchUpdates(record);
}
CoreUpdates::~CoreUpdates() {
    drivercore::watchUpdates(nullptr);
}

std::vector<CoreUpdate> CoreUpdates::take() {
    std::lock_guard guard(updatesLock);
    // Swapping under the lock hands each recorded call out once, even while other threads add
    // more.
    return std::exchange(updates, {});
}

// The block points into the other members, so a State must stay at one address. PrinterOptions
// holds it by pointer, and moving the options leaves those addresses valid.
struct PrinterOptions::State {
    State(std::shared_ptr<const drivercore::Description> description, DWORD mode)
        : settings(std::move(description)),
          tree(settings, mode),
          name(u"Test printer"),
          devmode(drivercore::writeDevmode(settings, name, kPluginBytes)),
          heap(HeapCreate(0, 0, 0)) {
        block = {.cbSize = sizeof(OEMCUIPPARAM),
                 .poemuiobj = tree.object(),
                 .pPrinterName = name.data(),
                 .hOEMHeap = heap,
                 .pPublicDM = devmode.get(),
                 .pOEMDM = drivercore::pluginPart(*devmode.get()).data(),
                 .pDrvOptItems = tree.items().data(),
                 .cDrvOptItems = static_cast<DWORD>(tree.items().size())};
    }
    ~State() { HeapDestroy(heap); }

    /// -1 when the feature has no such option.
    int indexOf(std::string_view feature, std::string_view option) const {
        // The feature must exist, as its index is used unchecked; choose() and conflicts() come
        // here only after finding its item.
        const auto& description = settings.choices.description();
        return optionIndex(description.features[static_cast<std::size_t>(description.featureIndex(feature))],
                           option);
    }

    // The order of these members matters: the tree is built from the settings, and the DEVMODE
    // from the settings and the name.
    drivercore::Settings settings;
    drivercore::OptionTree tree;
    std::u16string name;
    drivercore::DevmodeBlock devmode;
    HANDLE heap;
    OEMCUIPPARAM block{};
};

PrinterOptions::PrinterOptions(std::unique_ptr<State> state) : state_(std::move(state)) {}
PrinterOptions::PrinterOptions(const std::filesystem::path& description, DWORD mode)
    : state_(std::make_unique<State>(drivercore::readDescription(description), mode)) {}
// Defaulted here and not in the header, because destroying the pointer needs the complete State.
PrinterOptions::PrinterOptions(PrinterOptions&&) noexcept = default;
PrinterOptions::~PrinterOptions() = default;

PrinterOptions PrinterOptions::fromText(std::string_view text, DWORD mode) {
    // A text in a test stands alone: when it asks for another file, this reader throws instead of
    // looking on the disk.
    const auto noFiles = [](const std::string& name) -> std::string {
        throw std::runtime_error("no file " + name);
    };
    auto description =
        std::make_shared<const drivercore::Description>(drivercore::parseDescription(text, "test", noFiles));
    return PrinterOptions(std::make_unique<State>(std::move(description), mode));
}

OEMCUIPPARAM* PrinterOptions::block() {
    return &state_->block;
}

OPTITEM* PrinterOptions::item(std::string_view feature) {
    return state_->tree.itemOf(feature);
}

std::string PrinterOptions::chosen(std::string_view feature) {
    const std::string* value = state_->settings.valueOf(feature);
    return value ? *value : std::string();
}

bool PrinterOptions::choose(std::string_view feature, std::string_view option) {
    OPTITEM* found = item(feature);
    const int index = found ? state_->indexOf(feature, option) : -1;
    if (index < 0) return false;
    // The new selection and the changed flag are set before the update, which gets the item as it
    // is now and the old selection beside it.
    const LONG previous = std::exchange(found->Sel, index);
    found->Flags |= OPTIF_CHANGED;
    state_->tree.update(*found, previous, OEMCUIP_DOCPROP);
    return true;
}

bool PrinterOptions::conflicts(std::string_view feature, std::string_view option) {
    const OPTITEM* found = item(feature);
    const int index = found ? state_->indexOf(feature, option) : -1;
    // Looks at the option asked about, not at the chosen one, so a conflict can be seen before
    // anything is chosen.
    return index >= 0 && (found->pOptType->pOptParam[index].Flags & OPTPF_OVERLAY_WARNING_ICON) != 0;
}

std::filesystem::path samplePrinter(std::string_view file) {
    return driverDisk() / file;
}

}  // namespace platform
