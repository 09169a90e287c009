// The settings behind "Manual": a sheet of its own with a tree of them. What is chosen there counts once the
// sheet is confirmed.
#pragma once

#include <vector>

#include "rules/colour/colour_settings.h"

class CZVColorSettingsSheet {
public:
    explicit CZVColorSettingsSheet(CZVUiContext& sheet);
    void open(HWND owner);

private:
    static LONG CALLBACK ColorSettingsSheetCallback(PROPSHEETUI_INFO* information, LPARAM parameter);
    static LONG CALLBACK ColorSettingsItemCallback(CPSUICBPARAM* event);

    void buildItems();
    LONG insertPage(PROPSHEETUI_INFO& information);
    void describeSheet(PROPSHEETUI_INFO_HEADER& header);
    void store();

    CZVUiContext& sheet;
    std::vector<ColourSetting> settings;
    std::u16string title, helpFile;
    Icon icon;
    HWND owner = nullptr;
    LONG_PTR page = 0;

    // As the platform's sheet wants them. An item's number is the place of its setting.
    std::vector<OPTPARAM> choices;
    std::vector<OPTTYPE> lists;
    std::vector<OPTITEM> items;
    COMPROPSHEETUI description{};
};
