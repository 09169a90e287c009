// The picture in a page's buttons.
#include "preview/preview_renderer.h"

#include <gtest/gtest.h>

#include "dialog.h"
#include "testing/dialog_builder.h"
#include "testing/drawing.h"
#include "testing/windows.h"

namespace {

constexpr int kLandscape = 441, kPortrait = 442;

// A popup with two owner-drawn buttons, one for each shape of sheet. show() hands the settings to
// the renderer and lets it pick a button; the WM_DRAWITEM that follows comes back through
// onMessage to PaintPreview.
class Page : public Dialog {
public:
    PreviewSettings settings{.documentPaper = {2100, 2970}};
    PreviewRenderer renderer;

    explicit Page(DWORD extendedStyle = 0) {
        const auto dialog =
            platform::testing::DialogBuilder(u"Page", 150, 150, WS_POPUP | WS_VISIBLE, extendedStyle)
                .button(u"", kLandscape, 10, 10, 110, BS_OWNERDRAW)
                .button(u"", kPortrait, 10, 10, 110, BS_OWNERDRAW)
                .build();
        CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, procedure,
                                   reinterpret_cast<LPARAM>(this));
        // The template measures in dialog units, which depend on the font. Setting pixels here
        // keeps the coordinates in the tests fixed.
        for (const int button : {kLandscape, kPortrait})
            SetWindowPos(GetDlgItem(window, button), nullptr, 0, 0, 180, 190, SWP_NOMOVE | SWP_NOZORDER);
    }
    // Destroyed here, while the overrides and the renderer still exist for the messages that
    // DestroyWindow sends.
    ~Page() override { DestroyWindow(window); }

    QImage show() {
        settings.portraitButton = GetDlgItem(window, kPortrait);
        settings.landscapeButton = GetDlgItem(window, kLandscape);
        renderer.CopyPreviewSettings(settings);
        renderer.ChoosePreviewButton();
        const HWND button = GetDlgItem(window, shownButton());
        // Asks for a fresh drawing, since the button may still show the picture of earlier
        // settings.
        InvalidateRect(button, nullptr, FALSE);
        return platform::testing::picture(button);
    }
    int shownButton() {
        // Pending messages are handled first, so that visibility is read after the choice has
        // taken effect.
        platform::testing::pump();
        return IsWindowVisible(GetDlgItem(window, kPortrait)) ? kPortrait : kLandscape;
    }

protected:
    void setText(HWND, int) const override {}
    INT_PTR onMessage(UINT message, WPARAM, LPARAM lParam) override {
        if (message != WM_DRAWITEM) return FALSE;
        renderer.PaintPreview(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        return TRUE;
    }
};

TEST(PreviewRenderer, ShowsTheSheetInTheButtonOfItsShape) {
    Page page;
    const QImage plain = page.show();
    EXPECT_EQ(page.shownButton(), kPortrait);
    // The point lies below the sheet, which ends above 38 + 114 = 152.
    EXPECT_EQ(plain.pixelColor(90, 160).name(), "#f0f0f0");  // the page's own ground
    page.settings.pagesPerSheetCode = 2;
    page.show();
    EXPECT_EQ(page.shownButton(), kLandscape);
    page.settings.pagesPerSheetCode = 1;
    page.settings.duplex = DMDUP_VERTICAL;
    EXPECT_GT(platform::differingPixels(page.show(), plain), 50);

    page.settings.duplex = DMDUP_SIMPLEX;
    page.settings.mirror = true;
    // The cut-out is centred in the 180 by 190 button, as 48 + 84 / 2 = 90 and 38 + 114 / 2 = 95.
    // Flipping it therefore turns the sheet about its own middle.
    const QImage sheet = plain.copy(48, 38, 84, 114), mirrored = page.show().copy(48, 38, 84, 114);
    EXPECT_GT(platform::differingPixels(mirrored, plain), 50);
    EXPECT_EQ(platform::differingPixels(mirrored.mirrored(true, false), sheet), 0);
}

TEST(PreviewRenderer, ShowsTheSameSheetInEveryLanguage) {
    // Windows mirrors the drawing coordinates of a window with this style, so the picture comes
    // out equal only if the renderer makes up for that.
    Page leftToRight, rightToLeft(WS_EX_LAYOUTRTL);
    EXPECT_EQ(platform::differingPixels(leftToRight.show(), rightToLeft.show()), 0);
}

}  // namespace
