// Papers and media as trees: in the groups of the description, under the names that the driver gives them.
#include <algorithm>

#include "printer/paper_list_store.h"
#include "printer/printer_facts.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/ui_context.h"
#include "settings/custom_media.h"
#include "text.h"
#include "windows/tree_view.h"

namespace {
constexpr int kCustomText = 1018, kOwnTypesText = 5418;

/// The options of a feature. Asked once for a whole tree, since only the core knows the keywords and tells
/// them by trial.
class Options {
public:
    Options(const OptionItems& items, Feature feature)
        : item(items.find(feature)), keywords(items.keywords(feature)) {}
    /// Nothing for an option that the driver doesn't offer.
    std::optional<int> find(std::u16string_view keyword) const {
        // Case doesn't matter. A keyword whose place has no name counts as not offered, so a place
        // found here can go straight to Tree::add().
        const auto found = std::find_if(keywords.begin(), keywords.end(),
                                        [&](const auto& one) { return equalNoCase(one, keyword); });
        const auto place = static_cast<int>(found - keywords.begin());
        return found != keywords.end() && name(place) ? std::optional(place) : std::nullopt;
    }
    // Unchecked: the place must be below the number of keywords.
    std::u16string_view keyword(int place) const { return keywords[static_cast<std::size_t>(place)]; }
    int count() const { return item ? optionCount(*item) : 0; }
    // Null where there is no option at that place, and for each place when the feature has no
    // option item.
    const WCHAR* name(int place) const {
        const OPTPARAM* const option = item ? optionAt(*item, place) : nullptr;
        return option ? nameOf(*option) : nullptr;
    }

private:
    const OPTITEM* item;
    std::vector<std::u16string> keywords;
};

class Tree {
public:
    explicit Tree(HWND view) : window(view) {}
    HTREEITEM addHeading(const std::u16string& text, int level) const {
        return insertTreeItem(window, text.c_str(), level);
    }
    // The item's value is place + 1, so place 0 becomes 1 and can't be taken for a heading. The
    // name isn't tested here: callers must pass a place that has one.
    HTREEITEM add(const Options& options, int place, int level) const {
        return insertTreeItem(window, options.name(place), level, place + 1);
    }
    void expand(HTREEITEM item) const {
        // Null comes from a group that got no heading, and is passed over.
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
    XmlNodes found = groups.all();
    // A group goes only if it names another tree; one without a groupname stays, and so appears in
    // both trees.
    std::erase_if(found, [&](const XmlNode& group) {
        const XmlNode own = group.child(u"groupname");
        return own && own.text() != name;
    });
    return found;
}

// A paper that the driver doesn't offer still has its heading.
void addPapers(const Tree& tree, const XmlNode& subgroup, const Options& papers,
               const std::optional<std::u16string>& kind, const CZVUiContext& sheet) {
    // Made at the first paper of the right kind, so that a subgroup with none of them leaves no
    // empty heading.
    HTREEITEM heading = nullptr;
    for (const XmlNode& paper : subgroup.children(u"name")) {
        const auto type = paper.attribute(u"type");
        // A paper without a type is left out, and "All" fits each kind. With Metric chosen, one
        // marked English is skipped; with no kind known, only "All" passes.
        if (!type || (*type != u"All" && type != kind)) continue;
        if (!heading) heading = tree.addHeading(sheet.text(subgroup.childNumber(u"resource_id")), 1);
        if (const auto place = papers.find(paper.text())) tree.add(papers, *place, 2);
    }
    // Only now, since an item without children can't be expanded.
    tree.expand(heading);
}

void addCustomForms(const Tree& tree, const CZVUiContext& sheet, const Options& papers) {
    const auto forms = spoolerForms(sheet.core->hPrinter);
    HTREEITEM heading = nullptr;
    // Goes through the options rather than the forms, so that only forms the driver offers appear,
    // each with the place of its option.
    for (int place = 0; place < papers.count(); ++place) {
        const auto isThis = [&](const SpoolerForm& form) {
            // The name is tested before it is compared, since an option may have none.
            return form.isUsers && papers.name(place) && form.name == papers.name(place);
        };
        if (std::none_of(forms.begin(), forms.end(), isThis)) continue;
        if (!heading) heading = tree.addHeading(sheet.text(kCustomText), 1);
        tree.add(papers, place, 2);
    }
    tree.expand(heading);
}

void addMedium(const Tree& tree, const XmlNode& medium, const Options& media, int level) {
    if (const auto place = media.find(medium.text())) tree.expand(tree.add(media, *place, level));
}

// `belongs` is asked by place, and only where the option has a name, so it may use the name
// untested. The heading is made at the first type that belongs, and none appears if there is none.
template <class Question>
void addTypes(const Tree& tree, const std::u16string& title, const Options& media, Question belongs) {
    HTREEITEM heading = nullptr;
    for (int place = 0; place < media.count(); ++place) {
        if (!media.name(place) || !belongs(place)) continue;
        if (!heading) heading = tree.addHeading(title, 2);
        tree.add(media, place, 3);
    }
    tree.expand(heading);
}

/// Types that people made in the maker's colour utility, or named at the printer.
void addUsersMedia(const Tree& tree, const CZVUiContext& sheet, const Options& media) {
    // The device is asked only when this gives no names and there is a port to it.
    auto names =
        BIsPlotvanePrinter(sheet) ? usersPapers(sheet.core->hPrinter) : std::vector<std::u16string>();
    if (names.empty() && sheet.ports.device) names = sheet.ports.device->mediaNames();
    addTypes(tree, sheet.text(kCustomText), media, [&](int place) {
        // An option belongs here if its name is exactly one of those collected above; blank names
        // never count.
        return !isBlank(media.name(place)) &&
               std::ranges::count(names, std::u16string_view(media.name(place))) != 0;
    });
    // Those that the user has on all printers have taken the names of their options.
    addTypes(tree, sheet.text(kOwnTypesText), media, [&](int place) {
        // One that still has its keyword for a name wasn't named by the user, and is left out.
        return media.keyword(place).starts_with(kCustomMedia) && media.name(place) != media.keyword(place);
    });
}
}  // namespace

void fillPaperSizeTree(HWND view, const CZVUiContext& sheet) {
    const Tree tree(view);
    const OptionItems items = sheet.options();
    const Options papers(items, Feature::PaperSize);
    // The unit chosen in the dialog, as a keyword; addPapers() compares each paper's type with it.
    const auto kind = items.option(Feature::PaperSizeTreeviewPopup);
    const XmlNodes found = groupsNamed(sheet.description->groups, u"PaperSize");
    for (const XmlNode& group : found)
        for (const XmlNode& subgroup : group.children(u"subgroup"))
            addPapers(tree, subgroup, papers, kind, sheet);
    // Once, after all groups. Without a group for paper sizes, the tree stays empty.
    if (!found.empty()) addCustomForms(tree, sheet, papers);
}

void fillMediaTypeTree(HWND view, const CZVUiContext& sheet) {
    const Tree tree(view);
    const Options media(sheet.options(), Feature::MediaType);
    for (const XmlNode& group : groupsNamed(sheet.description->groups, u"PaperType")) {
        // The children are taken in document order, so this heading stands above the media only if
        // resource_id comes before them.
        HTREEITEM root = nullptr;
        for (const XmlNode& child : group.children()) {
            const std::u16string name = child.name();
            if (name == u"resource_id") root = tree.addHeading(sheet.text(child.number()), 1);
            if (name == u"name") addMedium(tree, child, media, 2);
            if (name != u"subgroup") continue;
            // Unlike those of paper sizes, this heading appears even when the driver offers none
            // of its media.
            const HTREEITEM heading = tree.addHeading(sheet.text(child.childNumber(u"resource_id")), 2);
            for (const XmlNode& medium : child.children(u"name")) addMedium(tree, medium, media, 3);
            tree.expand(heading);
        }
        // Before the root is expanded, so that it already has all its items by then.
        addUsersMedia(tree, sheet, media);
        tree.expand(root);
        // Expanding can move the view, so the root is brought back to its top. With several
        // groups, the last root ends up there.
        tree.showFromTop(root);
    }
}
