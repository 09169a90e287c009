/*
 * Deals with papers that exceed what the printer takes. The limit is a pair of numbers from the
 * driver's options, which largestPaper gives out only where scaling is installed; the size checks
 * compare with it. VUpdateLargePaperSources uses the same limit to hide papers in the items of the
 * device settings. BIsLargePaperSelected doesn't look at the limit: it finds the smaller paper
 * through a fixed table of companions.
 */
#include "rules/paper/large_paper.h"

#include "printer/device_numbers.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/paper/device_papers.h"

namespace {
struct Companions {
    const WCHAR* paper;  // by keyword
    std::initializer_list<const WCHAR*> names;
};
// The left side is compared with option keywords, the right side with the names that the driver
// shows, both without regard to case. A paper without a row doesn't count as large.
const Companions kCompanions[] = {
    {u"A3", {u"A4"}},
    {u"A2", {u"A3"}},
    {u"B4", {u"LETTER"}},
    {u"CSHEET", {u"TABLOID", u"11x17"}},
    {u"11X17", {u"LETTER"}},
    {u"TABLOID", {u"LETTER"}},
    {u"8K", {u"16K 7.75x10.75in", u"16K"}},
};

/// The names under which the driver has the next smaller papers.
std::vector<std::u16string> companionsOfSelected(const CZVUiContext& sheet) {
    std::vector<std::u16string> found;
    const OPTITEM* const forms = sheet.options().findById(DMPUB_FORMNAME);
    const auto paper = sheet.options().option(Feature::PaperSize);
    if (!paper || !forms) return found;
    const auto all = sheet.options().names(*forms);
    for (const Companions& row : kCompanions) {
        if (!equalNoCase(row.paper, *paper)) continue;
        // The table's order comes before the driver's: for CSHEET, TABLOID is found ahead of 11x17
        // wherever the driver lists them. That matters because BIsLargePaperSelected takes the
        // first name.
        for (const WCHAR* const wanted : row.names)
            for (const std::u16string& name : all)
                if (equalNoCase(name, wanted)) found.push_back(name);
    }
    return found;
}

bool contains(const std::vector<std::u16string>& names, std::u16string_view wanted) {
    for (const std::u16string& name : names)
        if (equalNoCase(name, wanted)) return true;
    return false;
}

}  // namespace

bool BIsScaleFromLargePaperInstalled(const CZVUiContext& sheet) {
    return isInstalled(sheet.options(), Feature::ScaleFromLargePaper);
}

std::optional<NumberPair> VGetActualCustomRange(const CZVUiContext& sheet) {
    return readPair(sheet.options(), Feature::ActualCustomRange);
}

std::optional<SIZE> largestPaper(const CZVUiContext& sheet) {
    constexpr int kThousandthsInTenth = 100;
    const auto largest = BIsScaleFromLargePaperInstalled(sheet) ? VGetActualCustomRange(sheet) : std::nullopt;
    if (!largest) return {};
    // 304800 by 457200 thousandths become 3048 by 4572 tenths, the unit of the sizes that
    // isTooLarge is given.
    return SIZE{largest->first / kThousandthsInTenth, largest->second / kThousandthsInTenth};
}

bool isTooLarge(const CZVUiContext& sheet, POINT size) {
    const auto largest = largestPaper(sheet);
    // One side over the limit is enough, and a side equal to it still fits. Where no limit is
    // known, nothing is too large.
    return largest && (largest->cx < size.x || largest->cy < size.y);
}

bool isPaperTooLarge(const CZVUiContext& sheet) {
    const OPTITEM* const forms = sheet.options().findById(DMPUB_FORMNAME);
    const auto paper = forms && sheet.papers ? deviceNumber(*forms, forms->Sel, *sheet.papers) : std::nullopt;
    // A paper of unknown size is measured as 0 by 0, so it isn't reported as too large.
    return paper && isTooLarge(sheet, sheet.papers->sizeOf(static_cast<int>(*paper)).value_or(POINT{}));
}

// The device settings begin with one item for each paper source, below a heading: which paper lies in it.
void VUpdateLargePaperSources(CZVUiContext& sheet, bool listedSourcesOnly) {
    OEMCUIPPARAM* const core = sheet.core;
    const auto largest = VGetActualCustomRange(sheet);
    if (!core || !largest || !BIsScaleFromLargePaperInstalled(sheet)) return;
    const auto count = readPrinterNumber(core->hPrinter, nullptr, u"ZVTrayCount");
    if (!count || !core->pDrvOptItems) return;
    const auto isTooLarge = [&](const SpoolerForm& form) {
        // The spooler gives form sizes in thousandths of a millimetre, like the limit, so nothing
        // is converted here.
        return largest->first < form.size.cx || largest->second < form.size.cy;
    };
    std::vector<std::u16string> tooLarge;
    for (const SpoolerForm& form : spoolerForms(core->hPrinter))
        if (isTooLarge(form)) tooLarge.push_back(form.name);
    PaperListCache sources;
    if (listedSourcesOnly) sources.readSources(core->pPrinterName, kAnyPort, core->pPublicDM);

    const ItemChange told{.sheet = kPrinterSheet};
    // Item 0 is the heading. The stored count may be greater than the number of items in the tree,
    // so both bounds are needed.
    for (DWORD i = 1; i < core->cDrvOptItems && i <= *count; ++i) {
        OPTITEM& source = core->pDrvOptItems[i];
        // Such a name is a resource number and not a pointer, so it can't be read as text below.
        if (IS_INTRESOURCE(source.pName)) return;
        if (textAt(source.pName).find(u"HelpIndex") != std::u16string_view::npos) {
            sheet.options().apply(source, {.set = OPTIF_CHANGED | OPTIF_HIDE, .sheet = kPrinterSheet});
            continue;
        }
        // The list of sources is filled only for this case; otherwise every tray is handled.
        if (listedSourcesOnly && !contains(sources.sourceNames, source.pName)) continue;
        for (int place = 0; place < optionCount(source); ++place) {
            OPTPARAM* const paper = optionAt(source, place);
            if (!paper || paper->Flags & (OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON)) continue;
            // The flag is only ever added here, so a paper that was hidden once doesn't come back
            // through this method.
            if (nameOf(*paper) && contains(tooLarge, nameOf(*paper))) paper->Flags |= OPTPF_HIDE;
        }
        sheet.options().apply(source, told);
    }
}

bool BIsLargePaperSelected(CZVUiContext& sheet) {
    const auto names = companionsOfSelected(sheet);
    if (names.empty()) return false;
    const DevicePapers device(sheet);
    // Numbers and names are parallel lists, and the shorter one sets the end. If the device lacks
    // the companion, the number to fit to stays as it was, and the answer is still true: it rests
    // on the driver's names alone.
    for (std::size_t i = 0; i < device->papers.size() && i < device->paperNames.size(); ++i) {
        if (!equalNoCase(device->paperNames[i], names.front())) continue;
        sheet.workingSettings.fitPaperSize = device->papers[i];
        break;
    }
    return true;
}
