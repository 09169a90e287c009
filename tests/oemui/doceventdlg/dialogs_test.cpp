// The dialogs as callers get them: the library is found by name, its exports called or its entry points run
// by the host of the user's desktop, and a person presses the buttons. Set PICTURES to a folder to look at
// them.
#include <gmock/gmock.h>

#include "dialog_blocks.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "owned.h"
#include "registry_value.h"
#include "resources/controls.h"
#include "testing/notifications.h"
#include "testing/printers.h"
#include "testing/shell.h"
#include "testing/soon.h"
#include "testing/system.h"
#include "testing/windows.h"
#include "text.h"

using namespace platform::testing;
using testing::StartsWith;

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";
constexpr WCHAR kTexts[] = u"C:\\tamsel.dll";
constexpr LANGID kHebrew = 0x040D;
constexpr LANGID kGerman = 0x0407;

// Gives a test a machine with a printer, the driver's library under two names and its texts. The
// fixture holds one reference of its own, which the counts in isHeldBy include.
class EventDialogs : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        // As installed: the host of the desktop knows the library by another name.
        const auto folder = platform::hostPath(platform::kDriverFolder);
        std::filesystem::create_directories(folder);
        // Both names lead to the same file, but uses are counted by name. That lets a test tell
        // the caller's library from the one that is handed to the notification channel.
        for (const char* const name : {"doravik.dll", "pelmora.dll"})
            std::filesystem::create_symlink(platform::driverDisk() / "doravik.dll", folder / name);
        std::filesystem::copy_file(platform::driverDisk() / "tamsel.dll", platform::hostPath(kTexts),
                                   std::filesystem::copy_options::overwrite_existing);
        library = Library(LoadLibraryW(u"doravik.dll"));
        ASSERT_TRUE(library);
    }
    void TearDown() override {
        // They may still run code of the library.
        platform::waitForThreads();
        library.reset();
        platform::useMachineFolder({});
    }
    /// A dialog in the background holds the library until its thread ends.
    static bool isHeldBy(int references) {
        // A dialog's thread lets go of the library some time after the button was pressed, so the
        // count is waited for. 1 means that the fixture alone still holds it.
        return soon([&] { return platform::moduleUse(u"doravik.dll").references == references; });
    }
    template <class Function>
    Function exported(const char* name) const {
        // The cast is unchecked: the type given must fit the export of that name.
        return reinterpret_cast<Function>(GetProcAddress(library.get(), name));
    }
    // The version decides the way a dialog takes: with 5 the tests see it opened by the library
    // itself, with 6 it goes through the notification host.
    static void system(DWORD version, LANGID language = 0x0409) {
        platform::useSystem({.majorVersion = version, .userInterfaceLanguage = language});
    }

    Library library;
};

// --- the stored job

JobStorageBlock storedJob() {
    // Starting from zeros leaves whatever isn't set below empty or off.
    JobStorageBlock block{};
    copyText(block.userName, u"E. MARLOWE");
    copyText(block.jobName, u"Yearly report 26");  // 16 characters
    copyText(block.texts[0], u"Office printer, second floor");
    copyText(block.texts[1], u"10.1.7.23");
    copyText(block.texts[2], u"Beside the stairs");
    std::fill(std::begin(block.settingsKey), std::end(block.settingsKey), u'k');  // no room for a terminator
    block.numbersJobs[0] = block.numbersJobs[1] = 1;
    copyText(block.textLibrary, kTexts);
    copyText(block.helpFile, u"C:\\help.chm");
    return block;
}

std::optional<DWORD> showsAgain() {
    // The 38 has to match the length of settingsKey, which storedJob fills to its last place. With
    // another length this would read a different registry key.
    const std::u16string key = kMakerKey + std::u16string(38, u'k');
    const auto value = readRegistryValue(HKEY_CURRENT_USER, key.c_str(), u"ShowJobStorageDlg");
    // The result is empty when the value is missing or isn't a number, which keeps "never written"
    // apart from a stored 0.
    return value ? value->number() : std::nullopt;
}

TEST_F(EventDialogs, TellWhereAJobIsStored) {
    system(5);
    // The answer is arranged before the dialog is asked for, as it may open at any moment after
    // the call.
    whenDialogOpens(u"Job Storage Identification", [](HWND dialog) {
        keepPicture(dialog, "job_storage");
        EXPECT_EQ(textOf(dialog, IDC_STORED_AT), u"This print Job will be stored at:");
        EXPECT_EQ(textOf(dialog, IDC_PRINTER), u"Office printer, second floor");
        EXPECT_EQ(textOf(dialog, IDC_USER_NAME), u"E. MARLOWE");
        EXPECT_EQ(textOf(dialog, IDC_JOB_NAME), u"Yearly report 26(1-99)");
        EXPECT_TRUE(click(dialog, IDC_JOB_HELP));
        EXPECT_TRUE(click(dialog, IDC_NOT_AGAIN));
        // OK comes last because it closes the dialog, and the other two controls would be gone.
        EXPECT_TRUE(click(dialog, IDOK));
    });
    exported<JobStorageDialogProc>(kJobStorageDialog)(storedJob());
    library.reset();  // the caller is done with it; the dialog isn't
    // The fixture has given up its reference, so 0 is reached when the dialog's thread has ended.
    // The registry and the help requests are read after that, when nothing can change them any
    // more.
    EXPECT_TRUE(isHeldBy(0));
    EXPECT_EQ(showsAgain(), 0u);
    const auto help = helpRequests();
    ASSERT_EQ(help.size(), 1u);
    EXPECT_EQ(help[0].file, u"C:\\help.chm");
    EXPECT_THAT(help[0].topics, testing::ElementsAre(std::pair(DWORD{IDC_JOB_HELP}, DWORD{15220})));
}

TEST_F(EventDialogs, AskAgainWhenTheStoredJobIsJustClosed) {
    system(5, kHebrew);
    // The title depends on the language, so the dialog is known by one of its controls.
    whenDialogOpens([](HWND dialog) { return GetDlgItem(dialog, IDC_JOB_NAME) != nullptr; },
                    [](HWND dialog) {
                        keepPicture(dialog, "job_storage_rtl");
                        RECT button, box;
                        GetWindowRect(GetDlgItem(dialog, IDOK), &button);
                        GetWindowRect(GetDlgItem(dialog, IDC_USER_NAME), &box);
                        // Laid out from right to left, the OK button has to begin well to the left
                        // of the box's right edge.
                        EXPECT_LT(button.left, box.right - 100);
                        EXPECT_TRUE(GetWindowLongPtrW(dialog, GWL_EXSTYLE) & WS_EX_RTLREADING);
                        // Posted rather than sent, so that this function is through before the
                        // dialog handles the closing.
                        PostMessageW(dialog, WM_CLOSE, 0, 0);
                    });
    JobStorageBlock block = storedJob();
    // A zero in the first place makes the third text empty.
    block.texts[2][0] = 0;
    exported<JobStorageDialogProc>(kJobStorageDialog)(block);
    EXPECT_TRUE(isHeldBy(1));
    // Closing without ticking the box stores 1, where the test before got 0.
    EXPECT_EQ(showsAgain(), 1u);
}

// --- both sides by hand

ManualDuplexBlock turnedPaper() {
    ManualDuplexBlock block{};
    // The first library can't be loaded, so the texts expected below must come from the second.
    copyText(block.textLibrary, u"C:\\missing.dll");
    copyText(block.secondTextLibrary, kTexts);
    return block;
}

TEST_F(EventDialogs, TellHowToPutThePaperBack) {
    // The four numbers go into the block; the last four members are what the dialog must show for
    // them. The texts are beginnings, compared as UTF-8.
    const struct {
        const char* name;
        LANGID language;
        int modal;
        int devicePrompts;
        int previewFirst;
        int step3;
        const char* overview;
        const char* lastStep;
        const char* button;
        bool hasPicture;
    } cases[] = {
        {"waits", 0x0409, 1, 0, 0, 3140, "The odd-numbered pages", "Insert the stack", "C&ontinue", false},
        {"device_prompts", 0x0409, 0, 1, 0, 0, "After the even-numbered", "If printing does not", "&OK",
         false},
        {"in_tray", 0x0409, 0, 0, 0, 3140, "The odd-numbered pages", "Insert the stack", "&OK", true},
        {"preview_first", 0x0409, 0, 0, 1, 3140, "After the preview, the odd-numbered", "Insert the stack",
         "&OK", true},
        {"in_tray_german", kGerman, 0, 0, 0, 3140, "Die ungeraden Seiten", "Legen Sie den Stapel", "&OK",
         true},
        {"in_tray_rtl", kHebrew, 0, 0, 0, 3140, "העמודים", "הכנס את הערימה", "&אישור", true},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        system(5, one.language);
        // A dialog that isn't modal is answered on another thread, hence the atomic. The waits at
        // the end of the loop also keep this variable alive until the answer has been given.
        std::atomic<bool> answered = false;
        whenDialogOpens([](HWND dialog) { return GetDlgItem(dialog, IDC_STEP_3) != nullptr; },
                        [&](HWND dialog) {
                            keepPicture(dialog, std::string("manual_duplex_") + one.name);
                            const auto shown = [&](int id) { return platform::toUtf8(textOf(dialog, id)); };
                            EXPECT_THAT(shown(IDC_OVERVIEW), StartsWith(one.overview));
                            EXPECT_THAT(shown(IDC_STEP_3), StartsWith(one.lastStep));
                            EXPECT_EQ(shown(IDOK), one.button);
                            EXPECT_EQ(IsWindowVisible(GetDlgItem(dialog, IDC_STACK)) != 0, one.hasPicture);
                            // Set before the click: a modal call may return as soon as the button
                            // is pressed, and the flag is checked right after it.
                            answered = true;
                            EXPECT_TRUE(click(dialog, IDOK));
                        });
        ManualDuplexBlock block = turnedPaper();
        block.modal = one.modal;
        block.devicePrompts = one.devicePrompts;
        block.previewFirst = one.previewFirst;
        block.step3 = one.step3;
        exported<ManualDuplexDialogProc>(kManualDuplexDialog)(block, TRUE, nullptr);
        // A modal call returns after the answer, so here nothing needs to be waited for.
        if (one.modal) EXPECT_TRUE(answered);
        EXPECT_TRUE(soon([&] { return answered.load(); }));
        EXPECT_TRUE(isHeldBy(1));
    }
}

// --- warnings

WarningBlock warning(std::u16string_view message = u"The paper in tray 2 isn't the one that was chosen.") {
    WarningBlock block{};
    block.title = 3144;
    block.kind = 1;
    block.icon = 48;
    copyText(block.message, message);
    block.okButton = 849;
    block.cancelButton = 850;
    block.thirdButton = 30005;
    block.hasCheckBox = 1;
    copyText(block.textLibrary, kTexts);
    return block;
}

TEST_F(EventDialogs, WarnAndHearTheButton) {
    system(5);
    const auto show = exported<WarningDialogProc>(kWarningDialog);
    const auto press = [](int button) {
        return [button](HWND dialog) {
            keepPicture(dialog, "warning_" + std::to_string(button));
            EXPECT_TRUE(click(dialog, button));
        };
    };
    // The elements of the list must have one type, so the third is turned into an int.
    for (const int button : {IDOK, IDCANCEL, int{IDC_THIRD_BUTTON}}) {
        whenDialogOpens(u"Print on Both Sides Instructions", press(button));
        // On this system the caller gets the number of the button itself.
        EXPECT_EQ(show(nullptr, warning(), nullptr), button);
    }

    // One button alone takes the place at the edge. Without a Cancel button the window can still be closed.
    WarningBlock plain = warning();
    plain.cancelButton = plain.thirdButton = plain.hasCheckBox = 0;
    plain.icon = 64;
    whenDialogOpens(u"Print on Both Sides Instructions", [](HWND dialog) {
        keepPicture(dialog, "warning_plain");
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, IDCANCEL)));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, IDC_THIRD_BUTTON)));
        RECT message, button;
        GetWindowRect(GetDlgItem(dialog, IDC_MESSAGE), &message);
        GetWindowRect(GetDlgItem(dialog, IDOK), &button);
        EXPECT_EQ(button.right, message.right);
        PostMessageW(dialog, WM_CLOSE, 0, 0);
    });
    // Closing the window counts as Cancel, even though that button is hidden.
    EXPECT_EQ(show(nullptr, plain, nullptr), IDCANCEL);

    // This kind opens nothing and gives 0. No answer is arranged, so a dialog that did open would
    // fail the test.
    plain.kind = 2;
    EXPECT_EQ(show(nullptr, plain, nullptr), 0);
}

TEST_F(EventDialogs, HaveRoomForALongWarning) {
    system(5, kGerman);
    // The sentence has 51 characters with its space. Nineteen make 969, just short of the limit,
    // so a twentieth is added and the message has 1020.
    std::u16string message;
    while (message.size() < 970) message += u"The paper in tray 2 isn't the one that was chosen. ";
    whenDialogOpens(u"Anleitung zum beidseitigen Drucken", [&](HWND dialog) {
        keepPicture(dialog, "warning_long");
        // Equal texts show that nothing was cut on the way to the dialog.
        EXPECT_EQ(textOf(dialog, IDC_MESSAGE), message);
        RECT text, box;
        GetWindowRect(GetDlgItem(dialog, IDC_MESSAGE), &text);
        GetWindowRect(GetDlgItem(dialog, IDC_DO_NOT_SHOW), &box);
        // The check box has to begin below the message, however many rows that takes.
        EXPECT_GE(box.top, text.bottom);
        EXPECT_TRUE(click(dialog, IDOK));
    });
    EXPECT_EQ(exported<WarningDialogProc>(kWarningDialog)(nullptr, warning(message), nullptr), IDOK);
}

// --- on a system that keeps programs apart from the desktop

TEST_F(EventDialogs, AreShownByTheHostOfTheDesktop) {
    system(6);
    platform::useClock(platform::ClockMode::Instant);
    const Printer printer(kPrinter, 0);
    const auto show = exported<WarningDialogProc>(kWarningDialog);
    for (const int button : {IDOK, IDCANCEL, int{IDC_THIRD_BUTTON}}) {
        whenDialogOpens(u"Print on Both Sides Instructions",
                        [=](HWND dialog) { EXPECT_TRUE(click(dialog, button)); });
        // The library is the channel's to free once the answer is there. The host keeps it, too.
        const HMODULE held = LoadLibraryW(u"pelmora.dll");
        // Through the host the answer is 1 for OK and 0 for the other two, not the number of the
        // button as on the older system.
        EXPECT_EQ(show(printer.get(), warning(), held), button == IDOK ? 1 : 0);
        EXPECT_TRUE(soon([] { return platform::moduleUse(u"pelmora.dll").references == 2; }));
    }
    EXPECT_EQ(show(nullptr, warning(), nullptr), 0);  // nobody to ask

    // Printing waits for the modal dialog only.
    std::atomic<int> answered = 0;
    ManualDuplexBlock paper = turnedPaper();
    // The block has 32 bits for the printer. Windows handles have no more significant bits than
    // that, even in 64-bit programs, so the cast loses nothing.
    paper.printer = static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(printer.get()));
    // The modal one goes first: its answer can be counted as soon as the call returns, while the
    // second may still be open then.
    for (const int modal : {1, 0}) {
        whenDialogOpens(u"Print on Both Sides Instructions", [&](HWND dialog) {
            ++answered;
            EXPECT_TRUE(click(dialog, IDOK));
        });
        paper.modal = modal;
        exported<ManualDuplexDialogProc>(kManualDuplexDialog)(paper, TRUE, nullptr);
        if (modal) EXPECT_EQ(answered, 1);
    }
    // Both answers have to be in before the test ends, since the functions that give them refer to
    // its variables.
    EXPECT_TRUE(soon([&] { return answered == 2; }));
    // One reference is the fixture's, the other the host's, which keeps the library it has loaded.
    EXPECT_TRUE(isHeldBy(2));
    platform::useNotificationHost({platform::NotificationHost::CloseWithoutData});
    // A channel that closes without an answer gives 0, the same as Cancel.
    EXPECT_EQ(show(printer.get(), warning(), nullptr), 0);

    const auto sent = platform::sentNotifications();
    // Three warnings, two dialogs about paper and the one closed without data. The warning without
    // a printer sent nothing.
    ASSERT_EQ(sent.size(), 6u);
    // What is sent, in bytes: the XML with its terminator at two bytes a character, and then the
    // block. The sizes below change with the layout of a block or the wording of the XML.
    const auto size = [&](int i) { return (sent[i].xml.size() + 1) * 2 + sent[i].block.size(); };
    EXPECT_EQ(sent[0].printer, kPrinter);
    EXPECT_EQ(sent[0].library, u"pelmora.dll");
    EXPECT_EQ(size(0), 3166u);
    EXPECT_EQ(sent[3].library, u"doravik.DLL");
    EXPECT_EQ(sent[3].entryPoint, "EvtDlgAsyncUIEntryPointManualDuplexModal");
    EXPECT_EQ(size(3), 2154u);
    EXPECT_EQ(sent[4].entryPoint, "EvtDlgAsyncUIEntryPointManualDuplexModeless");
    // 6 bytes more than the modal one, which fits the three characters that "Modeless" has over
    // "Modal".
    EXPECT_EQ(size(4), 2160u);
}
}  // namespace
