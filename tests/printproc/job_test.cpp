// Jobs that are still being written, are held up, or go wrong; and what the library offers to the spooler.
#include <fstream>
#include <thread>

#include "devmode_view.h"
#include "page_exceptions_call.h"
#include "preview_component.h"
#include "support.h"
#include "testing/installed_machine.h"
#include "testing/soon.h"

using namespace printproc_tests;
using platform::spooler::controlJob;
using platform::spooler::JobStage;
using platform::spooler::waitForJob;

namespace {

class Jobs : public PrintProcessor {
protected:
    // A job the spooler doesn't know counts as 0 pages, so a waiting caller simply asks again.
    static DWORD printed(DWORD job) {
        const auto found = platform::spooler::findJob(job);
        return found ? found->state().pagesPrinted : 0;
    }
    // Waits for at least this many pages and then demands exactly as many. A job that runs ahead
    // thus fails at once, where waiting for equality would last until the time is up.
    static void waitUntilPrinted(DWORD job, DWORD pages) {
        EXPECT_TRUE(platform::testing::soon([&] { return printed(job) >= pages; }));
        EXPECT_EQ(printed(job), pages);
    }
    // The folder may not exist yet, and is_empty would throw for a missing one, so exists has to
    // be asked first.
    static bool leftSomething() {
        const auto folder = platform::hostPath(u"C:\\out");
        return std::filesystem::exists(folder) && !std::filesystem::is_empty(folder);
    }
    /// Sends a document's bytes and answers what came out.
    static std::string send(std::u16string datatype, std::string_view bytes,
                            JobStage expected = JobStage::Printed) {
        // The spooler's structures take pointers to writable characters, so these are strings of
        // their own and not literals. They must live until StartDocPrinterW has returned.
        std::u16string printer = kPrinter, document = u"Bytes", file = u"C:\\out\\bytes.prn";
        HANDLE handle = nullptr;
        EXPECT_TRUE(OpenPrinterW(printer.data(), &handle, nullptr));
        DOC_INFO_1W information = {document.data(), file.data(), datatype.data()};
        const DWORD job = StartDocPrinterW(handle, 1, reinterpret_cast<LPBYTE>(&information));
        DWORD written = 0;
        WritePrinter(handle, const_cast<char*>(bytes.data()), static_cast<DWORD>(bytes.size()), &written);
        // The document has to be ended before the wait below, because a job starts while its data
        // is still being written and needs to learn that no more will come.
        EndDocPrinter(handle);
        ClosePrinter(handle);
        const auto result = waitForJob(job, std::chrono::seconds(120));
        EXPECT_EQ(result.stage, expected) << platform::toUtf8(result.problem);
        // If the job left no file, the stream doesn't open and the answer is an empty string.
        // Callers that expect a failure therefore look at the stage alone.
        std::ifstream output(result.output, std::ios::binary);
        return {std::istreambuf_iterator<char>(output), {}};
    }
    static void useParameters(const char16_t* parameters) {
        // Changes a copy and stores it back, so the parameters hold for the jobs sent afterwards
        // until others are stored.
        auto printer = *platform::spooler::findPrinter(kPrinter);
        printer.parameters = parameters;
        platform::spooler::storePrinter(printer);
    }
};

TEST_F(Jobs, StartWhileTheDocumentIsStillWritten) {
    driverWishes({});
    Program program;
    program.page();
    // The second page isn't written until the first is printed. A job that waited for the end of
    // the document would get stuck here.
    waitUntilPrinted(program.job, 1);
    program.page();
    waitUntilPrinted(program.job, 2);
    EXPECT_EQ(program.finish().stage, JobStage::Printed);
    EXPECT_FALSE(platform::printLog(program.job).countedPages);
}

TEST_F(Jobs, PauseResumeAndStopBetweenAnyTwoSides) {
    driverWishes({});
    Program program;
    program.page();
    waitUntilPrinted(program.job, 1);
    controlJob(program.job, JOB_CONTROL_PAUSE);
    program.page();
    // Nothing signals that a page was not printed, so the test allows some time for a job that
    // ignored the pause to give itself away. A slow machine can hide such a mistake but can't
    // cause a false alarm.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(printed(program.job), 1u);
    controlJob(program.job, JOB_CONTROL_RESUME);
    waitUntilPrinted(program.job, 2);
    controlJob(program.job, JOB_CONTROL_PAUSE);
    program.page();
    // The job is still paused with a page waiting, and it must end without being resumed first.
    controlJob(program.job, JOB_CONTROL_CANCEL);
    EXPECT_EQ(waitForJob(program.job, std::chrono::seconds(120)).stage, JobStage::Cancelled);
    EXPECT_FALSE(leftSomething());
}

TEST_F(Jobs, PrintPlainlyWhenTheRenderingSideIsSilent) {
    platform::silenceEscapes();
    Program program(withDuplex(DMDUP_HORIZONTAL));
    for (int i = 0; i < 3; ++i) program.page();
    EXPECT_EQ(program.finish().stage, JobStage::Printed);
    const auto log = platform::printLog(program.job);
    // A slash parts the two sides of a sheet and a bar parts the sheets. Three pages on both sides
    // make two sheets, the second with an empty back.
    EXPECT_EQ(shown(log), "1>50,50 / 2>50,50 | 3>50,50 / -");
    EXPECT_EQ(log.sides.at(0).settings().dmDuplex, DMDUP_HORIZONTAL);
}

TEST_F(Jobs, SayThatTheyFailed) {
    // An order of pages that nobody knows, and a number of them that fills no side.
    for (const DWORD pages : {4, 3}) {
        // Each round breaks one thing: 4 pages per side are given the unknown order 7, while 3
        // pages fail by their number, with the order left at 0.
        driverWishes({.pagesPerSide = pages,
                      .settings = [=](DriverJobSettings& job) { job.nupOrder = pages == 4 ? 7 : 0; }});
        Program program;
        program.page();
        EXPECT_EQ(program.finish().stage, JobStage::Failed);
        EXPECT_FALSE(leftSomething());
        const auto log = platform::printLog(program.job);
        // Even a job that fails halfway has to end each document it started on the device.
        EXPECT_EQ(log.documentsStarted, log.documentsEnded);
    }
}

// The preview is entered through a bare function address, which can't carry state. These globals
// bring the user's answer in and the number of sides out, so userPrints has to be set before the
// job runs.
int previewedSides = 0;
BOOL userPrints = TRUE;
// Stands in for the preview window: TRUE lets the job print and FALSE cancels it.
BOOL showPictures(PreviewBlock block) {
    previewedSides = block.sheetCount;
    EXPECT_GT(block.entries[0].bitmapWidth, 0);  // the pictures are there
    return userPrints;
}

TEST_F(Jobs, PrintOnlyWhatTheUserAcceptsInThePreview) {
    platform::testing::useInstalledMachine();
    // Registered under the name the preview is looked up by, so the job calls the function above
    // and no window opens.
    platform::addModule(u"calvane.dll", {{"BDisplayZVPrintPreview", reinterpret_cast<void*>(showPictures)}});
    platform::keepPrintLogs();
    driverWishes({.pagesPerSide = 2, .settings = [](DriverJobSettings& job) { job.previewMode = 1; }});
    const std::u16string printer = platform::spooler::printerNames().at(0);
    for (const bool accepted : {true, false}) {
        userPrints = accepted;
        Program program(printer, nullptr);
        for (int i = 0; i < 3; ++i) program.page();
        EXPECT_EQ(program.finish().stage, accepted ? JobStage::Printed : JobStage::Cancelled);
        EXPECT_EQ(previewedSides, 2);
        auto log = platform::printLog(program.job);
        // Three pages at two per side make two sides. An accepted job draws them twice, for the
        // preview and for the paper, which gives 4; a refused one stops after the first 2. The
        // indexes below rely on this count.
        ASSERT_EQ(log.sides.size(), accepted ? 4u : 2u);
        EXPECT_TRUE(log.sides[1].preview);
        if (!accepted) continue;
        // The second time everything lies where it lay the first time.
        EXPECT_FALSE(log.sides[2].preview);
        EXPECT_EQ(shown(log.sides[2], log.sides[2].pages.at(1)),
                  shown(log.sides[0], log.sides[0].pages.at(1)));
    }
    // Looked at after both rounds, so the refused second job must not have taken away what the
    // accepted first one printed.
    EXPECT_TRUE(std::filesystem::exists(platform::hostPath(u"C:\\out\\report.pdf")));
}

TEST_F(Jobs, ShowEachSideOnceInReadingOrder) {
    platform::testing::useInstalledMachine();
    platform::addModule(u"calvane.dll", {{"BDisplayZVPrintPreview", reinterpret_cast<void*>(showPictures)}});
    platform::keepPrintLogs();
    // With the preview refused, the log holds just the sides that were drawn for it.
    userPrints = FALSE;
    const std::u16string printer = u"Quorvane Officeline C640 PS";
    std::vector<BYTE> devmode = platform::spooler::findPrinter(printer)->devmode;
    // Points into the vector's bytes, so the vector must not be resized or go away while a Program
    // is still given these settings.
    auto* const settings = reinterpret_cast<DEVMODEW*>(devmode.data());
    settings->dmCopies = 2;
    // dmCopies counts only when this flag is set.
    settings->dmFields |= DM_COPIES;
    // The device's own sheets would take the place of the last pages.
    settingsBlockOf(settings)->pageExceptions = {.inUse = kCoverInsertion, .covers = 1};
    // Neither the two copies nor the reversed order may show in the preview. In the booklet, five
    // pages take eight places on two sheets: 8 and 1, 2 and 7, 6 and 3, 4 and 5. Places 6 to 8
    // stay empty, which leaves "1 / 2 | 3 / 4 5".
    const struct {
        const char* name;
        bool reverse;
        int byHand, booklet;
        const char* sides;
    } cases[] = {{"copies", false, 0, 0, "1 | 2 | 3 | 4 | 5"},
                 {"last sheet first", true, 0, 0, "1 | 2 | 3 | 4 | 5"},
                 {"by hand", false, 1, 0, "1 / 2 | 3 / 4 | 5"},
                 {"a booklet by hand", false, 1, 1, "1 / 2 | 3 / 4 5"}};
    for (const auto& one : cases) {
        driverWishes({.reverse = one.reverse, .settings = [&](DriverJobSettings& job) {
                          job.previewMode = 1;
                          job.manualDuplex = one.byHand;
                          job.bookletRequested = one.booklet;
                      }});
        Program program(printer, settings);
        for (int i = 0; i < 5; ++i) program.page();
        EXPECT_EQ(program.finish().stage, JobStage::Cancelled);
        EXPECT_EQ(shown(platform::printLog(program.job), false), one.sides) << one.name;
    }
}

TEST_F(Jobs, SendRawBytesAsOftenAsTheQueueAsks) {
    const std::string long_(200000, 'x');
    EXPECT_EQ(send(u"RAW", long_), long_);
    // The datatype is matched without regard to case. "auto" adds a form feed only where the data
    // doesn't end with one, and the next line shows that a carriage return after it makes no
    // difference.
    EXPECT_EQ(send(u"raw [ff auto]", "text"), "text\f");
    EXPECT_EQ(send(u"RAW [FF auto]", "text\f\r"), "text\f\r");
    useParameters(u"COPIES=2;");
    // "appended" adds a form feed even after an existing one, so "a\f" becomes "a\f\f". The
    // queue's two copies then repeat the whole, added form feed included.
    EXPECT_EQ(send(u"RAW [FF appended]", "a\f"), "a\f\fa\f\f");
    // Zero copies is an error and not an empty job. The setting stays stored, so the text job
    // below fails for the same reason.
    useParameters(u"COPIES=0;");
    send(u"RAW", "a", JobStage::Failed);
    send(u"TEXT", "a", JobStage::Failed);
}

TEST_F(Jobs, DrawText) {
    // The form feed at the end closes the page without opening another, so this is one page.
    const std::string pdf = send(u"TEXT", "Dear reader,\r\n\r\n\tall is well.\f");
    EXPECT_EQ(pdf.substr(0, 5), "%PDF-");
    const auto pagesOf = [](std::string_view document) {
        int pages = 0;
        // The line break in the pattern keeps "/Type /Pages", the node above the pages, out of the
        // count.
        for (std::size_t at = 0; (at = document.find("/Type /Page\n", at)) != document.npos; ++at) ++pages;
        return pages;
    };
    EXPECT_EQ(pagesOf(pdf), 1);
    // Three form feeds in a row would give four pages if the two empty ones between the words were
    // kept.
    EXPECT_EQ(pagesOf(send(u"TEXT", "one\f\f\ftwo")), 2) << "no blank pages";
}

TEST_F(Jobs, PrintTheProgramsCopiesAsOftenAsTheQueueAsks) {
    useParameters(u"COPIES=2;");
    Settings settings;
    settings.devmode.dmCopies = 3;
    // The two numbers multiply: one page, three copies from the program and two from the queue
    // make 6 sides.
    EXPECT_EQ(print(1, {}, settings).sides.size(), 6u);
}

TEST_F(Jobs, AreOpenedClosedAndDescribedByTheLibrary) {
    const HMODULE library =
        LoadLibraryW((std::u16string(platform::spooler::kProcessorFolder) + u"\\quillop.dll").c_str());
    ASSERT_NE(library, nullptr);
    // The type of the function comes from the variable passed in, so the cast can't differ from
    // the declaration above.
    const auto find = [&]<class Call>(Call*& call, const char* name) {
        call = reinterpret_cast<Call*>(GetProcAddress(library, name));
        ASSERT_NE(call, nullptr) << name;
    };
    BOOL (*list)(LPWSTR, LPWSTR, DWORD, LPBYTE, DWORD, LPDWORD, LPDWORD);
    HANDLE (*open)(LPWSTR, PRINTPROCESSOROPENDATA*);
    BOOL (*control)(HANDLE, DWORD);
    BOOL (*close)(HANDLE);
    DWORD (*capabilities)(LPWSTR, DWORD, LPBYTE, DWORD, LPDWORD);
    find(list, "EnumPrintProcessorDatatypesW");
    find(open, "OpenPrintProcessor");
    find(control, "ControlPrintProcessor");
    find(close, "ClosePrintProcessor");
    find(capabilities, "GetPrintProcessorCapabilities");

    DWORD needed = 0, returned = 0;
    std::vector<BYTE> buffer(1000);
    // Too small a buffer has to fail and still report the size needed. One byte less than that
    // size must fail as well, and exactly that size must do.
    EXPECT_FALSE(list(nullptr, nullptr, 1, buffer.data(), 10, &needed, &returned));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_FALSE(list(nullptr, nullptr, 1, buffer.data(), needed - 1, &needed, &returned));
    EXPECT_TRUE(list(nullptr, nullptr, 1, buffer.data(), needed, &needed, &returned));
    EXPECT_EQ(returned, 8u);
    DATATYPES_INFO_1W last{};
    // Copied out because a byte buffer promises no alignment for the structure. Index 7 is the
    // last of the 8 entries.
    std::memcpy(&last, buffer.data() + 7 * sizeof last, sizeof last);
    EXPECT_EQ(std::u16string(last.pName), u"TEXT");

    // The accepted name is in small letters on purpose, as datatypes are matched without regard to
    // case.
    std::u16string name = kPrinter, known = u"nt emf 1.008", old = u"NT EMF 1.003";
    PRINTPROCESSOROPENDATA data{};
    // No datatype at all and an unknown datatype are told apart by their error codes.
    EXPECT_EQ(open(name.data(), &data), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
    data.pDatatype = old.data();
    EXPECT_EQ(open(name.data(), &data), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_DATATYPE);
    data.pDatatype = known.data();
    const HANDLE job = open(name.data(), &data);
    ASSERT_NE(job, nullptr);
    EXPECT_TRUE(control(job, JOB_CONTROL_PAUSE));
    EXPECT_FALSE(control(job, 77));
    EXPECT_TRUE(control(job, JOB_CONTROL_CANCEL));
    EXPECT_FALSE(control(job, JOB_CONTROL_PAUSE)) << "a paused job can't end";
    EXPECT_TRUE(close(job));
    // The handle is already closed, so the library has to recognize a stale one and not use what
    // it pointed to.
    EXPECT_FALSE(close(job));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);

    PRINTPROCESSOR_CAPS_1 caps{};
    // Unlike the other calls, this one returns the error code itself, so GetLastError isn't asked.
    const auto ask = [&](std::u16string& type, DWORD attributes, DWORD size) {
        return capabilities(type.data(), attributes, reinterpret_cast<LPBYTE>(&caps), size, &needed);
    };
    // The structure is four DWORDs, 16 bytes, so 15 is one too few.
    EXPECT_EQ(ask(known, 0, 15), ERROR_MORE_DATA);
    EXPECT_EQ(ask(old, 0, 16), ERROR_INVALID_DATATYPE);
    EXPECT_EQ(ask(known, PRINTER_ATTRIBUTE_LOCAL, 16), ERROR_SUCCESS);
    // Bit n-1 stands for n pages per side: 0x812B has bits 0, 1, 3, 5, 8 and 15 set, which means
    // 1, 2, 4, 6, 9 and 16 pages. With the network attribute added below, only 1 page remains.
    EXPECT_EQ(caps.dwNupOptions, 0x812Bu);
    EXPECT_EQ(ask(known, PRINTER_ATTRIBUTE_LOCAL | PRINTER_ATTRIBUTE_NETWORK, 16), ERROR_SUCCESS);
    EXPECT_EQ(caps.dwNupOptions, 1u);
    EXPECT_EQ(caps.dwNumberOfCopies, 1u);
    // The function pointers found above lead into the library, so it's let go only after the last
    // call.
    FreeLibrary(library);
}

}  // namespace
