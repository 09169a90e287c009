#include "pages/exception_signs.h"

#include "resources/finishing_page.h"
#include "resources/group_controls.h"

namespace {
using Sheet = const CZVUiContext&;

template <bool LayoutBesideExceptions::*layout>
bool isForbidden(Sheet sheet) {
    return !(layoutBesideExceptions(sheet).*layout);
}
constexpr SettingRow kRows[] = {
    {.control = IDC_BTN_CONSTRAINT_MANUAL_DUPLEX,
     .kind = RowKind::Button,
     .isShown = isForbidden<&LayoutBesideExceptions::bothSides>},
    {.control = IDC_BTN_CONSTRAINT_BOOKLET_PRINTING,
     .kind = RowKind::Button,
     .isShown = isForbidden<&LayoutBesideExceptions::booklet>},
    {.control = IDC_BTN_CONSTRAINT_NUP,
     .kind = RowKind::Button,
     .isShown = isForbidden<&LayoutBesideExceptions::severalPages>},
};
}  // namespace

std::span<const SettingRow> ExceptionSigns::rows() const {
    return kRows;
}

void ExceptionSigns::onOpen() {
    for (const SettingRow& row : kRows) {
        signs[row.control].attach(control(row.control));
        signs[row.control].loadConflictSign(sheet.pictures, sheet.rightToLeft);
    }
}

bool ExceptionSigns::isEnabled(const SettingRow& row) const {
    switch (row.control) {
        case IDC_CHK_DUPLEX:
            return layoutBesideExceptions(sheet).bothSides;
        case IDC_CBO_BOOKLET_PRINTING:
            return layoutBesideExceptions(sheet).booklet;
        case IDC_CBO_PAGES_PER_SHEET:
            return layoutBesideExceptions(sheet).severalPages;
        default:
            return true;
    }
}

void ExceptionSigns::onButton(int id) {
    constexpr int kTitle = 6037, kReason = 6179;
    if (signs.contains(id))
        MessageBoxW(window(), sheet.text(kReason).c_str(), sheet.text(kTitle).c_str(),
                    MB_OK | MB_ICONINFORMATION);
}

bool ExceptionSigns::onDraw(const DRAWITEMSTRUCT& item) {
    const auto sign = signs.find(static_cast<int>(item.CtlID));
    if (sign == signs.end()) return false;
    sign->second.draw(item);
    return true;
}
