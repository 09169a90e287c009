/*
 * Looks texts up by number in a copy of the text library, with the system set to one language
 * after another. The fixture copies and loads the library, and speak() picks the language that
 * later lookups go by. The tests pin the order of fallback: the nearest language there is, then
 * English, then the caller's own text. The last test needs no library and decodes raw bytes.
 */
#include "string_table.h"

#include <gmock/gmock.h>

#include "english_texts.h"
#include "kernel/machine.h"
#include "owned.h"
#include "testing/system.h"

namespace {
constexpr int kNone = 874;
constexpr int kInches = 3333;
constexpr int kNoText = 870;  // an empty place between two texts

class Texts : public testing::Test {
protected:
    // The system gets its language before the reset, so that lookups after the reset go by the new
    // one.
    void speak(LANGID language) {
        platform::useSystem({.userInterfaceLanguage = language});
        resetUiLanguage();
    }
    void load(const char* name) {
        const auto file = platform::driverDisk() / name;
        ASSERT_TRUE(std::filesystem::exists(file)) << file;
        std::filesystem::copy_file(file, platform::hostPath(u"C:\\texts.dll"),
                                   std::filesystem::copy_options::overwrite_existing);
        // Loaded this way the library serves for its resources alone: Windows neither runs its
        // entry point nor loads what it depends on.
        library = Library(LoadLibraryExW(u"C:\\texts.dll", nullptr, DONT_RESOLVE_DLL_REFERENCES));
        ASSERT_TRUE(library);
    }
    void SetUp() override { load("tamsel.dll"); }
    void TearDown() override {
        library.reset();
        platform::useMachineFolder({});
    }
    Library library;
};

TEST_F(Texts, ComeInTheNearestLanguageThereIs) {
    speak(languageOf(7, 1));
    EXPECT_EQ(findText(library.get(), kNone), u" [kein]");
    speak(languageOf(7, 3));  // Austria: there is only Germany's
    EXPECT_EQ(findText(library.get(), kInches), u"Zoll");
    EXPECT_EQ(uiLanguage(), languageOf(7, 1));
    speak(languageOf(13, 1));
    EXPECT_EQ(findText(library.get(), kInches), u"אינץ'");
    speak(languageOf(31, 1));  // Turkish isn't there at all
    EXPECT_EQ(findText(library.get(), kInches), u"inches");
}

TEST_F(Texts, OneThatIsNotTranslatedLeavesTheOthersAlone) {
    // SetUp has already loaded tamsel.dll from the same path. It has to go before its file is
    // replaced, or the next load could hand back the old module.
    library.reset();
    load("half_translated.dll");
    speak(languageOf(7, 3));
    EXPECT_EQ(findText(library.get(), 1), u"one");  // its whole block is English only
    // String tables come in blocks of 16, so 17 and 18 share the second block. The German block is
    // there but has no text at 17, and findText goes on to English, while translationOr takes the
    // caller's text.
    EXPECT_EQ(findText(library.get(), 17), u"seventeen");
    EXPECT_EQ(findText(library.get(), 18), u"achtzehn");
    EXPECT_EQ(translationOr(library.get(), 17, u"Number 17"), u"Number 17");
    EXPECT_EQ(translationOr(library.get(), 18, u"Number 18"), u"achtzehn");
}

TEST_F(Texts, FallBackToEnglish) {
    speak(languageOf(7, 1));
    EXPECT_EQ(findText(library.get(), -1), std::nullopt);
    EXPECT_EQ(findText(library.get(), kNoText), std::nullopt);
    EXPECT_EQ(textOr(library.get(), kNoText, u"built in"), u"built in");
    EXPECT_EQ(uiText(nullptr, kInches), u"inches");  // no library at all
}

/// What a program fills in: "%d", "%s".
std::u16string placeholders(std::u16string_view text) {
    std::u16string found;
    // Comparing at + 1 keeps the look ahead inside the text and copes with an empty one. "%d of
    // %s" gives "ds", so order counts as well as number.
    for (std::size_t at = 0; at + 1 < text.size(); ++at)
        if (text[at] == u'%' && (text[at + 1] == u'd' || text[at + 1] == u's')) found += text[at + 1];
    return found;
}

TEST_F(Texts, AreAllTranslated) {
    for (const LANGID language : {languageOf(7, 1), languageOf(13, 1)}) {
        std::vector<int> lacking;
        std::vector<int> wrongPlaceholders;
        for (const EnglishText& english : englishTexts()) {
            const auto text = findTextIn(library.get(), english.number, language);
            if (!text)
                lacking.push_back(english.number);
            else if (placeholders(*text) != placeholders(english.text))
                wrongPlaceholders.push_back(english.number);
        }
        EXPECT_THAT(lacking, testing::IsEmpty()) << "in oemui/texts, language " << primaryLanguage(language);
        EXPECT_THAT(wrongPlaceholders, testing::IsEmpty()) << "language " << primaryLanguage(language);
    }
}

TEST(StringTable, StopsAtTheEndOfADamagedBlock) {
    // An entry is a 16-bit count of characters and then the characters, low byte first: "a", an
    // empty one, and one cut short.
    const BYTE block[] = {1, 0, 'a', 0, 0, 0, 2, 0, 'b', 0};
    EXPECT_EQ(entryOfBlock(block, 0), u"a");
    EXPECT_EQ(entryOfBlock(block, 1), u"");
    EXPECT_EQ(entryOfBlock(block, 2), u"");  // says 2 characters, holds 1
    EXPECT_EQ(entryOfBlock(block, 15), u"");
}
}  // namespace
