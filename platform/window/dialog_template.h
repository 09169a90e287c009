// A dialog as a resource describes it, in the plain and in the extended form.
#pragma once

#include <windows.h>

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace platform::window {

/// A class, menu or title: a text or a number.
struct NameOrNumber {
    std::u16string name;
    WORD number = 0;
    bool isNumber = false;
};

struct ItemTemplate {
    DWORD style = 0;
    DWORD extendedStyle = 0;
    SHORT x = 0, y = 0, width = 0, height = 0;  // dialog units
    DWORD id = 0;
    NameOrNumber windowClass;
    NameOrNumber title;
    std::vector<std::byte> data;  // for WM_CREATE
};

struct FontTemplate {
    WORD points = 8;
    WORD weight = FW_NORMAL;
    bool italic = false;
    BYTE charset = DEFAULT_CHARSET;
    std::u16string face = u"MS Shell Dlg";
};

struct DialogTemplate {
    DWORD style = 0;
    DWORD extendedStyle = 0;
    SHORT x = 0, y = 0, width = 0, height = 0;
    NameOrNumber menu;
    NameOrNumber windowClass;
    std::u16string title;
    std::optional<FontTemplate> font;
    std::vector<ItemTemplate> items;

    /// A control that is seen and has no place yet.
    void add(std::u16string_view windowClass, std::u16string_view text, DWORD id, DWORD itemStyle);
};

/// Nothing when the data end early or can't be a dialog.
std::optional<DialogTemplate> readTemplate(std::span<const std::byte> data);

/// The class that a number below 0x86 stands for; empty when there is none.
std::u16string_view controlClass(WORD number);

}  // namespace platform::window
