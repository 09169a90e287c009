#include "resources/compiler/dialog.h"

#include <commctrl.h>

#include "kernel/text.h"
#include "resources/compiler/bytes.h"

namespace resources {
namespace {

enum ClassNumber : std::uint16_t { Button = 0x80, Edit, Static, ListBox, ScrollBar, ComboBox };

constexpr struct {
    const char16_t* name;
    ClassNumber number;
} kClasses[] = {{u"Button", Button},   {u"Edit", Edit},           {u"Static", Static},
                {u"ListBox", ListBox}, {u"ScrollBar", ScrollBar}, {u"ComboBox", ComboBox}};

struct Statement {
    const char* keyword;
    ClassNumber windowClass;
    std::uint32_t style;
    bool hasText;
};
constexpr Statement kStatements[] = {
    {"LTEXT", Static, SS_LEFT | WS_GROUP, true},
    {"CTEXT", Static, SS_CENTER | WS_GROUP, true},
    {"RTEXT", Static, SS_RIGHT | WS_GROUP, true},
    {"ICON", Static, SS_ICON, true},
    {"PUSHBUTTON", Button, BS_PUSHBUTTON | WS_TABSTOP, true},
    {"DEFPUSHBUTTON", Button, BS_DEFPUSHBUTTON | WS_TABSTOP, true},
    {"CHECKBOX", Button, BS_CHECKBOX | WS_TABSTOP, true},
    {"AUTOCHECKBOX", Button, BS_AUTOCHECKBOX | WS_TABSTOP, true},
    {"STATE3", Button, BS_3STATE | WS_TABSTOP, true},
    {"AUTO3STATE", Button, BS_AUTO3STATE | WS_TABSTOP, true},
    {"RADIOBUTTON", Button, BS_RADIOBUTTON | WS_TABSTOP, true},
    {"AUTORADIOBUTTON", Button, BS_AUTORADIOBUTTON | WS_TABSTOP, true},
    {"GROUPBOX", Button, BS_GROUPBOX, true},
    {"EDITTEXT", Edit, WS_BORDER | WS_TABSTOP, false},
    {"COMBOBOX", ComboBox, WS_TABSTOP, false},
    {"LISTBOX", ListBox, LBS_NOTIFY | WS_BORDER, false},
    {"SCROLLBAR", ScrollBar, SBS_HORZ, false},
};

Named readNamed(Script& script, const char* what) {
    if (script.peekNumber()) return {.number = static_cast<std::uint16_t>(script.number(what))};
    return {.text = script.text(what)};
}

Named readClass(Script& script) {
    Named name = script.peek().kind == TokenKind::Word && !script.peekNumber()
                     ? Named{.text = platform::toUtf16(script.next().word)}
                     : readNamed(script, "a window class");
    for (const auto& known : kClasses)
        if (platform::equalNoCase(name.text, known.name)) return {.number = known.number};
    return name;
}

int coordinate(Script& script) {
    const auto value = static_cast<std::int32_t>(script.number("a coordinate"));
    if (value < -32768 || value > 32767) script.fail("this coordinate is out of range");
    return value;
}

template <class Boxed>
void readBox(Script& script, Boxed& box) {
    int* const parts[] = {&box.x, &box.y, &box.width, &box.height};
    for (int* const part : parts) {
        if (part != parts[0]) script.expectSign(",");
        *part = coordinate(script);
    }
}

/// After the box: for CONTROL only the extended style, for the others the style comes first.
void readRest(Script& script, DialogItem& item, bool styleKnown) {
    if (!styleKnown && script.acceptSign(",")) item.style = script.style(item.style);
    if (script.acceptSign(",")) item.exStyle = script.style(0);
    if (script.acceptSign(",")) item.helpId = script.number("a help number");
}

DialogItem readControl(Script& script) {
    DialogItem item{.style = WS_CHILD | WS_VISIBLE};
    item.title = readNamed(script, "a caption");
    script.expectSign(",");
    item.id = script.number("the control's number");
    script.expectSign(",");
    item.windowClass = readClass(script);
    script.expectSign(",");
    item.style = script.style(item.style);
    script.expectSign(",");
    readBox(script, item);
    readRest(script, item, true);
    return item;
}

DialogItem readStatement(Script& script, const Statement& statement) {
    DialogItem item{.style = WS_CHILD | WS_VISIBLE | statement.style};
    item.windowClass.number = statement.windowClass;
    if (statement.hasText) {
        item.title = readNamed(script, "a caption");
        script.expectSign(",");
    }
    item.id = script.number("the control's number");
    script.expectSign(",");
    readBox(script, item);
    readRest(script, item, false);
    if (statement.windowClass == ComboBox && (item.style & CBS_DROPDOWNLIST) == 0) item.style |= CBS_SIMPLE;
    return item;
}

DialogItem readItem(Script& script) {
    if (script.acceptWord("CONTROL")) return readControl(script);
    for (const Statement& statement : kStatements)
        if (script.acceptWord(statement.keyword)) return readStatement(script, statement);
    script.fail("no control begins with " + (script.peek().word.empty() ? "this" : script.peek().word));
}

void readFont(Script& script, Dialog& dialog) {
    dialog.pointSize = static_cast<int>(script.number("a size in points"));
    script.expectSign(",");
    dialog.face = script.text("a font's name");
    dialog.style |= DS_SETFONT;
    if (script.acceptSign(",")) dialog.weight = static_cast<int>(script.number("a weight"));
    if (script.acceptSign(",")) dialog.italic = script.number("0 or 1") != 0;
    if (script.acceptSign(",")) dialog.charset = static_cast<int>(script.number("a character set"));
}

void readHead(Script& script, Dialog& dialog) {
    std::optional<std::uint32_t> style;
    for (;;) {
        if (script.acceptWord("STYLE"))
            style = script.style(0);
        else if (script.acceptWord("EXSTYLE"))
            dialog.exStyle = script.style(0);
        else if (script.acceptWord("CAPTION"))
            dialog.title = script.text("a caption");
        else if (script.acceptWord("CLASS"))
            dialog.windowClass = readNamed(script, "a window class");
        else if (script.acceptWord("FONT"))
            readFont(script, dialog);
        else
            break;
    }
    dialog.style |=
        style.value_or(WS_POPUP | WS_BORDER | WS_SYSMENU | (dialog.title.empty() ? 0 : WS_CAPTION));
    // Without a font's name the template has no place for it.
    if (dialog.face.empty()) dialog.style &= ~DS_SETFONT;
}

void put(Bytes& out, const Named& name) {
    if (name.number) {
        out.u16(0xFFFF);
        out.u16(*name.number);
    } else {
        out.text(name.text);
    }
}

template <class Boxed>
void putBox(Bytes& out, const Boxed& box) {
    for (const int part : {box.x, box.y, box.width, box.height}) out.u16(static_cast<std::uint32_t>(part));
}

/// Left and right change places among the values of a style's alignment field.
std::uint32_t swapped(std::uint32_t style, std::uint32_t field, std::uint32_t left, std::uint32_t right) {
    const std::uint32_t now = style & field;
    if (now == left) return (style & ~field) | right;
    return now == right ? (style & ~field) | left : style;
}

void mirrorStyle(DialogItem& item) {
    item.exStyle |= WS_EX_RTLREADING;
    switch (item.windowClass.number.value_or(0)) {
        case Static:
            item.style = swapped(item.style, SS_TYPEMASK, SS_LEFT, SS_RIGHT);
            break;
        case Edit:
            item.style = swapped(item.style, ES_CENTER | ES_RIGHT, ES_LEFT, ES_RIGHT);
            item.exStyle |= WS_EX_LEFTSCROLLBAR;
            break;
        case Button: {
            const std::uint32_t kind = item.style & BS_TYPEMASK;
            const bool ticked = kind >= BS_CHECKBOX && kind <= BS_AUTORADIOBUTTON && kind != BS_GROUPBOX;
            if (ticked) item.style ^= BS_LEFTTEXT;
            if (ticked || kind == BS_GROUPBOX)
                item.style = (item.style & BS_CENTER) == 0
                                 ? item.style | BS_RIGHT
                                 : swapped(item.style, BS_CENTER, BS_LEFT, BS_RIGHT);
            break;
        }
        case ListBox:
        case ComboBox:
            item.exStyle |= WS_EX_LEFTSCROLLBAR;
            break;
        default:
            break;
    }
}

}  // namespace

Dialog readDialog(Script& script) {
    Dialog dialog;
    readBox(script, dialog);
    if (script.acceptSign(",")) dialog.helpId = script.number("a help number");
    readHead(script, dialog);
    script.expectBegin();
    while (!script.acceptEnd()) dialog.items.push_back(readItem(script));
    return dialog;
}

Dialog mirrored(Dialog dialog) {
    dialog.exStyle |= WS_EX_RTLREADING;
    for (DialogItem& item : dialog.items) {
        item.x = dialog.width - item.x - item.width;
        mirrorStyle(item);
    }
    return dialog;
}

std::vector<std::uint8_t> templateOf(const Dialog& dialog) {
    Bytes out;
    out.u16(1);
    out.u16(0xFFFF);
    for (const std::uint32_t value : {dialog.helpId, dialog.exStyle, dialog.style}) out.u32(value);
    out.u16(static_cast<std::uint32_t>(dialog.items.size()));
    putBox(out, dialog);
    out.u16(0);  // no menu
    put(out, dialog.windowClass);
    out.text(dialog.title);
    if (dialog.style & DS_SETFONT) {
        out.u16(static_cast<std::uint32_t>(dialog.pointSize));
        out.u16(static_cast<std::uint32_t>(dialog.weight));
        out.u8(dialog.italic);
        out.u8(static_cast<std::uint32_t>(dialog.charset));
        out.text(dialog.face);
    }
    for (const DialogItem& item : dialog.items) {
        out.align();
        for (const std::uint32_t value : {item.helpId, item.exStyle, item.style}) out.u32(value);
        putBox(out, item);
        out.u32(item.id);
        put(out, item.windowClass);
        put(out, item.title);
        out.u16(0);  // no creation data
    }
    return out.take();
}

}  // namespace resources
