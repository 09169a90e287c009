/*
 * Turns the printer's cached answers into selections in the installable options of its device
 * sheet. ApplyBidiResults does nothing unless answers wait; then an InstalledParts object reads
 * the attached models once, and its apply methods translate one group of answers after the other.
 * Keywords such as "name-number-kind" in the driver's description link the device's words with the
 * driver's options. A question without a stored answer normally leaves its feature as it was,
 * while a stored answer without a value means that the part is missing. The waiting mark is
 * cleared last, so people's later corrections aren't overwritten by the same answers.
 */
#include "device/installable_options.h"

#include <algorithm>
#include <array>

#include "device/device_query.h"
#include "device/name_lists.h"
#include "device/questions.h"
#include "options/feature_tests.h"
#include "options/memory_options.h"
#include "private_devmode.h"
#include "rules/ui_context.h"
#include "text.h"

namespace {
using Texts = std::vector<std::u16string>;

bool isNone(std::u16string_view option) {
    return equalNoCase(option, u"NONE") || equalNoCase(option, u"NOTINSTALLED") ||
           equalNoCase(option, u"FALSE");
}

/// The parts of "Tray3-500-LOWER_CASSETTE"; missing ones are empty.
std::array<std::u16string_view, 3> partsOf(std::u16string_view option) {
    // The views point into the caller's text, which must outlive them. Without a dash the part
    // takes all the rest, and both uses of min keep the cut inside the text: "MP" gives "MP" and
    // two empty parts. Anything behind a third dash is dropped.
    std::array<std::u16string_view, 3> parts;
    for (std::u16string_view& part : parts) {
        const std::size_t end = std::min(option.find(u'-'), option.size());
        part = option.substr(0, end);
        option.remove_prefix(std::min(end + 1, option.size()));
    }
    return parts;
}

/// Whether one of the device's models contains the word.
bool names(const Texts& models, std::u16string_view word) {
    // Each model contains the empty word, so a description without its second part would otherwise
    // match whatever is attached.
    return !word.empty() && std::any_of(models.begin(), models.end(), [&](const std::u16string& model) {
        return containsNoCase(model, word);
    });
}

/// The device's answers, and the options that follow from them.
class InstalledParts {
public:
    // The cache is kept by reference and must outlive this object. Models without text are
    // skipped, so a position in these lists doesn't tell the number of the handler or input;
    // methods that need the number ask the cache again.
    InstalledParts(CZVUiContext& sheet, const AnswerCache& cache) : options(sheet.options()), cache(cache) {
        for (int handler = 1; handler <= kPaperHandlers; ++handler) {
            add(handlers, formatText(u"PHD%d-MODEL", {handler}));
            for (int option = 1; option <= storedOptionCount(cache, handler); ++option)
                add(handlerOptions, handlerOption(handler, option));
        }
        for (int input = 1; input <= kInputs; ++input) add(inputs, formatText(u"prtInputModel%d", {input}));
    }

    void applyMemory();
    void applyFlags();
    void applyAccessory();
    void applyMailboxMode();
    void applyFinisher(Feature feature);
    void applyTrays();

private:
    static constexpr int kInputs = 15;

    /// What nobody asked for, since the description has questions of its own, stays as it is.
    bool isAsked(const WCHAR* question, int last) const {
        // Looks for stored answers, not for usable ones: a single answer without text or number is
        // enough to show that the question was put.
        for (int number = 1; number <= last; ++number)
            if (cache.stored(formatText(question, {number}))) return true;
        return false;
    }
    void add(Texts& texts, const std::u16string& name) const {
        if (auto text = cache.text(name)) texts.push_back(std::move(*text));
    }
    Texts keywords(const FeatureName& feature) const { return options.keywords(feature, kPrinterSheet); }
    void setInstalled(Feature feature, bool installed);

    ChangeableItems options;
    const AnswerCache& cache;
    Texts handlers;        // models of what is attached to the printer
    Texts handlerOptions;  // and of what is built into that
    Texts inputs;
};

// --- memory, and parts that are there or not

void InstalledParts::applyMemory() {
    constexpr DWORD kKilobytes = 1024;  // in a megabyte
    // The division drops fractions of a megabyte: 65536 becomes 64, but 65535 becomes 63. Without
    // a number, or without an option for that size, the selection stays.
    const auto answer = cache.number(u"hrMemorySize");
    const auto option = answer ? memoryOption(options, static_cast<int>(*answer / kKilobytes)) : std::nullopt;
    if (option) options.select(Feature::Memory, *option, kPrinterSheet);
}

void InstalledParts::setInstalled(Feature feature, bool installed) {
    if (exists(options, feature) && isInstalled(options, feature) != installed)
        options.select(feature, installed, kPrinterSheet);
}

void InstalledParts::applyFlags() {
    constexpr WCHAR kSecondPath[] = u"prtMediaPathType2";
    // Here the number itself doesn't matter. A stored answer that holds one means that the unit is
    // there, and a stored answer without one that it is missing.
    if (cache.stored(kSecondPath)) setInstalled(Feature::DuplexUnit, cache.number(kSecondPath).has_value());
    constexpr DWORD kHardDisk = 3;
    constexpr WCHAR kStorage[] = u"hrDiskStorageMedia%d";
    constexpr int kLastStorage = 4;
    // One disk among the storages 2 to 4 is enough. A missing number compares unequal to
    // kHardDisk, so it needs no test of its own.
    bool hasDisk = false;
    for (int storage = 2; storage <= kLastStorage; ++storage)
        hasDisk |= cache.number(formatText(kStorage, {storage})) == kHardDisk;
    if (isAsked(kStorage, kLastStorage)) setInstalled(Feature::PrinterHardDisk, hasDisk);
}

// --- what is attached behind the printer

/// The device and the driver have different words for some accessories.
bool isAccessory(const std::u16string& model, std::u16string_view option) {
    constexpr struct {
        const WCHAR *device, *driver;
    } kWords[] = {{u"JOB SEPARATOR", u"JobSeparator"},
                  {u"MAILBOX", u"Mailbox"},
                  {u"SORTER/COLLATOR", u"Sorter"},
                  {u"STACKER", u"Stacker"},
                  {u"FUNCTION SEPARATOR", u"FunctionSeparator"}};
    // Other options have been matched by their description already and need no second test. For
    // these, one row must fit on both sides: a model with "STACKER" goes with "QBXStacker" but not
    // with "QBXSorter". Case counts only in the driver's word.
    if (!option.starts_with(u"QBX")) return true;
    return std::any_of(std::begin(kWords), std::end(kWords), [&](const auto& word) {
        return containsNoCase(model, word.device) && option.find(word.driver) != option.npos;
    });
}

/// A driver that doesn't say how the device calls its accessories leaves them to a person.
void InstalledParts::applyAccessory() {
    const Texts descriptions = keywords(Feature::InstallableHCO),
                accessories = keywords(Feature::AccessoryOutputBins);
    if (descriptions.empty() || accessories.empty() || !isAsked(u"PHD%d-MODEL", kPaperHandlers)) return;
    // A description links the two sides: it must contain the driver's keyword, and its second part
    // must occur in the model of an attached handler.
    const auto matches = [&](const std::u16string& accessory) {
        for (const std::u16string& description : descriptions) {
            const auto word = partsOf(description)[1];
            if (word.empty() || description.find(accessory) == description.npos) continue;
            for (const std::u16string& model : handlers)
                if (containsNoCase(model, word) && isAccessory(model, accessory)) return true;
        }
        return false;
    };
    // The driver's order decides when several accessories match. The option for none is set aside
    // here, so that it can't win over a real accessory.
    auto chosen = std::find_if(accessories.begin(), accessories.end(), [&](const std::u16string& accessory) {
        return !isNone(accessory) && matches(accessory);
    });
    // The device was asked and nothing matched, so the option for none is taken, or the first
    // option when the driver has no such word. The list isn't empty at this point, so its
    // beginning is a real option.
    if (chosen == accessories.end()) chosen = std::find_if(accessories.begin(), accessories.end(), isNone);
    if (chosen == accessories.end()) chosen = accessories.begin();
    options.select(Feature::AccessoryOutputBins, static_cast<int>(chosen - accessories.begin()),
                   kPrinterSheet);
}

void InstalledParts::applyMailboxMode() {
    constexpr const WCHAR* kModes[] = {u"MailboxModeStacker", u"MailboxModeSeparator", u"MailboxModeCollator",
                                       u"MailboxModeMailbox"};
    constexpr BYTE kIsMailbox = 1;
    for (int handler = 1; handler <= kPaperHandlers; ++handler) {
        const auto memory = cache.stored(formatText(u"PHD%d-DEVICE-MEMORY", {handler}));
        // Both bytes are read below, so a shorter answer must be passed over first. A handler
        // without a model counts as absent, even if its memory was stored.
        if (!cache.text(formatText(u"PHD%d-MODEL", {handler})) || !memory || memory->bytes.size() < 2)
            continue;
        const BYTE mode = memory->bytes[1];
        // The device counts its modes from 1: the bytes 1 and 2 select "MailboxModeSeparator",
        // which is kModes[1]. Anything outside 1 to 4 would read beyond the table and sends the
        // search to the next handler. The first usable mailbox decides; without one the option
        // stays.
        if (memory->bytes[0] != kIsMailbox || mode < 1 || mode > std::size(kModes)) continue;
        options.select(Feature::MailboxModes, kModes[mode - 1], kPrinterSheet);
        return;
    }
}

/// The units of all handlers together: one that lacks a unit says nothing about the others.
void InstalledParts::applyFinisher(Feature feature) {
    const Texts descriptions = keywords(Feature::InstallableFinisher), units = keywords(feature);
    // Without a single model of a built-in option nothing can be concluded, so the unit stays as
    // it was.
    if (handlerOptions.empty() || descriptions.empty() || units.empty()) return;
    int chosen = 0;
    for (int index = 0; const std::u16string& unit : units) {
        const bool matches =
            std::any_of(descriptions.begin(), descriptions.end(), [&](const std::u16string& description) {
                return description.find(unit) != description.npos &&
                       names(handlerOptions, partsOf(description)[1]);
            });
        // The option for none is only remembered while the search goes on; a real match ends it.
        // With the units NONE, A and B and a match for B, chosen goes from 0 to 2; without a match
        // it stays at NONE. If there is no such option either, the first unit is taken.
        if (isNone(unit) || matches) chosen = index;
        if (!isNone(unit) && matches) break;
        ++index;
    }
    options.select(feature, chosen, kPrinterSheet);
}

// --- trays

/// Which input of the device tells the capacity of a kind of tray; nothing for an unknown kind.
std::optional<int> inputOf(std::u16string_view kind) {
    // Whole words are compared, so "LOWER_CASSETTE" isn't taken for "CASSETTE". Kinds may share an
    // input: "CASSETTE" and "UPPER_CASSETTE" both read 2, "HCI" and "MIDDLE_CASSETTE" both read 5.
    constexpr struct {
        const WCHAR* kind;
        int input;
    } kKinds[] = {{u"MP", 1},       {u"CASSETTE", 2},        {u"UPPER_CASSETTE", 2},  {u"LOWER_CASSETTE", 3},
                  {u"HCI", 5},      {u"ENVELOPE_FEEDER", 4}, {u"MIDDLE_CASSETTE", 5}, {u"MIT", 6},
                  {u"TRAY_21", 7},  {u"TRAY_22", 8},         {u"TRAY_23", 9},         {u"TRAY_24", 10},
                  {u"TRAY_25", 11}, {u"TRAY_26", 12}};
    for (const auto& row : kKinds)
        if (equalNoCase(row.kind, kind)) return row.input;
    return {};
}

// What one description says about a tray. Several records may carry the same name, and one that is
// installed outweighs the others.
struct TrayRecord {
    std::u16string name;
    bool isInstalled;
};

void InstalledParts::applyTrays() {
    std::vector<TrayRecord> records;
    for (const std::u16string& size : keywords(Feature::InstallableTraySize)) {
        const auto [name, number, kind] = partsOf(size);
        const auto input = inputOf(kind);
        const std::u16string question = formatText(u"prtInputMaxCapacity%d", {input.value_or(0)});
        // A known kind that nobody asked about gets no record, which is different from a record of
        // a missing tray: only the latter can switch an option off.
        if (input && !cache.stored(question)) continue;
        const auto capacity = cache.number(question);
        // "Tray3-500-LOWER_CASSETTE" is installed when prtInputMaxCapacity3 is 500. With 250, or
        // with a stored answer that has no number, Tray3 is recorded as missing.
        records.push_back({std::u16string(name),
                           capacity && static_cast<int>(*capacity) == leadingNumber(number).value_or(0)});
    }
    const bool areNamesAsked =
        isAsked(u"PHD%d-MODEL", kPaperHandlers) || isAsked(u"prtInputModel%d", kInputs);
    // If no model was asked for, the list is replaced by an empty one; otherwise silence would be
    // recorded as missing trays.
    for (const std::u16string& one : areNamesAsked ? keywords(Feature::InstallableTrayName) : Texts()) {
        const auto parts = partsOf(one);
        records.push_back({std::u16string(parts[0]), names(handlers, parts[1]) || names(inputs, parts[1])});
    }
    if (records.empty()) return;
    // With installed false this tells whether a record knows the name at all; with true, whether
    // at least one of those records found the tray.
    const auto find = [&](const std::u16string& name, bool installed) {
        return std::any_of(records.begin(), records.end(), [&](const TrayRecord& record) {
            return equalNoCase(record.name, name) && (record.isInstalled || !installed);
        });
    };
    for (const std::u16string& feature : keywords(Feature::InstallableTrayFeatureName)) {
        // Either the feature is a tray by itself, or its options are trays.
        if (find(feature, false)) {
            options.select(feature, find(feature, true), kPrinterSheet);
            continue;
        }
        const Texts trays = keywords(feature);
        // None of the options is a tray with a record, so the answers say nothing about this
        // feature.
        if (std::ranges::none_of(trays, [&](const std::u16string& one) { return find(one, false); }))
            continue;
        // The first installed tray in the driver's order wins, then the option for none. If the
        // driver has neither, the selection stays.
        auto tray = std::ranges::find_if(trays, [&](const std::u16string& one) { return find(one, true); });
        if (tray == trays.end()) tray = std::ranges::find_if(trays, isNone);
        if (tray != trays.end()) options.select(feature, *tray, kPrinterSheet);
    }
}
}  // namespace

void ApplyBidiResults(CZVUiContext& sheet) {
    if (!sheet.core) return;
    const AnswerCache cache(sheet.core->hPrinter);
    // A missing value compares unequal to 1 as well, so a printer that was never asked ends here.
    if (cache.firstWord(kAnswersWait) != DWORD{1}) return;
    InstalledParts parts(sheet, cache);
    parts.applyMemory();
    parts.applyFlags();
    parts.applyAccessory();
    parts.applyMailboxMode();
    for (const Feature unit : {Feature::PunchUnitType, Feature::PostInsertionKit}) parts.applyFinisher(unit);
    parts.applyTrays();
    // Comes after applyAccessory, because the names of the output bins are stored only if the
    // options show a mailbox.
    storeDeviceNames(sheet.options(), sheet.core->hPrinter);
    // Stays the last step: if an exception ends the work earlier, the answers are still waiting
    // for the next call.
    cache.put(kAnswersWait, DWORD{0});
}

// Has to agree with the apply methods above: a feature that they begin to select belongs here too,
// or people would still be taken to decide about it.
bool isToldByPrinter(const OptionItems& options, std::u16string_view feature) {
    const auto is = [&](Feature one) { return equalNoCase(options.keywordFor(one), feature); };
    // Some are told in words that only the driver's description translates.
    if (is(Feature::AccessoryOutputBins)) return exists(options, Feature::InstallableHCO);
    if (is(Feature::PunchUnitType) || is(Feature::PostInsertionKit))
        return exists(options, Feature::InstallableFinisher);
    const auto trays = options.keywords(Feature::InstallableTrayFeatureName, kPrinterSheet);
    return is(Feature::Memory) || is(Feature::DuplexUnit) || is(Feature::PrinterHardDisk) ||
           is(Feature::MailboxModes) || is(Feature::InstalledRolls) ||
           std::ranges::any_of(trays, [&](const std::u16string& tray) { return equalNoCase(tray, feature); });
}

void VHideInstallableTrayItems(CZVUiContext& sheet) {
    // These are the features that applyAccessory, applyFinisher and applyTrays read as their
    // dictionary. Another one of that sort must be added here to keep it off the sheet.
    for (const Feature feature :
         {Feature::InstallableTrayFeatureName, Feature::InstallableTraySize, Feature::InstallableTrayName,
          Feature::InstallableHCO, Feature::InstallableFinisher})
        sheet.options().hide(feature, kPrinterSheet);
}
