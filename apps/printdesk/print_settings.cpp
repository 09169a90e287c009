/*
 * Turns the options of the command line into the DEVMODE that a job prints with. It starts from
 * the user's printing preferences, and these stay as they are unless an option changes them or
 * they stand in its way. Changes go two ways: straight into the public and private fields of the
 * DEVMODE, and as pairs of feature and option that are collected and handed to the driver
 * together. The driver checks them and gives back the settings that follow, which are what the
 * caller gets.
 */
#include "print_settings.h"

#include <prcomoem.h>

#include <algorithm>
#include <charconv>

#include "common/cells.h"
#include "common/devmode_view.h"
#include "common/text.h"
#include "drivercore/choice_texts.h"
#include "drivercore/description.h"
#include "drivercore/job_settings.h"
#include "drivercore/opened_printer.h"
#include "drivercore/plugin.h"
#include "drivercore/printer.h"
#include "kernel/text.h"
#include "spooler/print_files.h"

namespace printdesk {

// print() accepts these options and refuses each of them beside --raw; Settings asks for them by
// the same spelling. A new entry needs a step in Settings as well, or it is accepted without any
// effect.
const std::map<std::string, Takes> kPrintSettings = {
    {"--paper", Takes::Value},
    {"--landscape", Takes::Nothing},
    {"--copies", Takes::Value},
    {"--collate", Takes::Nothing},
    {"--pages-per-sheet", Takes::Value},
    {"--page-order", Takes::Value},
    {"--borders", Takes::Nothing},
    {"--booklet", Takes::Value},
    {"--poster", Takes::Value},
    {"--two-sided", Takes::Value},
    {"--manual-two-sided", Takes::Nothing},
    {"--reverse", Takes::Nothing},
    {"--fit", Takes::Value},
    {"--watermark", Takes::Value},
    {"--preview", Takes::Nothing},
};

namespace {

/// Choices that lay out the sheet, each in its own way.
constexpr const char* kLayouts[] = {"--pages-per-sheet", "--booklet", "--poster"};

/// The words that a value may be; their place in the list is what counts.
int oneOf(const std::string& option, const std::string& value, const std::vector<std::string>& words) {
    const auto found = std::find(words.begin(), words.end(), value);
    if (found != words.end()) return static_cast<int>(found - words.begin());
    std::string known;
    for (const std::string& word : words) known += (known.empty() ? "" : ", ") + word;
    throw UsageError(option + " takes one of: " + known);
}

int numberOf(const std::string& option, const std::string& value, int lowest, int highest) {
    int number = 0;
    // from_chars takes no leading blank or plus sign and reports a number that overflows. The test
    // of `end` refuses what is left over: of "3x" it reads 3 but stops before the x.
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    if (error != std::errc() || end != value.data() + value.size() || number < lowest || number > highest)
        throw UsageError(option + " takes a number from " + std::to_string(lowest) + " to " +
                         std::to_string(highest));
    return number;
}

/// The number of a paper that the printer calls so, in the person's language or, as scripts need it, in
/// English.
SHORT paperNumber(const platform::drivercore::Description& printer, const std::string& name) {
    const std::u16string wanted = platform::toUtf16(name);
    std::string known;
    const int papers = printer.featureWithRole(DMPUB_FORMNAME);
    // `at` throws if the index is outside the list; a negative one becomes huge through the cast
    // and is caught that way. Hidden papers are neither found nor named in the message.
    for (const auto& paper : printer.features.at(static_cast<std::size_t>(papers)).options) {
        if (paper.hidden) continue;
        if (platform::equalNoCase(paper.name.shown(), wanted) ||
            platform::equalNoCase(paper.name.text, wanted))
            return static_cast<SHORT>(paper.id);
        known += "\n  " + platform::toUtf8(paper.name.shown());
    }
    throw UsageError("this printer has no paper called \"" + name + "\". It has:" + known);
}

/// The measures and the name of the paper before would count as well.
void setPaper(DEVMODEW& settings, SHORT paper) {
    settings.dmPaperSize = paper;
    // The flags say which fields count. With these three cleared, the number alone decides the
    // paper, whatever the other fields still hold.
    settings.dmFields &= ~(DM_PAPERWIDTH | DM_PAPERLENGTH | DM_FORMNAME);
    settings.dmFields |= DM_PAPERSIZE;
}

bool isLandscape(const DEVMODEW& settings) {
    return settings.dmOrientation == DMORIENT_LANDSCAPE;
}

// Serves for one call of make(). It refers to the printer's name and the arguments without copying
// them, so both must outlive it. `block_` points into `bytes_`, so `bytes_` must not be resized or
// replaced once the constructor has run.
class Settings {
public:
    Settings(const std::u16string& printer, const Arguments& arguments)
        : name_(printer),
          arguments_(arguments),
          opened_(printer),
          printer_(platform::drivercore::printerOf(opened_.get())),
          bytes_(platform::spooler::printingPreferences(printer)) {
        if (bytes_.empty()) throw UsageError("the driver doesn't answer for " + platform::toUtf8(printer));
        block_ = settingsBlockOf(devmode());
        if (!block_) throw UsageError(platform::toUtf8(printer) + " has no settings of its own to change");
    }

    // The order counts. makeRoom clears what the preferences hold before later steps write what
    // was asked for; `chosen_` keeps one value for each feature, so the later one wins.
    // changeSides needs the final paper, orientation and layout to know how a sheet is read.
    // keepChoices hands over the collected pairs, so nothing may be chosen after it, and takenOver
    // asks the driver about the finished whole.
    std::vector<unsigned char> make() {
        checkLayouts();
        makeRoom();
        changePage();
        changeLayout();
        changeSides();
        changeExtras();
        keepChoices();
        return takenOver();
    }

private:
    DEVMODEW* devmode() { return reinterpret_cast<DEVMODEW*>(bytes_.data()); }
    /// Chooses what an option of the command line stands for.
    void choose(const char* option, std::string feature, std::string value) {
        // The key is the name that this printer uses, with or without the prefix. What it doesn't
        // know is refused, as the user asked for it by name.
        const auto printersOwn = nameOf(feature, value);
        if (!printersOwn) refuse(option);
        chosen_[*printersOwn] = std::move(value);
    }
    /// The same for what only some printers have.
    void chooseWhereKnown(const std::string& feature, const std::string& value) {
        // Does nothing where the feature or the value is unknown. That suits switching things off:
        // what a printer doesn't have needn't be cleared.
        if (const auto printersOwn = nameOf(feature, value)) chosen_[*printersOwn] = value;
    }
    /// Printers that speak PostScript put a word before features that their own job language controls.
    std::optional<std::string> nameOf(const std::string& feature, const std::string& value) const {
        const auto& description = *printer_.description;
        for (const std::string& name : {feature, "JCL" + feature}) {
            // Feature and value must both be there. If "PagesPerSheet" exists but lacks the value,
            // "JCLPagesPerSheet" is still tried.
            const int index = description.featureIndex(name);
            if (index >= 0 && optionIndex(description.features[static_cast<std::size_t>(index)], value) >= 0)
                return name;
        }
        return {};
    }
    [[noreturn]] void refuse(const std::string& option) const {
        // The value is added if there is one, so the message says "can't do --booklet left" but
        // just "can't do --preview".
        const auto value = arguments_.value(option);
        throw UsageError(platform::toUtf8(name_) + " can't do " + option +
                         (value && !value->empty() ? " " + *value : ""));
    }

    void checkLayouts() const {
        // Keeps the layout already met, so that the message can name both.
        const char* first = nullptr;
        for (const char* layout : kLayouts) {
            if (!arguments_.has(layout)) continue;
            if (first) throw UsageError(std::string(first) + " and " + layout + " exclude each other");
            first = layout;
        }
        if (arguments_.has("--poster") &&
            (arguments_.has("--two-sided") || arguments_.has("--manual-two-sided")))
            throw UsageError(
                "a poster has nothing on its back: --poster and printing on both sides exclude each other");
    }

    /// The option that only a unit for both sides can do, if any.
    const char* needsUnit() const {
        // By hand, --two-sided only names the edge and no longer calls for a unit, so this test
        // has to come first.
        if (arguments_.has("--manual-two-sided")) return nullptr;
        if (arguments_.has("--two-sided")) return "--two-sided";
        // A booklet has pages on both sides, too.
        return arguments_.has("--booklet") && !block_->manualTwoSided ? "--booklet" : nullptr;
    }

    /// What is asked for now counts more than a layout or a size among the user's preferences.
    void makeRoom() {
        const bool hasLayout =
            std::ranges::any_of(kLayouts, [&](const char* layout) { return arguments_.has(layout); });
        // changeSides asks needsUnit() again after `manualTwoSided` may have been cleared below,
        // and gets the same answer: --booklet alone needs the unit only if that flag was 0
        // already, and --poster, which clears it too, excludes a booklet.
        const bool byHand = arguments_.has("--manual-two-sided"), byUnit = needsUnit() != nullptr;
        const bool poster = arguments_.has("--poster");
        if (hasLayout) {
            // Code 1 stands for one page on a sheet. From this plain state changeLayout sets only
            // the layout that was asked for, so --poster doesn't inherit four pages a sheet.
            block_->booklet = block_->fitToPaper = 0;
            block_->pagesPerSheetCode = 1;
            chooseWhereKnown("PagesPerSheet", "1");
        }
        // The scale is held in two places, and both must go back to 100, or a percentage from the
        // preferences would remain in one of them.
        if (hasLayout || arguments_.has("--fit")) block_->scalePercent = devmode()->dmScale = 100;
        if (hasLayout || byHand || byUnit) {
            // A poster among the preferences would otherwise be combined with the new layout or
            // with printing on both sides. For --poster itself, changeLayout later writes over the
            // entry that it uses.
            chooseWhereKnown("ZVPosterPrinting", "FALSE");
            chooseWhereKnown("ZVPosterPrintingOptionSUI", "Off");
        }
        if (poster || byHand) devmode()->dmDuplex = DMDUP_SIMPLEX;
        // Sheets that are bound or folded can't go back into the printer.
        for (const char* const binds : {"Stapling", "StapleLocation", "Folding"})
            if (byHand) chooseWhereKnown(binds, "None");
        // The unit and the stack put back by hand are two ways to fill the same back, so one
        // switches the other off; a poster leaves the back empty.
        if (poster || byUnit) {
            block_->manualTwoSided = 0;
            chooseWhereKnown("ZVPrintOnBothSidesManually", "FALSE");
        }
        if (byUnit) chooseWhereKnown("ZVStraightPaperPath", "False");  // it leads past the unit
    }

    void changePage() {
        if (const auto paper = arguments_.value("--paper"))
            setPaper(*devmode(), paperNumber(*printer_.description, *paper));
        // No option asks for upright pages, so without this one the orientation of the preferences
        // stays.
        if (arguments_.has("--landscape")) devmode()->dmOrientation = DMORIENT_LANDSCAPE;
        if (const auto copies = arguments_.value("--copies"))
            devmode()->dmCopies = static_cast<SHORT>(numberOf("--copies", *copies, 1, 999));
        // --copies without --collate switches collating off even if the preferences have it on.
        // With neither option, the preference stays.
        if (arguments_.has("--copies") || arguments_.has("--collate"))
            devmode()->dmCollate = arguments_.has("--collate") ? DMCOLLATE_TRUE : DMCOLLATE_FALSE;
        // Set even if nothing was changed above, so that the values from the preferences count as
        // well.
        devmode()->dmFields |= DM_ORIENTATION | DM_COPIES | DM_COLLATE;
    }

    void changeLayout() {
        if (const auto pages = arguments_.value("--pages-per-sheet")) {
            // The code is the place in the list plus one: "4" stands at 2 and gives 3, "16" stands
            // at 5 and gives 6. The order of the words must therefore stay.
            block_->pagesPerSheetCode =
                oneOf("--pages-per-sheet", *pages, {"1", "2", "4", "6", "9", "16"}) + 1;
            choose("--pages-per-sheet", "PagesPerSheet", *pages);
        }
        // Here the place itself is stored, from 0 for right-then-down to 3 for down-then-left.
        if (const auto order = arguments_.value("--page-order"))
            block_->pageOrderIndex =
                oneOf("--page-order", *order,
                      {"right-then-down", "down-then-right", "left-then-down", "down-then-left"});
        if (arguments_.has("--borders")) block_->pageBorders = 1;
        if (const auto edge = arguments_.value("--booklet")) {
            // 0 means no booklet, as makeRoom sets it, so left becomes 1 and right 2.
            block_->booklet = oneOf("--booklet", *edge, {"left", "right"}) + 1;
            choose("--booklet", "PagesPerSheet", "Booklet");
        }
        if (const auto tiles = arguments_.value("--poster")) {
            // The number goes through numberOf, so "03" also becomes "3" and then "3x3", the form
            // in which the options are looked up.
            const std::string side = std::to_string(numberOf("--poster", *tiles, 2, 5));
            const std::string size = side + "x" + side;
            // Here one feature holds both the switch and the size. Other printers need two
            // choices, and either of them can lead to a refusal.
            if (nameOf("ZVPosterPrintingOptionSUI", size)) {  // printers with the simplified interface
                choose("--poster", "ZVPosterPrintingOptionSUI", size);
            } else {
                choose("--poster", "ZVPosterPrinting", "TRUE");
                choose("--poster", "ZVPosterPrintingOption", size);
            }
        }
        if (const auto paper = arguments_.value("--fit")) {
            block_->largestWidth = block_->largestLength = 0;  // it isn't for a larger paper
            // makeRoom clears this for a new layout; setting it here lets --fit go together with,
            // say, --pages-per-sheet.
            block_->fitToPaper = 1;
            block_->scaleToFit = 1;
            block_->fitPaperSize = paperNumber(*printer_.description, *paper);
        }
    }

    /// Whether whoever reads the printed sheets holds them across.
    bool areReadAcross() const {
        // Works on a copy, because the paper to fit counts for this question only and the real
        // settings must keep the document's own.
        std::vector<unsigned char> printed = bytes_;
        auto* const sheet = reinterpret_cast<DEVMODEW*>(printed.data());
        if (block_->fitToPaper) setPaper(*sheet, static_cast<SHORT>(block_->fitPaperSize));
        const auto job = platform::drivercore::jobSettings(name_, sheet);
        const SIZE paper = job ? job->paper : SIZE{};
        // Two turns cancel each other: in landscape settings, pages that lie on their side on the
        // sheet are read upright again. Only one of the two makes the sheet read across.
        return isLandscape(*sheet) != pagesLie(pagesOfCode(block_->pagesPerSheetCode), paper.cx, paper.cy);
    }

    void changeSides() {
        // 0 is the long edge, which also holds for a booklet without --two-sided; 1 is the short
        // one.
        int edge = 0;
        if (const auto side = arguments_.value("--two-sided"))
            edge = oneOf("--two-sided", *side, {"long", "short"});
        const char* const unitsOption = needsUnit();
        // A printer with the unit answers 1. Both 0 and -1, the answer on failure, lead to the
        // refusal.
        if (unitsOption && DeviceCapabilitiesW(name_.c_str(), nullptr, DC_DUPLEX, nullptr, nullptr) != 1)
            refuse(unitsOption);
        // True for the short edge on sheets read upright and for the long edge on sheets read
        // across; in the other two cases the turns cancel.
        const bool flipsPagesUp = (edge != 0) != areReadAcross();
        if (arguments_.has("--manual-two-sided")) {
            block_->manualTwoSided = 1;
            // Without --two-sided no edge was named, so the flag is cleared whatever the
            // preferences held.
            block_->flipPagesUp = arguments_.has("--two-sided") && flipsPagesUp;
            choose("--manual-two-sided", "ZVPrintOnBothSidesManually", "TRUE");
        } else if (unitsOption) {
            // Settings name the edge as if two and six pages lay on their side on all paper.
            const bool usuallyAcross =
                isLandscape(*devmode()) != pagesUsuallyLie(pagesOfCode(block_->pagesPerSheetCode));
            // If pagesLie and pagesUsuallyLie agree, the reading direction cancels out, and long
            // gives DMDUP_VERTICAL, short DMDUP_HORIZONTAL. If they differ, the two swap: in
            // portrait, with pages that usually lie but don't on this paper, long makes
            // `flipsPagesUp` false and `usuallyAcross` true, hence DMDUP_HORIZONTAL.
            devmode()->dmDuplex = flipsPagesUp != usuallyAcross ? DMDUP_HORIZONTAL : DMDUP_VERTICAL;
            devmode()->dmFields |= DM_DUPLEX;
        }
        // Sheets that come out face up lie in order when the last one comes first, as the preferences know.
        const bool areSidesNew =
            block_->duplex == DMDUP_SIMPLEX && (unitsOption || arguments_.has("--manual-two-sided"));
        // Needed only when the preferences were for one side; if they already had both, their page
        // order was chosen for that and stays. A printer without the feature is passed over.
        if (areSidesNew && platform::drivercore::printerSettings(printer_).valueOf("ZVOutputOrderReverse"))
            chooseWhereKnown("PageOrder", "BackToFront");
        // Unlike the line above, this was asked for, so a printer that can't do it is refused
        // rather than left to print in the usual order.
        if (arguments_.has("--reverse")) choose("--reverse", "PageOrder", "BackToFront");
    }

    void changeExtras() {
        if (const auto text = arguments_.value("--watermark")) {
            const std::u16string words = platform::toUtf16(*text);
            // The text serves as its own name, so no name from the preferences is left beside new
            // words.
            copyText(block_->watermark.name, words);
            copyText(block_->watermark.text, words);
            block_->watermarkOn = 1;
        }
        if (arguments_.has("--preview")) choose("--preview", "ZVPrintPreview", "TRUE");
    }

    /// The driver checks its own options and says when some exclude each other.
    void keepChoices() {
        // QueryInterface gives `helper` a reference of its own, so `core` can be released at once.
        // `helper` in turn is released before the checks below, which may throw.
        IUnknown* const core = platform::drivercore::createCoreInterface(printer_);
        IPrintCoreHelper* helper = nullptr;
        core->QueryInterface(IID_IPrintCoreHelper, reinterpret_cast<void**>(&helper));
        core->Release();
        std::vector<PRINT_FEATURE_OPTION> pairs;
        // The pairs only point to the strings in `chosen_`, which must not change until SetOptions
        // has returned.
        for (const auto& [feature, value] : chosen_) pairs.push_back({feature.c_str(), value.c_str()});
        DWORD written = 0;
        DWORD result = 0;
        // FALSE asks the driver not to resolve conflicts itself, so the user hears of them instead
        // of getting something that wasn't asked for.
        const HRESULT done =
            helper->SetOptions(devmode(), static_cast<DWORD>(bytes_.size()), FALSE, pairs.data(),
                               static_cast<DWORD>(pairs.size()), &written, &result);
        helper->Release();
        // A call can succeed and still write fewer pairs than it was given; a choice dropped that
        // way counts as a failure.
        if (FAILED(done) || written < pairs.size())
            throw UsageError("the driver of " + platform::toUtf8(name_) + " can't keep these choices");
        if (result == SETOPTIONS_RESULT_CONFLICT_REMAINED)
            throw UsageError("these choices exclude each other on " + platform::toUtf8(name_) + ":\n" +
                             excluded());
    }

    /// What follows from the choices, as the driver tells every program that hands it settings.
    std::vector<unsigned char> takenOver() {
        // The result is the driver's answer, not `bytes_`, so the job gets the same settings as
        // any program that asks the driver first.
        auto settings = platform::spooler::printingPreferences(name_, devmode());
        if (settings.empty())
            throw UsageError("the driver of " + platform::toUtf8(name_) + " can't keep these choices");
        return settings;
    }

    /// The choices that can't be had together, some of which may come from the user's preferences.
    std::string excluded() {
        platform::drivercore::Settings settings = platform::drivercore::printerSettings(printer_);
        // SetOptions has already written the choices into the DEVMODE, so this reads them together
        // with what came from the preferences.
        platform::drivercore::readDevmode(*devmode(), settings);
        std::string lines =
            platform::toUtf8(platform::drivercore::ChoiceTexts(printer_).clashes(settings.choices));
        while (lines.ends_with('\n')) lines.pop_back();
        return lines;
    }

    const std::u16string& name_;
    const Arguments& arguments_;
    // Must stand before `printer_`, which is made from it: members are initialised in the order of
    // their declaration, and destroyed in reverse.
    const platform::drivercore::OpenedPrinter opened_;
    const platform::drivercore::Printer printer_;
    std::vector<unsigned char> bytes_;
    PrivateDevmode* block_ = nullptr;
    std::map<std::string, std::string> chosen_;  // options of the driver by their features
};

}  // namespace

// The object lives only for this expression, so the references it keeps can't outlast the caller's
// name and arguments.
std::vector<unsigned char> printSettings(const std::u16string& printer, const Arguments& arguments) {
    return Settings(printer, arguments).make();
}

static bool isOn(const std::u16string& printer, const std::vector<unsigned char>& settings,
                 const char* feature) {
    const auto job = platform::drivercore::jobSettings(
        printer, settings.empty() ? nullptr : reinterpret_cast<const DEVMODEW*>(settings.data()));
    if (!job) return false;
    // Counts as off if the printer lacks the feature or its option is anything but "TRUE".
    const auto option = job->options.find(feature);
    return option != job->options.end() && option->second == "TRUE";
}

bool previewComesFirst(const std::u16string& printer, const std::vector<unsigned char>& settings) {
    return isOn(printer, settings, "ZVPrintPreview");
}

}  // namespace printdesk
