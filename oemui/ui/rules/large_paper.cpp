// Papers that are larger than what the printer can take: they are scaled to a smaller one.
#include "frame/czv_ui_context.h"
#include "printer_data.h"
#include "rules/device_papers.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

namespace {
// One row of the table below: a large paper and the names that its smaller replacement may have.
struct Companions {
    const WCHAR* paper;  // by keyword
    std::initializer_list<const WCHAR*> names;
};
// The order of names within a row counts, because BIsLargePaperSelected takes the first match.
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
std::vector<std::u16string> companionsOfSelected(const CZVUiContext& context) {
    std::vector<std::u16string> found;
    OPTITEM* forms;
    // The row is found by the paper's keyword, but its companions by the display names in the form
    // list. With "CSHEET" selected and only "11x17" listed, "11x17" is the result.
    const auto paper = context.options().option(keywordOf(DriverFeature::Paper, context));
    if (!paper || context.options().findById(DMPUB_FORMNAME, 0, forms) != kOptionDone) return found;
    const auto all = context.options().names(*forms);
    for (const Companions& row : kCompanions) {
        if (!equalNoCase(row.paper, *paper)) continue;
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

// The device settings begin with one item for each paper source, below a heading: which paper lies in it.
void hideLargePapers(const CZVUiContext& context, bool listedSourcesOnly) {
    // Marks papers larger than the printer's real range as hidden in each source's list. The flag
    // is only added, so a paper hidden earlier stays hidden.
    OEMCUIPPARAM* const block = context.block;
    int width = 0, length = 0;
    if (!block || !context.BIsScaleFromLargePaperInstalled() ||
        !readPair(context.options(), u"ActualCustomRange", &width, &length))
        return;
    const auto count = readPrinterNumber(block->hPrinter, nullptr, u"ZVTrayCount");
    if (!count || !block->pDrvOptItems) return;
    const auto isTooLarge = [&](const SpoolerForm& form) {
        // Compared without turning the form: one that would fit only sideways counts as too large.
        return width < form.size.cx || length < form.size.cy;
    };
    std::vector<std::u16string> tooLarge;
    for (const SpoolerForm& form : spoolerForms(block->hPrinter))
        if (isTooLarge(form)) tooLarge.push_back(form.name);
    PaperListCache sources;
    // Reading the sources is needed only when the items are to be checked against them.
    if (listedSourcesOnly) sources.readSources(block->pPrinterName, kAnyPort, block->pPublicDM);

    const ItemChange told{.mode = kPrinterSheet};
    // Item 0 is the heading, so sources run from 1 up to and including the count. The other bound
    // stops the walk when the driver has fewer items.
    for (DWORD i = 1; i < block->cDrvOptItems && i <= *count; ++i) {
        OPTITEM& source = block->pDrvOptItems[i];
        // The name is a resource number instead of text here, so the walk ends rather than reading
        // it as a string.
        if (IS_INTRESOURCE(source.pName)) return;
        // Such an item is hidden as a whole, and its papers aren't looked at.
        if (textAt(source.pName).find(u"HelpIndex") != std::u16string_view::npos) {
            context.options().apply(source, {.set = OPTIF_CHANGED | OPTIF_HIDE, .mode = kPrinterSheet});
            continue;
        }
        if (listedSourcesOnly && !contains(sources.sourceNames, source.pName)) continue;
        for (int place = 0; place < optionCount(source); ++place) {
            OPTPARAM* const paper = optionAt(source, place);
            // Papers already hidden or marked with a warning are left as they are.
            if (!paper || paper->Flags & (OPTPF_HIDE | OPTPF_OVERLAY_WARNING_ICON)) continue;
            if (nameOf(*paper) && contains(tooLarge, nameOf(*paper))) paper->Flags |= OPTPF_HIDE;
        }
        context.options().apply(source, told);
    }
}
}  // namespace

// Whether the driver names a range at all isn't reported to the caller.
void CZVUiContext::VGetActualCustomRange(int* width, int* length) const {
    readPair(options(), u"ActualCustomRange", width, length);
}

BOOL CZVUiContext::BIsPaperBeyondActualRange(const PaperListCache& lists) const {
    OPTITEM* forms;
    int width = 0, length = 0;
    // The selected form's index is also used as an index into the cached sizes, so the list must
    // be in the same order as the form item. Anything that can't be compared counts as not too
    // large.
    if (!block || !block->pPublicDM || !BIsScaleFromLargePaperInstalled() ||
        options().findById(DMPUB_FORMNAME, 0, forms) != kOptionDone || forms->Sel < 0 ||
        static_cast<std::size_t>(forms->Sel) >= lists.paperSizes.size() ||
        !readPair(options(), u"ActualCustomRange", &width, &length))
        return FALSE;
    constexpr int kThousandthsInTenth = 100;
    const POINT paper = lists.paperSizes[static_cast<std::size_t>(forms->Sel)];
    // The range is in thousandths of a millimetre, the sizes in tenths. A width of 297000 becomes
    // 2970, so paper 2970 wide still fits and paper 4200 wide doesn't. One side too long is
    // enough.
    return width / kThousandthsInTenth < paper.x || length / kThousandthsInTenth < paper.y;
}

std::vector<std::u16string> CZVUiContext::VGetLargePaperNames() const {
    return companionsOfSelected(*this);
}

// Also notes the device's number for the first companion. If the device lists no paper of that
// name, the result is still TRUE and largePaperNumber keeps its value.
BOOL CZVUiContext::BIsLargePaperSelected() {
    const auto names = companionsOfSelected(*this);
    if (names.empty()) return FALSE;
    const DevicePapers device(*this);
    for (std::size_t i = 0; i < device->papers.size() && i < device->paperNames.size(); ++i) {
        if (!equalNoCase(device->paperNames[i], names.front())) continue;
        largePaperNumber = device->papers[i];
        break;
    }
    return TRUE;
}

void CZVUiContext::VUpdateLargePaperSources() const {
    hideLargePapers(*this, false);
}
// Passes over the sources that aren't among those read for this printer.
void CZVUiContext::VUpdateLargePaperSourcesEx() const {
    hideLargePapers(*this, true);
}
