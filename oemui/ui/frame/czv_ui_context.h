// What one use of the user interface knows: the core's parameters of the current call, the working copy of
// the settings, and what the sheet's pages and rules tell each other. The pages edit the working copy; it
// reaches the DEVMODE when the sheet is applied.
#pragma once

#include "frame/czv_ui_common.h"

class CZVUiContext : public CZVUiCommon {
public:
    PrivateDevmode workingSettings{};
    /// The DEVMODE's own block, as the core hands it over; null outside a call.
    PrivateDevmode* storedSettings() const {
        return block ? static_cast<PrivateDevmode*>(block->pOEMDM) : nullptr;
    }
    OptionItems options() const { return OptionItems(block); }

    // --- the controls of pages, see rules/option_binding.h
    /// item is a standard id, or 0 for the keyword; action one of SyncAction. changed is written by TestChanged
    /// alone, helpIndex by every action (-1 without one). Answers a SyncResult.
    DWORD ISyncOptionControl(BYTE item, const WCHAR* feature, HWND control, BOOL* changed, DWORD mode,
                             int action, BOOL isCheckBox, int previous, int* helpIndex) const;
    /// One entry of a list that its page draws, with the sign of a conflict. FALSE when it can't tell the option.
    BOOL VDrawOptionListItem(const WCHAR* feature, BYTE item, const DRAWITEMSTRUCT* entry, HWND combo) const;
    static int IGetCustomMediaCategory(const WCHAR* medium);
    int IFindMediaTypeOptionByText(const WCHAR* text) const;

    // The pages: the last one in tab order that was shown applies for all.
    int highestActivatedPage = -1;
    bool rightToLeft = false;
    bool versionInTitle = false;

    // What the printer and its driver are
    int pdlType = 0;  // place of the option of "ZVPDLType"; see Pdl
    bool hasOutputAccessory = false;
    bool hasAccounting = false;
    int duplexUnit = 1;
    bool grayscaleOffered = true;  // as far as the pages know; constraints may still forbid it

    Icon warningIcon;  // drawn in lists beside options that conflict
    bool showJobStorageDialog = false;
    std::u16string customMedium;  // the whole text, of which the settings keep the beginning
};
