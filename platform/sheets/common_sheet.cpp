// The common property sheet: callbacks add pages, groups of pages and option trees, and hear how it ended.
#include <algorithm>
#include <memory>
#include <vector>

#include "kernel/handles.h"
#include "kernel/system_texts.h"
#include "sheets/option_page.h"
#include "sheets/pages.h"
#include "sheets/property_sheet.h"

namespace platform::sheets {

namespace {

/// A page or a group in the sheet's order. Callers know it by its handle.
struct Node : Object {
    HANDLE handle = nullptr;
    Node* parent = nullptr;
    std::vector<std::shared_ptr<Node>> children;
    HPROPSHEETPAGE page = nullptr;
    std::vector<std::unique_ptr<OptionPage>> optionPages;  // of a group that shows option items
    bool isTree = false;                                   // the page shows an option tree
    PFNPROPSHEETUI callback = nullptr;
    PROPSHEETUI_INFO information{};
    bool initialised = false;
    std::vector<SheetSteps> steps;  // of the whole sheet
};
using NodePtr = std::shared_ptr<Node>;

LONG_PTR CALLBACK sheetFunction(HANDLE handle, UINT function, LPARAM first, LPARAM second);

/// Only what makes the sheet forgets its nodes; until then every handle stays good.
NodePtr makeNode(Node* parent) {
    auto node = std::make_shared<Node>();
    node->handle = handleFor<HANDLE>(node);
    node->parent = parent;
    return node;
}

Node& rootOf(Node& node) {
    Node* top = &node;
    while (top->parent) top = top->parent;
    return *top;
}

LONG callGroup(Node& group, WORD reason, LPARAM parameter) {
    if (!group.callback) return 1;
    group.information.Reason = reason;
    return group.callback(&group.information, parameter);
}

bool startGroup(Node& group, PFNPROPSHEETUI callback, LPARAM parameter) {
    group.callback = callback;
    PROPSHEETUI_INFO& information = group.information;
    information.cbSize = sizeof information;
    information.Version = PROPSHEETUI_INFO_VERSION;
    information.Flags = PSUIINFO_UNICODE;
    information.hComPropSheet = group.handle;
    information.pfnComPropSheet = &sheetFunction;
    information.lParamInit = parameter;
    // Who refuses has cleaned up and hears no more.
    group.initialised = callGroup(group, PROPSHEETUI_REASON_INIT, parameter) > 0;
    return group.initialised;
}

void endNode(Node& node, bool confirmed) {
    for (const NodePtr& child : std::vector<NodePtr>(node.children)) endNode(*child, confirmed);
    if (std::exchange(node.initialised, false)) callGroup(node, PROPSHEETUI_REASON_DESTROY, confirmed);
    if (node.page) DestroyPropertySheetPage(std::exchange(node.page, nullptr));
    removeObject(reinterpret_cast<std::uintptr_t>(node.handle));
}

template <class Visit>
void forEachPage(Node& node, const Visit& visit) {
    if (node.page) visit(node);
    for (const NodePtr& child : node.children) forEachPage(*child, visit);
}

LONG_PTR pageCount(Node& node) {
    LONG_PTR count = 0;
    forEachPage(node, [&](const Node&) { ++count; });
    return count;
}

/// A result goes to the group that the page or group belongs to, and on from there while groups pass it on.
/// Gives how many took it.
LONG_PTR setResult(Node& from, LRESULT result) {
    LONG_PTR taken = 0;
    for (Node* node = &from; node->parent; node = node->parent) {
        Node& group = *node->parent;
        if (!group.callback) continue;
        SETRESULT_INFO record{sizeof record, 0, node->handle, result};
        if (callGroup(group, PROPSHEETUI_REASON_SET_RESULT, reinterpret_cast<LPARAM>(&record)) <= 0) break;
        ++taken;
        result = static_cast<LRESULT>(group.information.Result);
    }
    return taken;
}

// --- option trees

std::u16string treeTitle(const COMPROPSHEETUI& description) {
    if (description.pDlgPage == CPSUI_PDLGPAGE_PRINTERPROP) return systemText(u"Device Settings");
    return systemText(description.pDlgPage == CPSUI_PDLGPAGE_DOCPROP ? u"Settings" : u"Advanced");
}

void addOptionPage(Node& group, const COMPROPSHEETUI& description, int pageIndex,
                   const std::u16string& title) {
    const NodePtr node = makeNode(&group);
    node->isTree = true;
    Node* const page = node.get();
    group.optionPages.push_back(std::make_unique<OptionPage>(
        description, pageIndex,
        [page](ULONG_PTR result) { return setResult(*page, static_cast<LRESULT>(result)) > 0; }));
    OptionPage* const options = group.optionPages.back().get();
    node->page = options->create(title);
    rootOf(group).steps.push_back(
        {.begin = {}, .end = [options](HWND, bool) { return options->remember(), true; }});
    group.children.push_back(node);
}

LONG_PTR checkDescription(const COMPROPSHEETUI* description) {
    if (!description || !description->pDlgPage) return ERR_CPSUI_INVALID_PDATA;
    if (description->cOptItem > 0 && !description->pOptItem) return ERR_CPSUI_INVALID_PDATA;
    if (!description->pCallerName) return ERR_CPSUI_NULL_CALLERNAME;
    return 1;
}

void addOptionPages(Node& group, const COMPROPSHEETUI& description) {
    const bool standard = reinterpret_cast<std::uintptr_t>(description.pDlgPage) <= 0xFFFF;
    if (standard) {
        addOptionPage(group, description, -1, treeTitle(description));
        return;
    }
    for (int index = 0; index < description.cDlgPage; ++index) {
        addOptionPage(group, description, index,
                      textOf(description.hInstCaller, description.pDlgPage[index].pTabName));
    }
}

// --- what callbacks ask of the sheet

/// Puts a new node into its place: the last child of a group, or beside another node.
void place(Node& group, const NodePtr& node, HANDLE beside, BYTE mode) {
    auto& siblings = group.children;
    auto spot = siblings.end();
    if (mode == INSPSUIPAGE_MODE_FIRST_CHILD) {
        spot = siblings.begin();
    } else if (mode == INSPSUIPAGE_MODE_INDEX) {
        const auto index = static_cast<std::ptrdiff_t>(reinterpret_cast<std::uintptr_t>(beside));
        spot = siblings.begin() + std::min(index, std::ssize(siblings));
    } else if (mode != INSPSUIPAGE_MODE_LAST_CHILD) {
        const auto found = std::find_if(siblings.begin(), siblings.end(),
                                        [&](const NodePtr& each) { return each->handle == beside; });
        if (found != siblings.end()) spot = mode == INSPSUIPAGE_MODE_AFTER ? found + 1 : found;
    }
    siblings.insert(spot, node);
}

/// Adds what an insertion describes. Its handle, or 0 and below when it is refused.
LONG_PTR insert(Node& group, HANDLE beside, const INSERTPSUIPAGE_INFO& wanted) {
    const NodePtr node = makeNode(&group);
    LONG_PTR refusal = 0;
    bool good = true;
    switch (wanted.Type) {
        case PSUIPAGEINSERT_GROUP_PARENT:
            break;
        case PSUIPAGEINSERT_PCOMPROPSHEETUI: {
            const auto* description = reinterpret_cast<const COMPROPSHEETUI*>(wanted.dwData1);
            refusal = checkDescription(description);
            good = refusal > 0;
            if (good) addOptionPages(*node, *description);
            break;
        }
        case PSUIPAGEINSERT_PFNPROPSHEETUI:
            good = wanted.dwData1 && startGroup(*node, reinterpret_cast<PFNPROPSHEETUI>(wanted.dwData1),
                                                static_cast<LPARAM>(wanted.dwData2));
            break;
        case PSUIPAGEINSERT_PROPSHEETPAGE:
            node->page = CreatePropertySheetPageW(reinterpret_cast<LPCPROPSHEETPAGEW>(wanted.dwData1));
            good = node->page != nullptr;
            break;
        case PSUIPAGEINSERT_HPROPSHEETPAGE:
            node->page = reinterpret_cast<HPROPSHEETPAGE>(wanted.dwData1);
            good = objectOf<Page>(node->page) != nullptr;
            if (!good) node->page = nullptr;
            break;
        default:
            good = false;
            break;
    }
    if (!good) {
        endNode(*node, false);
        return std::min<LONG_PTR>(refusal, 0);
    }
    place(group, node, beside, wanted.Mode);
    return reinterpret_cast<LONG_PTR>(node->handle);
}

LONG_PTR addLast(Node& group, BYTE type, LPARAM first, LPARAM second) {
    const INSERTPSUIPAGE_INFO wanted{sizeof wanted,
                                     type,
                                     INSPSUIPAGE_MODE_LAST_CHILD,
                                     static_cast<ULONG_PTR>(first),
                                     static_cast<ULONG_PTR>(second),
                                     0};
    return insert(group, nullptr, wanted);
}

LONG_PTR removeNode(Node& node) {
    Node* const parent = node.parent;
    if (!parent) return 0;
    const auto found = std::find_if(parent->children.begin(), parent->children.end(),
                                    [&](const NodePtr& each) { return each.get() == &node; });
    const NodePtr kept = *found;
    parent->children.erase(found);
    endNode(*kept, false);
    return 1;
}

/// Where the sheet opens: a page, or a kind of page (SSP_...) with no handle.
struct Start {
    std::shared_ptr<Node> node;
    LPARAM kind = 0;
};
thread_local std::vector<std::pair<Node*, Start>> starts;  // one for each sheet that is being set up

LONG_PTR setStart(Node& asking, LPARAM page, LPARAM kind) {
    for (auto& [root, start] : starts) {
        if (root != &rootOf(asking)) continue;
        start = {objectOf<Node>(reinterpret_cast<HANDLE>(page)), kind};
        return start.node || kind ? 1 : 0;
    }
    return 0;
}

LONG_PTR CALLBACK sheetFunction(HANDLE handle, UINT function, LPARAM first, LPARAM second) {
    const NodePtr group = objectOf<Node>(handle);
    if (!group) return 0;
    const NodePtr named = objectOf<Node>(reinterpret_cast<HANDLE>(first));
    switch (function) {
        case CPSFUNC_ADD_HPROPSHEETPAGE:
            return addLast(*group, PSUIPAGEINSERT_HPROPSHEETPAGE, first, second);
        case CPSFUNC_ADD_PROPSHEETPAGEW:
            return addLast(*group, PSUIPAGEINSERT_PROPSHEETPAGE, first, second);
        case CPSFUNC_ADD_PCOMPROPSHEETUIW:
            return addLast(*group, PSUIPAGEINSERT_PCOMPROPSHEETUI, first, second);
        case CPSFUNC_ADD_PFNPROPSHEETUIW:
            return addLast(*group, PSUIPAGEINSERT_PFNPROPSHEETUI, first, second);
        case CPSFUNC_INSERT_PSUIPAGEW: {
            const auto* wanted = reinterpret_cast<const INSERTPSUIPAGE_INFO*>(second);
            return wanted ? insert(*group, reinterpret_cast<HANDLE>(first), *wanted) : 0;
        }
        case CPSFUNC_DELETE_HCOMPROPSHEET:
            return named ? removeNode(*named) : 0;
        case CPSFUNC_SET_HSTARTPAGE:
            return setStart(*group, first, second);
        case CPSFUNC_GET_PAGECOUNT:
            return pageCount(*group);
        case CPSFUNC_SET_RESULT:
            return named ? setResult(*named, second) : 0;
        default:
            return 0;
    }
}

/// The position of the page that the sheet opens on.
UINT startPosition(const std::vector<Node*>& pages, const Start& start) {
    const auto isStart = [&](const Node* page) {
        if (start.node) {
            for (const Node* each = page; each; each = each->parent) {
                if (each == start.node.get()) return true;
            }
            return false;
        }
        return start.kind == SSP_TVPAGE && page->isTree;
    };
    const auto found = std::find_if(pages.begin(), pages.end(), isStart);
    return found == pages.end() ? 0 : static_cast<UINT>(found - pages.begin());
}

/// Shows the sheet. 1 after OK, 0 after Cancel, below 0 when it couldn't be shown.
LONG_PTR show(Node& root, HWND owner, const Start& start) {
    std::vector<Node*> nodes;
    forEachPage(root, [&](Node& node) { nodes.push_back(&node); });
    if (nodes.empty()) return ERR_CPSUI_NO_PROPSHEETPAGE;
    PROPSHEETUI_INFO_HEADER header{};
    header.cbSize = sizeof header;
    header.hWndParent = owner;
    callGroup(root, PROPSHEETUI_REASON_GET_INFO_HEADER, reinterpret_cast<LPARAM>(&header));

    std::vector<HPROPSHEETPAGE> pages;
    for (const Node* node : nodes) pages.push_back(node->page);
    PROPSHEETHEADERW sheet{};
    sheet.dwSize = sizeof sheet;
    if (header.Flags & PSUIHDRF_NOAPPLYNOW) sheet.dwFlags |= PSH_NOAPPLYNOW;
    if ((header.Flags & PSUIHDRF_PROPTITLE) && !(header.Flags & PSUIHDRF_EXACT_PTITLE))
        sheet.dwFlags |= PSH_PROPTITLE;
    sheet.hwndParent = header.hWndParent;
    sheet.hInstance = header.hInst;
    if (header.Flags & PSUIHDRF_USEHICON)
        sheet.hIcon = header.hIcon;
    else if (header.IconID && header.IconID <= 0xFFFF)
        sheet.hIcon = LoadIconW(header.hInst, MAKEINTRESOURCEW(static_cast<int>(header.IconID)));
    sheet.pszCaption = header.pTitle ? header.pTitle : systemText(u"Options");
    sheet.nPages = static_cast<UINT>(pages.size());
    sheet.nStartPage = startPosition(nodes, start);
    sheet.phpage = pages.data();
    const INT_PTR answer = showPropertySheet(sheet, root.steps);
    for (Node* node : nodes) node->page = nullptr;  // went with the sheet
    return answer < 0 ? ERR_CPSUI_GETLASTERROR : answer;
}

}  // namespace

void joinSheet(HANDLE sheet, SheetSteps steps) {
    if (const NodePtr node = objectOf<Node>(sheet)) rootOf(*node).steps.push_back(std::move(steps));
}

}  // namespace platform::sheets

using namespace platform::sheets;

/// The answer is above 0 when the sheet was shown, and `result` tells how it ended.
PLATFORM_API LONG CommonPropertySheetUIW(HWND owner, PFNPROPSHEETUI callback, LPARAM parameter,
                                         LPDWORD result) {
    if (result) *result = CPSUI_CANCEL;
    if (!callback) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return ERR_CPSUI_GETLASTERROR;
    }
    const NodePtr root = makeNode(nullptr);
    starts.emplace_back(root.get(), Start{});
    LONG_PTR answer = ERR_CPSUI_GETLASTERROR;
    if (startGroup(*root, callback, parameter)) answer = show(*root, owner, Start(starts.back().second));
    starts.pop_back();
    endNode(*root, answer > 0);
    if (answer < 0) return static_cast<LONG>(answer);
    if (result)
        *result = answer > 0
                      ? static_cast<DWORD>(root->information.Result ? root->information.Result : CPSUI_OK)
                      : CPSUI_CANCEL;
    return 1;
}
