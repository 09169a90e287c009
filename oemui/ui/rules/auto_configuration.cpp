/*
 * Asks the device which parts, cartridges and media it has and puts the answers into the options
 * of the printer's sheet. Before system version 5.1 the answer comes from an empty job and the
 * status text it leaves behind, later from the device port of the context. Without an answer the
 * options for parts stay as they are.
 */
#include "rules/auto_configuration.h"

#include <array>
#include <cstring>

#include "frame/czv_ui_context.h"
#include "printer_data.h"
#include "rules/feature_tests.h"
#include "system_version.h"

namespace {
constexpr WCHAR kStatusText[] = u"ZVSTSSTR";
constexpr WCHAR kCartridges[] = u"ZVConfigureCartridge";

// The status value: two characters, then twelve hexadecimal digits.
constexpr std::size_t kFirstDigit = 2, kDigits = 12;
// Counted from the first digit: in "AB001900000000" the second tray's digit is the 1 and the
// duplex unit's is the 9.
constexpr std::size_t kSecondTrayDigit = 2, kDuplexDigit = 3;

// A character that is no hexadecimal digit counts as 0, the same as a part that isn't there.
int hexDigit(WCHAR c) {
    const WCHAR upper = upperAscii(c);
    return upper >= u'0' && upper <= u'9'   ? upper - u'0'
           : upper >= u'A' && upper <= u'F' ? upper - u'A' + 10
                                            : 0;
}

void selectPart(const OptionItems& options, const WCHAR* feature, int option) {
    OPTITEM* item;
    if (options.find(feature, item) == kOptionDone)
        options.apply(*item, {.select = option, .mode = kPrinterSheet});
}

/// The language monitor leaves the printer's answer to any job in the printer's data.
std::optional<std::u16string> askThroughJob(HANDLE printer) {
    // The old value goes first, so that whatever is read after the pause was written since. The
    // job has no pages, and the calling thread sleeps for the whole two seconds.
    DeletePrinterDataW(printer, const_cast<WCHAR*>(kStatusText));
    DOC_INFO_1W document{const_cast<WCHAR*>(u"UpdateNow2KJob"), nullptr, const_cast<WCHAR*>(u"RAW")};
    if (!StartDocPrinterW(printer, 1, reinterpret_cast<BYTE*>(&document)) || !EndDocPrinter(printer))
        return {};
    Sleep(2000);
    return readPrinterText(printer, nullptr, kStatusText);
}

/// Placeholders for media that the printer's owner names.
template <class Use>
void nameFreeMedia(const CZVUiContext& context, std::span<const std::u16string> names, Use use) {
    OPTITEM* media;
    if (context.options().find(u"MediaType", media) != kOptionDone) return;
    auto name = names.begin();
    for (int i = 0; i < optionCount(*media); ++i) {
        OPTPARAM& option = *optionAt(*media, i);
        // A visible option named by a single space is a free place. Once it has a name it isn't
        // taken for one again.
        if (option.Flags & OPTPF_HIDE || textAt(nameOf(option)) != u" ") continue;
        while (name != names.end() && name->empty()) ++name;
        if (name == names.end()) return;
        const std::u16string text = (name++)->substr(0, 255);
        const std::size_t bytes = (text.size() + 1) * sizeof(WCHAR);
        // The core frees it with its heap.
        void* const copy = HeapAlloc(context.block->hOEMHeap, HEAP_ZERO_MEMORY, bytes);
        if (!copy) return;
        option.pData = static_cast<WCHAR*>(std::memcpy(copy, text.c_str(), bytes));
        use(text);
    }
}
}  // namespace

// The last status field wins when there are several. One with fewer than 14 characters gives
// nothing, which keeps the two indexes below within the text.
std::optional<StatusDigits> readStatus(std::u16string_view answer) {
    std::u16string_view status;
    while (!answer.empty()) {
        const std::size_t end = std::min(answer.find(u';'), answer.size());
        const std::u16string_view field = answer.substr(0, end);
        for (const std::u16string_view start : {u"VSTATUS:", u"S:"})
            if (field.starts_with(start)) status = field.substr(start.size());
        answer.remove_prefix(std::min(end + 1, answer.size()));
    }
    if (status.size() < kFirstDigit + kDigits) return {};
    return StatusDigits{hexDigit(status[kFirstDigit + kDuplexDigit]),
                        hexDigit(status[kFirstDigit + kSecondTrayDigit])};
}

bool DeviceIdAutoConfigure(const CZVUiContext& context) {
    const OptionItems options = context.options();
    if (!context.block || !isInstalled(options, u"ZVEnableDeviceIDEAC")) return false;
    const bool asksTray = isOffered(options, u"ZVNQueryTray2");
    std::optional<int> duplex, tray;
    if (!isSystemAtLeast(5, 1)) {
        const auto answer = askThroughJob(context.block->hPrinter);
        if (const auto status = answer ? readStatus(*answer) : std::nullopt) {
            // The highest bit of the digit decides: 9 means a duplex unit, 7 means none.
            duplex = status->duplexUnit >= 8;
            tray = status->secondTray != 0;
        }
    } else if (DeviceQuery* const device = context.ports.device) {
        duplex = device->duplexUnit();
        tray = asksTray ? device->secondTray() : std::nullopt;
    }
    // An answer other than 1 selects option 0, while no answer leaves the option alone.
    if (duplex) selectPart(options, u"DuplexUnit", *duplex == 1);
    if (asksTray && tray) selectPart(options, u"Tray2", *tray == 1);
    return duplex || (asksTray && tray);
}

// TRUE tells that the item exists, not that it can be used: without a way to ask the device it is
// hidden and TRUE still comes back.
BOOL CZVUiContext::BRunAutoConfiguration() const {
    OPTITEM* item;
    if (options().find(u"AutoConfiguration", item) != kOptionDone) return FALSE;
    if ((ports.device && ports.device->canUpdate()) || exists(options(), u"ZVEnableDeviceIDEAC")) return TRUE;
    options().hide(u"AutoConfiguration", kPrinterSheet);
    if (BIsPlotvanePrinter()) options().select(u"AutoConfiguration", 0, kPrinterSheet);
    return TRUE;
}

int CZVUiContext::BConfigureCartridge() const {
    // State 4 selects option 2, for example. The -1 for state 0 is never used, as the selection
    // below needs a state above 0, and a state of 6 or more selects nothing.
    constexpr std::array<int, 6> kOptionOf = {-1, 1, 0, 3, 2, 4};  // by the cartridges' state
    const int state = ports.device ? ports.device->cartridges() : 0;
    const auto own = options().option(kCartridges);
    // Only a known state together with the value "FALSE" lets the device's answer decide the
    // option.
    const bool forced = state == 0 || !own || !equalNoCase(*own, u"FALSE");
    OPTITEM* item;
    if (forced && options().find(kCartridges, item) == kOptionDone && item->Sel != 0)
        options().apply(*item, {.select = 0, .mode = kPrinterSheet});
    if (options().find(u"ZVConfigureCartridgeOption", item) != kOptionDone) return state;
    if (!forced && state > 0 && state < static_cast<int>(kOptionOf.size()))
        item->Sel = optionAt(*item, kOptionOf[static_cast<std::size_t>(state)])
                        ? kOptionOf[static_cast<std::size_t>(state)]
                        : item->Sel;
    // When forced, the option is open to the user and reports its changes; otherwise it is locked
    // on what the device told. State 0 leaves its flags alone.
    if (state != 0 && forced)
        options().apply(
            *item, {.set = OPTIF_CALLBACK | OPTIF_CHANGED, .clear = OPTIF_DISABLED, .mode = kPrinterSheet});
    else if (state != 0)
        options().apply(*item, {.set = OPTIF_CHANGED | OPTIF_DISABLED, .mode = kPrinterSheet});
    return state;
}

// Returns just the names that found a free place, as they were shortened.
std::vector<std::u16string> CZVUiContext::BAddBidiMediaTypes() const {
    std::vector<std::u16string> added;
    if (!ports.device) return added;
    nameFreeMedia(*this, ports.device->mediaNames(),
                  [&](const std::u16string& name) { added.push_back(name); });
    return added;
}

void CZVUiContext::BSetMediaTypeOptionTexts(std::span<const std::u16string> names) const {
    nameFreeMedia(*this, names, [](const std::u16string&) {});
}
