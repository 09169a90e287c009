// Pop-ups that macros describe: message boxes, and warnings shown by the library of the dialogs that appear
// while a job prints.
#include "async_ui.h"
#include "component_files.h"
#include "rules/description/feature_xml.h"
#include "text.h"

namespace {
// Macros can call each other in a circle, so nesting has an end: six can be under way at once, a
// seventh is refused.
constexpr int kDeepest = 6;
constexpr int kMostDescriptions = 200;  // in one run, however they call each other

enum Kind : std::int32_t { MessageBoxKind = 0, ModalDialog = 1, ModelessDialog = 2 };

// The member pointer lets one table fill different fields: "MB_YESNO" changes the buttons and
// "MODAL_DLG" the kind, so a macro can give both with two "message_type" elements. An unknown word
// changes nothing.
struct Keyword {
    std::u16string_view text;
    std::int32_t WarningBlock::*field;
    std::int32_t value;
};
constexpr Keyword kMessageTypes[] = {
    {u"MB_OK", &WarningBlock::buttonStyle, MB_OK},
    {u"MB_OKCANCEL", &WarningBlock::buttonStyle, MB_OKCANCEL},
    {u"MB_YESNO", &WarningBlock::buttonStyle, MB_YESNO},
    {u"MSG_BOX", &WarningBlock::kind, MessageBoxKind},
    {u"MODAL_DLG", &WarningBlock::kind, ModalDialog},
    {u"MODELESS_DLG", &WarningBlock::kind, ModelessDialog},
};
constexpr Keyword kIcons[] = {
    {u"MB_ICONWARNING", &WarningBlock::icon, MB_ICONWARNING},
    {u"MB_ICONINFORMATION", &WarningBlock::icon, MB_ICONINFORMATION},
};
template <std::size_t N>
void setByKeyword(WarningBlock& block, const Keyword (&keywords)[N], std::u16string_view text) {
    for (const Keyword& keyword : keywords)
        if (equalNoCase(keyword.text, text)) block.*keyword.field = keyword.value;
}

struct Number {
    std::u16string_view element;
    std::int32_t WarningBlock::*field;
};
constexpr Number kNumbers[] = {
    {u"title", &WarningBlock::title},         {u"dialog_id", &WarningBlock::dialog},
    {u"help_id", &WarningBlock::thirdButton}, {u"butt1", &WarningBlock::okButton},
    {u"butt2", &WarningBlock::cancelButton},
};
}  // namespace

// Starts a new run. The depth goes down again after each macro, but popupsLeft doesn't, so without
// this call the pop-ups would run out.
void HelperXmlData::forgetPopups() {
    shownMacros.clear();
    popupDepth = 0;
    popupsLeft = kMostDescriptions;
}

bool HelperXmlData::wasShown(std::u16string_view macro) const {
    for (const std::u16string& shown : shownMacros)
        if (equalNoCase(shown, macro)) return true;
    return false;
}

// Works through the elements in document order on the one block that all macros share, so what
// stands behind "showpopup" comes too late for it. A called macro clears the check box and message
// of its caller as well, while title, icon, buttons and kind stay until something sets them: a
// macro may call another for these and then show the box itself.
void HelperXmlData::showMacroPopup(const XmlNode& macro, HANDLE printer) {
    popup.hasCheckBox = 0;
    popup.message[0] = 0;
    bool first = true;
    for (const XmlNode& child : macro.children()) {
        const std::u16string name = child.name();
        const auto is = [&](std::u16string_view element) { return equalNoCase(name, element); };
        for (const Number& number : kNumbers)
            if (is(number.element)) popup.*number.field = child.number();
        if (is(u"icon")) setByKeyword(popup, kIcons, child.text());
        if (is(u"message_type")) setByKeyword(popup, kMessageTypes, child.text());
        if (is(u"checkbox_present")) popup.hasCheckBox = equalNoCase(child.text(), u"TRUE");
        // std::exchange hands over true once: the first text replaces the message, later ones are
        // added to it.
        if (is(u"string_id")) appendPopupText(child.text(), std::exchange(first, false), printer);
        if (is(u"call")) runPopupMacro(child.text(), printer);
        if (is(u"showpopup") && popup.show) {
            // Noted by the "name" element, which wasShown() compares with the name in a call.
            shownMacros.push_back(macro.childText(u"name"));
            showPopup(printer);
        }
    }
}

// A pop-up that was shown in this run isn't shown again, though macros call it as well.
void HelperXmlData::runPopupMacro(std::u16string_view macro, HANDLE printer) {
    popup.show = 1;
    if (popupDepth >= kDeepest || popupsLeft <= 0 || wasShown(macro)) return;
    const XmlNode found = macros.find(macro);
    if (!found) return;
    ++popupDepth;
    --popupsLeft;
    showMacroPopup(found, printer);
    --popupDepth;
}

// "410:N": text 410, then a new line.
void HelperXmlData::appendPopupText(std::u16string_view pieces, bool first, HANDLE printer) {
    // Each colon adds one character by the letter behind it: N a new line, T a tab, all else a
    // blank. "410:N:T" gives text 410, a new line and a tab; a colon at the end gives a blank.
    const auto number = leadingNumber(pieces);
    if (!number) return;
    texts.load(printer);
    std::u16string text = texts.text(*number);
    for (std::size_t colon = pieces.find(u':'); colon != std::u16string_view::npos;
         colon = pieces.find(u':', colon + 1)) {
        const WCHAR mark = colon + 1 < pieces.size() ? pieces[colon + 1] : u' ';
        text += mark == u'N' ? u'\n' : mark == u'T' ? u'\t' : u' ';
    }
    if (first)
        copyText(popup.message, text);
    else
        appendText(popup.message, text);
}

// popupResult stays 0 when nothing could be shown. A message box leaves the number of its button,
// such as 1 for OK, 2 for Cancel, 6 for Yes or 7 for No; a dialog from the library leaves 1 or 2.
void HelperXmlData::showPopup(HANDLE printer) {
    popupResult = 0;
    if (popup.kind == MessageBoxKind) {
        texts.load(printer);
        popupResult = MessageBoxW(GetForegroundWindow(), popup.message, texts.text(popup.title).c_str(),
                                  static_cast<UINT>(popup.icon | popup.buttonStyle));
        return;
    }
    if (popup.kind != ModalDialog && popup.kind != ModelessDialog) return;
    const auto path = componentPath(printer, Component::EventDialogs);
    Library dialogs(path ? LoadLibraryW(path->c_str()) : nullptr);
    if (!dialogs) return;
    callWarningDialog(printer, dialogs.get());
    // There the dialog lives on in the user's session, in this library.
    if (isDesktopApart()) dialogs.release();
}

void HelperXmlData::callWarningDialog(HANDLE printer, HMODULE dialogs) {
    const auto show = reinterpret_cast<WarningDialogProc>(GetProcAddress(dialogs, kWarningDialog));
    if (!show) return;
    copyText(popup.textLibrary, componentPath(printer, Component::Texts).value_or(u""));
    popupResult = show(printer, popup, dialogs) == 1 ? 1 : 2;
}
