/*
 * Works the Job Storage page with simulated clicks and keys, then compares what the page shows
 * with what ends up in the private settings. A PageSheet holds the settings of a printer; use()
 * opens the sheet at a page and runs a lambda on its window, and a later use() starts from what
 * the earlier one left. Answers to message boxes and handlers for dialogs have to be in place
 * before the action that opens them. The signed-in user is shared by the tests, so those that
 * change it put the default back.
 */
#include "resources/job_storage_page.h"

#include "../page_sheet.h"
#include "components/resource_files.h"
#include "owned.h"
#include "registry_value.h"
#include "shell/help_note.h"
#include "testing/users.h"
#include "windows/window_tools.h"

using namespace page_tests;
using platform::testing::answerMessageBoxes;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::takeMessageBoxes;
using platform::testing::textOf;
using platform::testing::type;

namespace {
constexpr WCHAR kPage[] = u"Job Storage";

using JobStoragePageTest = PageTest;

TEST_F(JobStoragePageTest, AJobWaitsBehindItsPin) {
    PageSheet sheet(kOffice);
    sheet.use(kPage, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_TXT_USER_NAME) || isEnabled(page, IDC_CHK_REQ_PIN));
        EXPECT_TRUE(click(page, IDC_RB_STORED_JOB));
        EXPECT_TRUE(click(page, IDC_CHK_REQ_PIN));
        EXPECT_EQ(GetFocus(), GetDlgItem(page, IDC_TXT_PIN));
        // None or not enough: the page stays, with what was typed.
        for (const auto& [typed, reason] :
             {std::pair(u"0000", u"Four zeros"), std::pair(u"07", u"exactly four digits")}) {
            // The page is left in two ways, by its tab and by Apply. Both are refused with a box
            // of their own, so two answers are queued and two boxes expected.
            type(typed);
            answerMessageBoxes({IDOK, IDOK});
            platform::testing::showPage(GetParent(page), u"Color");
            EXPECT_TRUE(click(GetParent(page), platform::testing::kApplyButton));
            EXPECT_EQ(platform::testing::currentPage(GetParent(page)), page);
            const auto told = takeMessageBoxes();
            ASSERT_EQ(told.size(), 2u);
            EXPECT_NE(told[0].text.find(reason), std::u16string::npos);
            EXPECT_EQ(textOf(page, IDC_TXT_PIN), typed);
            EXPECT_TRUE(click(page, IDC_TXT_PIN)) << "nobody corrects one digit among dots";
        }
        type(u"0042");
        EXPECT_TRUE(click(page, IDC_CHK_REQ_PIN) && click(page, IDC_CHK_REQ_PIN));
        EXPECT_TRUE(click(page, IDC_TXT_PIN));
        type(u"4826");
        EXPECT_EQ(textOf(page, IDC_TXT_PIN), u"4826");
        // Without a click first, the field already holds its four digits and takes no more. After
        // the click below, the same keys replace them.
        type(u"0042");
        EXPECT_EQ(textOf(page, IDC_TXT_PIN), u"4826");
        EXPECT_TRUE(click(page, IDC_TXT_PIN));
        type(u"0042");
    });
    EXPECT_EQ(sheet.settings().retentionMode, 4);
    EXPECT_EQ(sheet.settings().pinRequired, 1);
    // The PIN is kept as a number, so "0042" becomes 42. The next use() checks that the leading
    // zeros are back on the page.
    EXPECT_EQ(sheet.settings().pin, 42);

    sheet.use(kPage, [](HWND page) {
        EXPECT_FALSE(canApply(page));
        EXPECT_EQ(textOf(page, IDC_TXT_PIN), u"0042");
        EXPECT_TRUE(click(page, IDC_TXT_PIN));
        type(u"5678");
        EXPECT_EQ(textOf(page, IDC_TXT_PIN), u"5678");
        // Turning storage off has to clear the PIN as well as the demand for it, both on the page
        // and in the settings.
        EXPECT_TRUE(click(page, IDC_RB_OFF));
        EXPECT_EQ(textOf(page, IDC_TXT_PIN), u"");
    });
    EXPECT_EQ(sheet.settings().pin, 0);
    EXPECT_EQ(sheet.settings().pinRequired, 0);
}

TEST_F(JobStoragePageTest, NamesAreTheUsualOnesOrOnesOwn) {
    platform::testing::signIn({.name = u"J\u00F6rg"});
    PageSheet(kOfficePostScript).use(kPage, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_RB_PROOF_AND_HOLD));
        // The usual name is the account's in capitals, and that includes letters outside ASCII:
        // U+00F6 becomes U+00D6.
        EXPECT_EQ(textOf(page, IDC_TXT_USER_NAME), u"J\u00D6RG");
        EXPECT_TRUE(click(page, IDC_TXT_USER_NAME));
        type(u"ann");
        EXPECT_EQ(textOf(page, IDC_TXT_USER_NAME), u"ann");
    });
    platform::testing::signIn({});
    PageSheet sheet(kOffice);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_RB_PROOF_AND_HOLD));
        EXPECT_TRUE(click(page, IDC_RB_USER_CUSTOM));
        EXPECT_EQ(textOf(page, IDC_TXT_USER_NAME), u"OPERATOR");
        type(u"ann");
        EXPECT_TRUE(isChecked(page, IDC_RB_USER_CUSTOM));
        // Clicking into the name is enough to choose one's own. Left empty, it falls back to the
        // automatic name as soon as the focus moves on.
        EXPECT_TRUE(click(page, IDC_TXT_JOB_NAME));
        EXPECT_TRUE(isChecked(page, IDC_RB_JOB_CUSTOM));
        EXPECT_EQ(textOf(page, IDC_TXT_JOB_NAME), u"");
        platform::testing::press(VK_TAB);
        EXPECT_TRUE(isChecked(page, IDC_RB_JOB_AUTO));
        EXPECT_TRUE(click(page, IDC_RB_JOB_CUSTOM));
        type(u"Week");
        EXPECT_TRUE(click(page, IDC_RB_JOB_CUSTOM));  // for another one
        // Names end after 16 characters. Here that is just behind the comma and a space, and the
        // space is kept.
        type(u"Monthly report, all of it");
        platform::testing::press(VK_TAB);
        EXPECT_EQ(textOf(page, IDC_TXT_JOB_NAME), u"Monthly report, ");
        typeInto(page, IDC_TXT_USER_NAME, u"");
        platform::testing::press(VK_DELETE);
        platform::testing::press(VK_TAB);
        EXPECT_TRUE(isChecked(page, IDC_RB_USER_AUTO));

        typeInto(page, IDC_TXT_USER_NAME, u"a\"b");
        // A quotation mark is refused when the focus leaves the field, which happens in the middle
        // of this click. The box must not leave the button looking pressed, and the mark is
        // replaced by a tilde.
        answerMessageBoxes({IDOK});
        click(page, IDC_CHK_DISPLAY_JOB_ID);
        EXPECT_FALSE(SendMessageW(GetDlgItem(page, IDC_CHK_DISPLAY_JOB_ID), BM_GETSTATE, 0, 0) & BST_PUSHED);
        EXPECT_EQ(takeMessageBoxes().size(), 1u);
        EXPECT_EQ(textOf(page, IDC_TXT_USER_NAME), u"a~b");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_SOFT_FWARE, u"Replace Existing File"));
    });
    // The reference is read again after the last use(), where turning storage off must have
    // cleared both flags.
    const PrivateDevmode& settings = sheet.settings();
    EXPECT_EQ(std::u16string(settings.userName), u"a~b");
    EXPECT_EQ(std::u16string(settings.jobName), u"Monthly report, ");
    EXPECT_TRUE(settings.customUserName && settings.customJobName);
    EXPECT_EQ(settings.jobNameExists, 0);
    // So they appear when the job is printed, with their help, whoever prints.
    const auto help = helpFilePath(Printer(kOffice, PRINTER_ACCESS_USE).get(), HelpFile::PopUps);
    // The part before "::" is the help file itself. It is deleted first, so the topic can be read
    // in the dialog only if the file has been put back by then.
    EXPECT_TRUE(help && DeleteFileW(help->substr(0, help->find(u"::")).c_str()));
    platform::testing::whenDialogOpens(u"Job Storage Identification", [&](HWND dialog) {
        EXPECT_NE(platform::topicText(*help, 15220), u"");
        std::vector<std::u16string> texts;
        for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            texts.push_back(windowText(child));
        EXPECT_THAT(texts, testing::IsSupersetOf({u"a~b", u"Monthly report, "}));
        EXPECT_TRUE(click(dialog, IDOK));
    });
    sheet.print(1);
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(click(page, IDC_RB_OFF)); });
    EXPECT_FALSE(settings.customUserName || settings.customJobName);
}

TEST_F(JobStoragePageTest, OfTheUsualNameOnlyWhatIsSelectedGoes) {
    platform::testing::signIn({.name = u"Anna Schmidt"});
    PageSheet(kOffice).use(kPage, [](HWND page) {
        const auto name = [&] { return platform::toUtf8(textOf(page, IDC_TXT_USER_NAME)); };
        EXPECT_TRUE(click(page, IDC_RB_PROOF_AND_HOLD) && click(page, IDC_RB_USER_CUSTOM));
        // End drops the selection, so cutting finds nothing to take and the name stays whole.
        platform::testing::press(VK_END);
        platform::testing::press('X', {.control = true});
        EXPECT_EQ(name(), "ANNA SCHMIDT");
        platform::testing::press(VK_HOME);
        // Five steps select "ANNA " with its space, which leaves exactly "SCHMIDT".
        for (int letter = 0; letter < 5; ++letter) platform::testing::press(VK_RIGHT, {.shift = true});
        platform::testing::press(VK_DELETE);
        EXPECT_EQ(name(), "SCHMIDT");
        // A name of one's own is gone on with.
        EXPECT_TRUE(click(page, IDC_RB_PROOF_AND_HOLD) && click(page, IDC_TXT_USER_NAME));
        type(u"S");
        EXPECT_EQ(name(), "SCHMIDTS");
    });
    platform::testing::signIn({});
}

TEST_F(JobStoragePageTest, WhoDoesntWantToSeeTheJobIsntAskedAgain) {
    PageSheet sheet(kOffice), otherProgram(kOffice);
    // The outer sheet is opened before the box is unticked in the inner one, so it still has the
    // old state. Choosing a job type there and closing it must not bring the tick back.
    otherProgram.use(kPage, [&](HWND open) {
        sheet.use(kPage, [](HWND page) {
            EXPECT_TRUE(click(page, IDC_RB_QUICK_COPY));
            EXPECT_TRUE(click(page, IDC_CHK_DISPLAY_JOB_ID));
        });
        EXPECT_TRUE(click(open, IDC_RB_QUICK_COPY));
    });
    EXPECT_EQ(sheet.settings().showJobId, 0);
    sheet.use(kPage, [](HWND page) { EXPECT_FALSE(isChecked(page, IDC_CHK_DISPLAY_JOB_ID)); });
    EXPECT_EQ(sheet.settings().showJobId, 0);
}
}  // namespace
