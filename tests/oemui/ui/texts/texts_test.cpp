/*
 * Checks the texts shown to users: paper sizes, watermark names and font sizes, and the tests for
 * typed input. The fixture sets up a machine with one printer whose driver folder holds the text
 * library, and settings for A4. Each test that depends on a language calls speak() first, since
 * the language belongs to the simulated system and not to the calls under test.
 */
#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "settings/private_sections.h"
#include "testing/printers.h"
#include "testing/system.h"
#include "text.h"
#include "texts/language_table.h"
#include "texts/paper_texts.h"
#include "texts/text_library.h"
#include "texts/typed_texts.h"

namespace {
// Sets the two languages apart from each other, because texts and watermark sizes don't follow the
// same one.
void speak(LANGID language, LANGID locale) {
    platform::useSystem({.userInterfaceLanguage = language, .userLocale = locale});
}

class UiTexts : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter({.driver = {.name = u"Driver", .driverFile = u"C:\\drv\\core.dll"}});
        CreateDirectoryW(u"C:\\drv", nullptr);
        // The library goes into the folder of the driver file named above, which must exist before
        // the copy.
        std::filesystem::copy_file(platform::driverDisk() / "tamsel.dll",
                                   platform::hostPath(u"C:\\drv\\tamsel.dll"));
        papers.papers = {DMPAPER_A4};
        papers.paperSizes = {{2100, 2970}};
        devmode.dmSize = sizeof devmode;
        devmode.dmPaperSize = DMPAPER_A4;
        // The defaults are taken with the devmode at hand, so its size and paper have to be filled
        // in before.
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
        // The block ends the holder's life before the count of references is checked. The changes
        // to settings below reach choice without building it anew.
        TextLibrary texts;
        texts.load(Printer(u"Test printer", PRINTER_ACCESS_USE).get());
        EXPECT_EQ(printedOnText(texts.get(), choice, true), u"Gedruckt auf: 210 × 297 mm+Rand");
        settings.metric = 0;
        settings.orientation = DMORIENT_LANDSCAPE;
        // 2970 and 2100 tenths of a millimetre, divided by 254, give 11.69 and 8.27 inches;
        // landscape puts the longer side first.
        EXPECT_EQ(documentSizeText(texts.get(), choice), u"Dokumentgröße 11,69 × 8,27 Zoll");
    }
    EXPECT_EQ(platform::moduleUse(u"tamsel.dll").references, 0);  // freed with its holder
    speak(0x0409, 0x0409);
    // Nothing is loaded into this holder, and it still gives the English texts.
    TextLibrary texts;
    settings.scalePercent = 50;
    EXPECT_EQ(printedOnText(texts.get(), choice, false), u"Printed on: 5.85 × 4.13 inches");
    EXPECT_EQ(documentSizeText(texts.get(), choice), u"Document Size 11.69 × 8.27 inches");
    EXPECT_EQ(formatDecimal(100), u"100");
    // The angle whose tangent is 2100 / 2970 is 35.3 degrees.
    EXPECT_EQ(diagonalAngle(choice), 35);
    // A5 itself would give about 35 or 55 degrees, so 52 shows that its own size isn't used.
    settings.fitToPaper = 1;
    settings.fitPaperSize = DMPAPER_A5;
    EXPECT_EQ(diagonalAngle(choice), 52);  // not among the printer's papers
}

TEST_F(UiTexts, KnowNoWatermarkInEveryLanguage) {
    speak(0x0407, 0x0407);
    TextLibrary texts;
    texts.load(Printer(u"Test printer", PRINTER_ACCESS_USE).get());
    EXPECT_TRUE(isNoneText(texts.get(), u" [ללא]"));
    EXPECT_FALSE(isNoneText(texts.get(), u"Entwurf"));

    // The text is recognised in French, and the German wording is put into the name, another
    // field.
    copyText(settings.watermark.text, u" [aucun]");
    EXPECT_TRUE(localizeNoneWatermark(texts.get(), settings));
    EXPECT_EQ(textIn(settings.watermark.name), u" [kein]");
    copyText(settings.watermark.text, u"My own");
    EXPECT_FALSE(localizeNoneWatermark(texts.get(), settings));
}

// The interface stays English throughout; only the user's locale changes the size.
TEST_F(UiTexts, SizeWatermarksByLanguage) {
    speak(0x0409, 0x0404);
    for (const int watermark : {0, 1, 2}) EXPECT_EQ(watermarkFontSize(watermark), 72);
    speak(0x0409, 0x0407);
    EXPECT_EQ(watermarkFontSize(1), 140);
    speak(0x0409, 0x0402);  // Bulgarian isn't listed
    EXPECT_EQ(watermarkFontSize(1), 80);
}

TEST_F(UiTexts, TestWhatUsersType) {
    // An empty text passes, so whoever needs a digit must test for emptiness as well.
    EXPECT_TRUE(isAllDigits(u""));
    EXPECT_FALSE(isAllDigits(u"12a"));
    EXPECT_TRUE(isAlphaNumeric(u"Müller7"));
    EXPECT_FALSE(isAlphaNumeric(u"a b"));
    EXPECT_TRUE(isDecimalNumber(u"8.5"));
    EXPECT_FALSE(isDecimalNumber(u"8.5.1"));
}
}  // namespace
