// Papers and media as trees: in the groups of the description, under the names that the driver gives them.
#include <algorithm>

#include "rules/description/feature_xml.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr int kCustomText = 1018;

/// The names of a feature's options. Asked once for a whole tree, since only the core knows the keywords and
/// tells them by trial.
class OptionNames {
public:
    // Names and keywords are matched by their place: the third keyword belongs to the third name.
    // If the counts differ, no place can be relied on, so the keywords are dropped and every
    // look-up gives null. The same happens for a feature that isn't found.
    OptionNames(const OptionItems& items, std::u16string_view feature) {
        OPTITEM* item;
        if (items.find(feature, item) != kOptionDone) return;
        names = items.names(*item);
        items.keywords(feature, keywords, kDocumentSheet);
        if (keywords.size() != names.size()) keywords.clear();
    }
    /// Null for an option that the driver doesn't offer.
    const std::u16string* of(std::u16string_view keyword) const {
        const auto found = std::find_if(keywords.begin(), keywords.end(),
                                        [&](const auto& one) { return equalNoCase(one, keyword); });
        // Points into this object's own list, so it must not outlive the OptionNames.
        return found == keywords.end() ? nullptr : &names[static_cast<std::size_t>(found - keywords.begin())];
    }

private:
    std::vector<std::u16string> keywords, names;
};

class Tree {
public:
    explicit Tree(HWND view) : window(view) {}
    // Takes a depth but no parent, so a heading has to be added before its entries.
    HTREEITEM add(const std::u16string& text, int level) const {
        return insertTreeItem(window, text.c_str(), level);
    }
    // A tree view expands only an item that has children, so this comes after the entries are
    // added. Null stands for a heading that was never needed.
    void expand(HTREEITEM item) const {
        if (item) SendMessageW(window, TVM_EXPAND, TVE_EXPAND, reinterpret_cast<LPARAM>(item));
    }
    void showFromTop(HTREEITEM item) const {
        if (item) SendMessageW(window, TVM_SELECTITEM, TVGN_FIRSTVISIBLE, reinterpret_cast<LPARAM>(item));
    }

private:
    HWND window;
};

/// The groups that describe a tree. One that doesn't say which is taken for any.
XmlNodes groupsNamed(const NamedNodes& groups, std::u16string_view name) {
    // Works on a copy, so the description's own list keeps all its groups.
    XmlNodes found = groups.all();
    std::erase_if(found, [&](const XmlNode& group) {
        const XmlNode own = group.child(u"groupname");
        return own && own.text() != name;
    });
    return found;
}

// A paper that the driver doesn't offer still has its heading.
void addPapers(const Tree& tree, const XmlNode& subgroup, const OptionNames& papers,
               const std::optional<std::u16string>& kind, const CZVUiCommon& page) {
    HTREEITEM heading = nullptr;
    for (const XmlNode& paper : subgroup.children(u"name")) {
        const auto type = paper.attribute(u"type");
        // A paper without a type is left out, and "All" fits every kind. Without a kind, only the
        // "All" papers remain.
        if (!type || (*type != u"All" && type != kind)) continue;
        // Made at the first paper of a fitting type, so a subgroup without one leaves no empty
        // heading.
        if (!heading) heading = tree.add(page.text(subgroup.childNumber(u"resource_id")), 1);
        if (const auto* const name = papers.of(paper.text())) tree.add(*name, 2);
    }
    tree.expand(heading);
}

std::vector<std::u16string> userForms(HANDLE printer) {
    DWORD count = 0;
    const auto forms = queryBlock<FORM_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumFormsW(printer, 1, buffer, bytes, needed, &count);
    });
    std::vector<std::u16string> names;
    // FORM_USER is 0, so the flags are compared as a whole; a bit test would never match. The
    // count is read only if the query gave a block, and the names are copied because the block
    // goes at the end.
    for (DWORD i = 0; forms && i < count; ++i)
        if (const FORM_INFO_1W& form = forms.get()[i]; form.Flags == FORM_USER)
            names.emplace_back(textAt(form.pName));
    return names;
}

void addCustomForms(const Tree& tree, const CZVUiCommon& page) {
    const OptionItems items(page.block);
    OPTITEM* papers;
    if (items.findById(DMPUB_FORMNAME, -1, papers) != kOptionDone) return;
    const auto forms = userForms(page.block->hPrinter);
    HTREEITEM heading = nullptr;
    // Takes the papers that are both offered by the driver and defined as user forms, in the
    // driver's order. A form that the driver doesn't offer couldn't be selected.
    for (const std::u16string& paper : items.names(*papers)) {
        if (std::find(forms.begin(), forms.end(), paper) == forms.end()) continue;
        if (!heading) heading = tree.add(page.text(kCustomText), 1);
        tree.add(paper, 2);
    }
    tree.expand(heading);
}

void addMedium(const Tree& tree, const XmlNode& medium, const OptionNames& media, int level) {
    if (const auto* const name = media.of(medium.text())) tree.expand(tree.add(*name, level));
}
}  // namespace

BOOL CZVFeatureXml::BFillPaperSizeTree(HWND view, const CZVUiCommon& page) const {
    const Tree tree(view);
    const OptionItems items(page.block);
    OPTITEM* item;
    // The driver may call its feature by either name, while the description's group is "PaperSize"
    // in both cases.
    const OptionNames papers(items,
                             items.find(u"PaperSize", item) == kOptionDone ? u"PaperSize" : u"PageSize");
    const auto kind = items.option(u"ZVPaperSizeTreeviewPopup");
    const XmlNodes found = groupsNamed(groups, u"PaperSize");
    for (const XmlNode& group : found)
        for (const XmlNode& subgroup : group.children(u"subgroup"))
            addPapers(tree, subgroup, papers, kind, page);
    // Added last, so the user's forms stand below the described papers, and only if the
    // description has a paper group at all.
    if (!found.empty()) addCustomForms(tree, page);
    return TRUE;
}

BOOL CZVFeatureXml::BFillMediaTypeTree(HWND view, const CZVUiCommon& page) const {
    const Tree tree(view);
    const OptionNames media(OptionItems(page.block), u"MediaType");
    for (const XmlNode& group : groupsNamed(groups, u"PaperType")) {
        HTREEITEM root = nullptr;
        // Goes through the children in document order: the resource_id gives the root at level 1,
        // names directly in the group go to level 2, and those in a subgroup to level 3 below its
        // heading.
        for (const XmlNode& child : group.children()) {
            const std::u16string name = child.name();
            if (name == u"resource_id") root = tree.add(page.text(child.number()), 1);
            if (name == u"name") addMedium(tree, child, media, 2);
            if (name != u"subgroup") continue;
            // Unlike a paper heading, this one is added before any medium is looked at, so it also
            // appears when the driver offers none of them.
            const HTREEITEM heading = tree.add(page.text(child.childNumber(u"resource_id")), 2);
            for (const XmlNode& medium : child.children(u"name")) addMedium(tree, medium, media, 3);
            tree.expand(heading);
        }
        tree.expand(root);
        // With several groups, the last one that has a root ends up at the top of the view.
        tree.showFromTop(root);
    }
    return TRUE;
}
