/*
 * Checks the texts and numbers that the driver's pages show: paper sizes in the user's language
 * and units, names for no watermark, font sizes and what may be typed. Each test first sets the
 * system's languages where they matter, then asks a page's texts or a free function. German texts
 * come from a status module that a page loads from the driver's folder and frees when it is
 * destroyed.
 */
#include <gmock/gmock.h>

#include "frame/czv_ui_common.h"
#include "frame/language_table.h"
#include "frame/private_sections.h"
#include "kernel/machine.h"
#include "testing/printers.h"
#include "testing/system.h"

namespace {
// The two are set apart because different things depend on them: the watermark sizes below change
// with the locale while the interface stays English.
void speak(LANGID language, LANGID locale) {
    platform::useSystem({.userInterfaceLanguage = language, .userLocale = locale});
}

class UiTexts : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter({.driver = {.name = u"Driver", .driverFile = u"C:\\drv\\core.dll"}});
        CreateDirectoryW(u"C:\\drv", nullptr);
        // The module goes into the folder of the printer's driver file, where BLoadStatusModule
        // has to find it by way of the printer's name.
        std::filesystem::copy_file(platform::driverDisk() / "tamsel.dll",
                                   platform::hostPath(u"C:\\drv\\tamsel.dll"));
        papers.papers = {DMPAPER_A4};
        // Sizes are in tenths of a millimeter, so 2100 by 2970 is the A4 sheet shown as 210 × 297
        // mm.
        papers.paperSizes = {{2100, 2970}};
        devmode.dmSize = sizeof devmode;
        devmode.dmPaperSize = DMPAPER_A4;
        setAllDefaults(settings, &devmode);
        settings.metric = 1;
    }
    void TearDown() override { platform::useMachineFolder({}); }

    PaperListCache papers;
    DEVMODEW devmode{};
    PrivateDevmode settings{};
};

TEST_F(UiTexts, NameThePaperInTheUsersWords) {
    const PaperChoice choice{settings, &devmode, papers};
    speak(0x0407, 0x0407);
    {
        CZVUiCommon page;
        ASSERT_TRUE(page.BLoadStatusModule(u"Test printer"));
        EXPECT_EQ(printedOnText(page.texts, choice, true), u"Gedruckt auf: 210 × 297 mm+Rand");
        settings.metric = 0;
        settings.orientation = DMORIENT_LANDSCAPE;
        // Landscape swaps the sides and the metric flag turns them into inches: 297 / 25.4 is
        // 11.69 and 210 / 25.4 is 8.27.
        EXPECT_EQ(documentSizeText(page.texts, choice), u"Dokumentgröße 11,69 × 8,27 Zoll");
    }
    EXPECT_EQ(platform::moduleUse(u"tamsel.dll").references, 0);  // freed with the page
    speak(0x0409, 0x0409);
    CZVUiCommon page;
    settings.scalePercent = 50;
    // Half of 11.69 × 8.27, still landscape and in inches from the block above.
    EXPECT_EQ(printedOnText(page.texts, choice, false), u"Printed on: 5.85 × 4.13 inches");
    EXPECT_EQ(formatDecimal(100), u"100");
    // The angle of the diagonal of a landscape A4 sheet, atan(210 / 297) = 35.3, without its
    // fraction.
    EXPECT_EQ(diagonalAngle(choice), 35);
    settings.fitToPaper = 1;
    settings.fitPaperSize = DMPAPER_A5;
    EXPECT_EQ(diagonalAngle(choice), 52);  // not among the printer's papers
}

TEST_F(UiTexts, KnowNoWatermarkInEveryLanguage) {
    speak(0x0407, 0x0407);
    CZVUiCommon page;
    ASSERT_TRUE(page.BLoadStatusModule(u"Test printer"));
    // The interface is German, but the Hebrew word for none is recognized too, as settings may
    // come from a system in another language.
    EXPECT_TRUE(isNoneText(page.texts, u" [ללא]"));
    EXPECT_FALSE(isNoneText(page.texts, u"Entwurf"));

    copyText(settings.watermark.text, u" [aucun]");
    EXPECT_TRUE(page.BLocalizeNoneWatermark(&settings));
    // The French word is recognized in the text, and the German one is written to the name. A
    // watermark of the user's own is left alone, and the result is false.
    EXPECT_EQ(textIn(settings.watermark.name), u" [kein]");
    copyText(settings.watermark.text, u"My own");
    EXPECT_FALSE(page.BLocalizeNoneWatermark(&settings));
}

TEST_F(UiTexts, SizeWatermarksByLanguage) {
    speak(0x0409, 0x0404);
    for (const int watermark : {0, 1, 2}) EXPECT_EQ(watermarkFontSize(watermark), 72);
    speak(0x0409, 0x0407);
    EXPECT_EQ(watermarkFontSize(1), 140);
    speak(0x0409, 0x0402);  // Bulgarian isn't listed
    EXPECT_EQ(watermarkFontSize(1), 80);
}

TEST_F(UiTexts, TestWhatUsersType) {
    // An empty text passes because it has no character that isn't a digit. Whoever needs a number
    // has to check for emptiness as well.
    EXPECT_TRUE(CZVUiCommon::BIsAllDigits(u""));
    EXPECT_FALSE(CZVUiCommon::BIsAllDigits(u"12a"));
    EXPECT_TRUE(CZVUiCommon::BIsAlphaNumeric(u"Müller7"));
    EXPECT_FALSE(CZVUiCommon::BIsAlphaNumeric(u"a b"));
    EXPECT_TRUE(CZVUiCommon::BIsDecimalNumberText(u"8.5"));
    EXPECT_FALSE(CZVUiCommon::BIsDecimalNumberText(u"8.5.1"));
}
}  // namespace
