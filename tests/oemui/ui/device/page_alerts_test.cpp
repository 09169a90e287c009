// The alerts of a sheet, as its pages show them.
#include "sheets/page.h"

#include "device_printer.h"
#include "played_server.h"
#include "resources/page_controls.h"
#include "testing/dialog_builder.h"
#include "testing/soon.h"
#include "testing/windows.h"

using namespace device_tests;

namespace {
/// A page with nothing but room for alerts.
class PageWithAlerts : public Page {
public:
    // Creates a real dialog and hands this page to pageProcedure in the lParam of a
    // PROPSHEETPAGEW, the way a property sheet does when it creates a page. Pumping afterwards
    // lets messages that were posted during creation arrive before a test looks.
    explicit PageWithAlerts(CZVUiContext& sheet) : Page(sheet, SheetPage::PaperQuality) {
        const auto dialog = platform::testing::DialogBuilder(u"Page", 200, 100, WS_POPUP | WS_VISIBLE)
                                .label(u"", IDC_STATIC_ALERTWND, 5, 5, 160, 60)
                                .button(u"", IDC_BUTTON_REFRESHALERTS, 170, 5, 20)
                                .build();
        PROPSHEETPAGEW record{};
        // An LPARAM carries no type, so the pointer is converted to Page* before it is stored; it
        // can then be read back as exactly that type.
        record.lParam = reinterpret_cast<LPARAM>(static_cast<Page*>(this));
        CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, pageProcedure,
                                   reinterpret_cast<LPARAM>(&record));
        platform::testing::pump();
    }
    // The window goes while the base class still exists, so messages sent during its destruction
    // still find a Page.
    ~PageWithAlerts() override { DestroyWindow(window); }
    // Empty, since the constructor has already built the dialog itself.
    DialogTemplate dialogTemplate() const override { return {}; }

    HWND button() const { return control(IDC_BUTTON_REFRESHALERTS); }
    /// Next to the button in the order of tabbing.
    HWND list() const { return GetWindow(button(), GW_HWNDNEXT); }
    // IsWindowVisible gives FALSE for a null handle, so this is also false where the page made no
    // list.
    bool showsAlerts() const { return IsWindowVisible(list()); }
    // The server is asked on another thread, but this thread has to handle the messages that
    // change the window. So each look pumps first; merely sleeping would leave the list as it was.
    void waitForAnswers(bool withAlerts) const {
        platform::testing::soon([&] {
            platform::testing::pump();
            return showsAlerts() == withAlerts;
        });
    }
    bool hasRoom() const { return IsWindowVisible(control(IDC_STATIC_ALERTWND)); }
};

struct PageAlerts : DevicePrinter {
    void SetUp() override {
        DevicePrinter::SetUp();
        // This attribute switches alerts on; the last tests but one use a printer without it and
        // get no list.
        use("*Attribute: ZVAlerts \"TRUE\"");
        ASSERT_TRUE(
            load(R"(<alerts_pmloids><alerts_pmloid><alerts_oidvalue>1.1</alerts_oidvalue><alerts_msg_list>
            <alerts_msg set_val="1" alert_msg_strid="9410" severity="error_h"><cmdlineinfo>
              <cl_param param_name="care.exe" param_value=""/><cl_param param_value="printername"/></cmdlineinfo>
            </alerts_msg></alerts_msg_list></alerts_pmloid></alerts_pmloids>)"));
        context->description = &description;
        // The server registers its classes before load() can ask anything, and its answer is in
        // place by then too.
        server.emplace();
        // The four bytes are the number 1, lowest byte first, and match set_val="1" in the
        // description, so message 9410 applies.
        server->answers[u"1.1"] = {2, {1, 0, 0, 0}};
        alerts.emplace(*context);
        alerts->load();
        context->alerts = &*alerts;
    }
    // Members are destroyed in reverse order: the alerts first, then the server they ask, and the
    // COM apartment last. Keep them declared in this order.
    ComApartment apartment;
    std::optional<PlayedServer> server;
    std::optional<SheetAlerts> alerts;
};

TEST_F(PageAlerts, AsksThePrinterOnceForAllPages) {
    ASSERT_TRUE(alerts->areDescribed());
    // Both pages use the alerts of one context, so a single batch has to serve them both.
    const PageWithAlerts first(*context);
    const PageWithAlerts second(*context);
    first.waitForAnswers(true);
    EXPECT_TRUE(first.showsAlerts());
    EXPECT_TRUE(second.showsAlerts());
    EXPECT_EQ(server->batches.size(), 1u);
    // A manual-reset event stays set once it is signalled, so a send that comes later passes
    // straight through.
    const KernelHandle wake(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    server->onSend = [&] {
        WaitForSingleObject(wake.get(), INFINITE);
        return S_OK;
    };
    // The server is held until the event is set, so the click has to return without an answer. The
    // first page's list is hidden meanwhile although the button belongs to the second: a refresh
    // concerns the whole sheet.
    EXPECT_TRUE(platform::testing::click(second.button()));
    EXPECT_FALSE(first.showsAlerts());
    SetEvent(wake.get());
    first.waitForAnswers(true);
    EXPECT_TRUE(first.showsAlerts());
    EXPECT_TRUE(second.showsAlerts());
    // One click adds one batch, not one for each page: 1 + 1 = 2.
    EXPECT_EQ(server->batches.size(), 2u);
}

TEST_F(PageAlerts, DontHoldThePageUp) {
    const KernelHandle wake(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    server->onSend = [&] {
        WaitForSingleObject(wake.get(), INFINITE);
        return S_OK;
    };
    {
        // The page opens and closes while the server is still held, so the answer comes when its
        // window is gone.
        const PageWithAlerts closedMeanwhile(*context);
        EXPECT_FALSE(closedMeanwhile.showsAlerts());
    }
    alerts.reset();
    SetEvent(wake.get());
    // The held call uses the event on this stack and the server in the fixture. Waiting here keeps
    // both alive until the thread has left them.
    platform::waitForThreads();
}

TEST_F(PageAlerts, StartsWhatALinkLeadsTo) {
    const PageWithAlerts page(*context);
    page.waitForAnswers(true);
    // Whoever sends the page a message can't choose the program.
    WCHAR other[] = u"other.exe";
    platform::playProcesses([](const auto&) { return 0; });
    // Sends the message of a clicked link with a program of its own choice; the page has to start
    // nothing, as this text isn't from the description.
    SendMessageW(GetParent(page.list()), kAlertClicked, 1, reinterpret_cast<LPARAM>(other));
    EXPECT_TRUE(platform::startedProcesses().empty());
    // Without a player the next start is a real one and fails, which brings up the box with the
    // command line.
    platform::playProcesses(nullptr);

    platform::testing::answerMessageBoxes({IDOK});
    EXPECT_TRUE(platform::testing::clickAt(page.list(), 60, 20));
    const auto boxes = platform::testing::takeMessageBoxes();
    ASSERT_EQ(boxes.size(), 1u);
    EXPECT_EQ(boxes[0].text, u"\"care.exe\" \"Test printer\"");  // there is no such program
    platform::playProcesses([](const auto&) { return 0; });
    EXPECT_TRUE(platform::testing::clickAt(page.list(), 60, 20));
    EXPECT_EQ(platform::startedProcesses().back().commandLine, u"\"care.exe\" \"Test printer\"");
}

TEST_F(PageAlerts, IsEmptyWithoutADescription) {
    // The alerts go because this printer lacks the ZVAlerts attribute. The description is set
    // after use(), in the same order as in SetUp.
    use("*Switch: Other \"Other\"");
    context->description = &description;
    // Declared before the page, so the page is destroyed first and never outlives the alerts it
    // shows.
    SheetAlerts none(*context);
    none.load();
    context->alerts = &none;
    const PageWithAlerts page(*context);
    EXPECT_FALSE(page.list());
    EXPECT_FALSE(IsWindowVisible(page.button()));
    EXPECT_FALSE(page.hasRoom());
}

TEST_F(PageAlerts, JoinsTextsInOneLine) {
    const auto line = [&](std::vector<int> texts) {
        return lineOf({AlertSeverity::Error, {}, std::move(texts)}, *context);
    };
    EXPECT_EQ(line({9410}), u"A cover of the printer is open.");
    // Several texts become one sentence in the order given, with a single full stop at the end; no
    // texts give an empty line, not a lone stop.
    EXPECT_EQ(line({9400, 9402, 9412}), u"There is no paper: Tray 1-Tray 3.");
    EXPECT_EQ(line({6122}),
              u"ZV Velbrook isn't running. Without it, the printer's paper types can't be kept up to date.");
    EXPECT_EQ(line({}), u"");
}
}  // namespace
