// ComboBoxEx32: a combo box whose entries carry pictures and may be indented.
#include <algorithm>

#include <QPainter>
#include <QStyle>

#include "controls/classes.h"
#include "controls/combo_box.h"
#include "controls/image_list.h"

namespace platform::controls {

namespace {

constexpr draw::Pixels kIndent{10};
constexpr draw::Pixels kGap{4};

// Texts and item data stay in the base's list, while pictures and indents are kept here in
// extras_. Messages that add or remove entries are therefore caught in answer, so that both change
// together; the rest goes to ComboBox.
class PictureComboBox final : public ComboBox {
public:
    using ComboBox::ComboBox;
    LRESULT answer(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Extra {
        // A negative number means no picture: drawItem then leaves no room for one either.
        int image = -1;
        int selectedImage = -1;
        int indent = 0;
    };
    bool drawsItems() const override { return true; }
    void drawItem(const DRAWITEMSTRUCT& item) override;
    LRESULT insert(const COMBOBOXEXITEMW& item);
    LRESULT get(COMBOBOXEXITEMW& item) const;
    LRESULT set(const COMBOBOXEXITEMW& item);
    void store(Extra& extra, const COMBOBOXEXITEMW& item);

    // extras_[i] belongs to entry i of the list; every insertion and removal must keep it so.
    std::vector<Extra> extras_;
    // Only the handle is kept; nothing here destroys the image list.
    HIMAGELIST images_ = nullptr;
};

void PictureComboBox::store(Extra& extra, const COMBOBOXEXITEMW& item) {
    // Fields outside the mask keep their values. A new image also becomes the selected one, so
    // this must come before the next line: image 3 alone gives 3 and 3, with selected image 4 it
    // gives 3 and 4.
    if (item.mask & CBEIF_IMAGE) extra.image = extra.selectedImage = item.iImage;
    if (item.mask & CBEIF_SELECTEDIMAGE) extra.selectedImage = item.iSelectedImage;
    if (item.mask & CBEIF_INDENT) extra.indent = item.iIndent;
}

LRESULT PictureComboBox::insert(const COMBOBOXEXITEMW& item) {
    const LPCWSTR text = item.mask & CBEIF_TEXT && item.pszText ? item.pszText : u"";
    // Calls the base directly, because this class's own CB_INSERTSTRING would add a second Extra
    // for the same entry. An iItem of -1 appends, so only the returned index tells where the entry
    // went.
    const LRESULT index =
        ComboBox::answer(CB_INSERTSTRING, static_cast<WPARAM>(item.iItem), reinterpret_cast<LPARAM>(text));
    // Nothing was inserted, so extras_ must not grow.
    if (index < 0) return index;
    if (item.mask & CBEIF_LPARAM) list(LB_SETITEMDATA, static_cast<WPARAM>(index), item.lParam);
    Extra extra;
    store(extra, item);
    extras_.insert(extras_.begin() + index, extra);
    return index;
}

LRESULT PictureComboBox::get(COMBOBOXEXITEMW& item) const {
    // A negative iItem turns into a huge number and fails the range check below.
    const auto index = static_cast<std::size_t>(item.iItem);
    if (index >= extras_.size()) return FALSE;
    if ((item.mask & CBEIF_TEXT) && item.pszText && item.cchTextMax > 0) {
        const std::u16string text = entryText(static_cast<int>(index));
        // cchTextMax counts the closing zero: with room for 10, a text of 12 is cut to 9
        // characters and the zero goes to position 9.
        const std::size_t copied = std::min(text.size(), static_cast<std::size_t>(item.cchTextMax) - 1);
        std::copy_n(text.data(), copied, item.pszText);
        item.pszText[copied] = 0;
    }
    item.iImage = extras_[index].image;
    item.iSelectedImage = extras_[index].selectedImage;
    item.iIndent = extras_[index].indent;
    item.lParam = list(LB_GETITEMDATA, index);
    return TRUE;
}

LRESULT PictureComboBox::set(const COMBOBOXEXITEMW& item) {
    const auto index = static_cast<std::size_t>(item.iItem);
    if (index >= extras_.size()) return FALSE;
    store(extras_[index], item);
    if (item.mask & CBEIF_LPARAM) list(LB_SETITEMDATA, index, item.lParam);
    if ((item.mask & CBEIF_TEXT) && item.pszText) {
        // The list can't change a text in place, so the entry is deleted and inserted again, which
        // loses its data and selection. Both are saved first, the data after a new lParam was
        // stored. Going straight to the list leaves extras_ alone, and LB_INSERTSTRING keeps the
        // position even in a sorted list.
        const bool chosen = current() == static_cast<int>(index);
        const LRESULT data = list(LB_GETITEMDATA, index);
        list(LB_DELETESTRING, index);
        list(LB_INSERTSTRING, index, reinterpret_cast<LPARAM>(item.pszText));
        list(LB_SETITEMDATA, index, data);
        if (chosen) list(LB_SETCURSEL, index);
    }
    redraw();
    return TRUE;
}

LRESULT PictureComboBox::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case CBEM_INSERTITEMW:
            return insert(*reinterpret_cast<const COMBOBOXEXITEMW*>(lParam));
        case CBEM_GETITEMW:
            return get(*reinterpret_cast<COMBOBOXEXITEMW*>(lParam));
        case CBEM_SETITEMW:
            return set(*reinterpret_cast<const COMBOBOXEXITEMW*>(lParam));
        case CBEM_GETCOMBOCONTROL:
            // There is no inner combo box; this window is the combo box itself.
            return reinterpret_cast<LRESULT>(window);
        case CBEM_GETEDITCONTROL:
            return reinterpret_cast<LRESULT>(editWindow());
        case CBEM_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(images_);
        case CBEM_SETIMAGELIST: {
            const HIMAGELIST before = images_;
            images_ = reinterpret_cast<HIMAGELIST>(lParam);
            // Field and entries must hold the taller of text and picture. A text of 13 and a
            // picture of 16 give 18 for the field, addressed by -1, and 20 for the entries.
            const int height = std::max(textSize(font(), {}).height() + 2, imageSize(images_).height() + 2);
            ComboBox::answer(CB_SETITEMHEIGHT, static_cast<WPARAM>(-1), height);
            ComboBox::answer(CB_SETITEMHEIGHT, 0, height + 2);
            return reinterpret_cast<LRESULT>(before);
        }
        case CB_ADDSTRING:
        case CB_INSERTSTRING: {
            const LRESULT index = ComboBox::answer(message, wParam, lParam);
            // A sorted list chooses the place itself, so the returned index counts, not wParam.
            // After a failure nothing is added.
            if (index >= 0) extras_.insert(extras_.begin() + index, Extra{});
            return index;
        }
        case CB_DELETESTRING:
            // An index out of range, -1 included, removes nothing here and is left to the base to
            // answer.
            if (wParam < extras_.size()) extras_.erase(extras_.begin() + static_cast<std::ptrdiff_t>(wParam));
            return ComboBox::answer(message, wParam, lParam);
        case CB_RESETCONTENT:
            extras_.clear();
            return ComboBox::answer(message, wParam, lParam);
        default:
            return ComboBox::answer(message, wParam, lParam);
    }
}

void PictureComboBox::drawItem(const DRAWITEMSTRUCT& item) {
    const bool selected = (item.itemState & ODS_SELECTED) != 0;
    FillRect(item.hDC, &item.rcItem, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    const auto index = static_cast<std::size_t>(item.itemID);
    // An empty field comes with item -1, which is beyond the end as well: it gets its background
    // and nothing more.
    if (index >= extras_.size()) return;
    const Extra& extra = extras_[index];
    const QSize size = imageSize(images_);
    const bool inField = (item.itemState & ODS_COMBOBOXEDIT) != 0;
    RECT place = item.rcItem;
    // Indentation shows the order of entries in the open list only; the field starts at the margin
    // of 2.
    place.left += 2 + (inField ? 0 : extra.indent * kIndent);
    if (extra.image >= 0 && !size.isEmpty()) {
        // Centres the picture: 16 high in a row of 20, it starts 2 below the top.
        const int top = place.top + (place.bottom - place.top - size.height()) / 2;
        ImageList_Draw(images_, selected ? extra.selectedImage : extra.image, item.hDC, place.left, top,
                       ILD_TRANSPARENT);
        place.left += size.width() + kGap;
    }
    const std::u16string text = entryText(static_cast<int>(index));
    SetBkMode(item.hDC, TRANSPARENT);
    // Grey goes before the highlight colour, so a disabled combo box shows even its selected entry
    // in grey.
    SetTextColor(item.hDC, GetSysColor(!enabled() ? COLOR_GRAYTEXT
                                       : selected ? COLOR_HIGHLIGHTTEXT
                                                  : COLOR_WINDOWTEXT));
    const UINT reading = rightToLeft() ? DT_RTLREADING : 0;
    // The text gets what the picture left of the row and ends in dots if that is too narrow; an
    // ampersand is drawn as it stands.
    DrawTextW(item.hDC, text.c_str(), static_cast<int>(text.size()), &place,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS | reading);
}

}  // namespace

void registerPictureComboBoxes() {
    registerControl<PictureComboBox>(WC_COMBOBOXEXW);
}

}  // namespace platform::controls
