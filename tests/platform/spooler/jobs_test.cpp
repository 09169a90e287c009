/*
 * Sends print jobs through the winspool calls and compares the outcome with the file left at the
 * port. The print processor is a handful of functions in this program: the fixture registers them
 * as a module and makes that the printer's processor. A test starts a document, writes and ends
 * it, while the processor reads the same job through a handle of its own and writes it on between
 * brackets. Test and processor run at the same time, so what they share is atomic or a Windows
 * event, and waitForJob brings them together before the output is read.
 */
#include "spooler/jobs.h"

#include <winsplp.h>

#include <atomic>
#include <fstream>
#include <iterator>
#include <thread>

#include "spooler/opened_printer.h"
#include "support.h"
#include "testing/system.h"

using namespace spooler_tests;
using platform::spooler::JobStage;
using platform::spooler::waitForJob;
using std::chrono::seconds;

namespace {

// Binary mode keeps the bytes as printed. A file that can't be opened gives an empty string, so a
// missing output shows up as a failed comparison.
std::string contentsOf(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

// Returns the job's number, or 0 when the document is refused. The texts are copied because
// DOC_INFO_1W wants writable pointers, and a null argument is passed on as null instead of as an
// empty text.
DWORD start(HANDLE printer, const char16_t* datatype = nullptr, const char16_t* output = nullptr) {
    std::u16string name = u"Letter", type(platform::viewOf(datatype)), file(platform::viewOf(output));
    DOC_INFO_1W document{name.data(), output ? file.data() : nullptr, datatype ? type.data() : nullptr};
    return StartDocPrinterW(printer, 1, reinterpret_cast<LPBYTE>(&document));
}

// True only if the whole text was taken; a partial write counts as a failure.
BOOL write(HANDLE printer, std::string text) {
    DWORD written = 0;
    return WritePrinter(printer, text.data(), static_cast<DWORD>(text.size()), &written) &&
           written == text.size();
}

// The strings in the result point into the caller's buffer, so it has to outlive the result, and
// another call with the same buffer makes an earlier result's pointers stale.
JOB_INFO_1W jobInfo(HANDLE printer, DWORD id, std::vector<JOB_INFO_1W>& buffer) {
    buffer = ask<JOB_INFO_1W>([&](auto... rest) { return GetJobW(printer, id, 1, rest...); });
    return buffer[0];
}

// --- a print processor that copies the job between brackets, as a driver's library would
struct Copier {
    std::u16string port;
    std::u16string parameters;
    // Signalled means that the job may run, despite the name. It is a manual-reset event, created
    // signalled, which stays open for every wait until a pause resets it.
    HANDLE paused = nullptr;
    std::atomic<bool> cancelled = false;
};
// Looked at once as copierPrint begins, so a change affects only jobs that start printing
// afterwards.
std::atomic<bool> copierFails = false;
std::atomic<int> copiersOpen = 0;

// Follows the usual two calls: with too few bytes it sets the needed size, returns no entries and
// fails with ERROR_INSUFFICIENT_BUFFER; with enough it delivers one entry.
BOOL copierDatatypes(LPWSTR, LPWSTR, DWORD, LPBYTE buffer, DWORD bytes, LPDWORD needed, LPDWORD returned) {
    // Static because the caller's buffer receives just the pointer, which is used after this
    // function has returned.
    static char16_t name[] = u"BRACKETS";
    *needed = sizeof(DATATYPES_INFO_1W);
    *returned = bytes >= *needed;
    if (*returned) std::memcpy(buffer, std::initializer_list<LPWSTR>{name}.begin(), sizeof(LPWSTR));
    if (!*returned) SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return *returned != 0;
}
// The handle is a plain Copier pointer that copierClose has to free. The checks show that the
// printer's name and its A4 settings reach the processor.
HANDLE copierOpen(LPWSTR port, PRINTPROCESSOROPENDATA* data) {
    EXPECT_EQ(shown(data->pPrinterName), shown(kPrinter));
    EXPECT_EQ(data->pDevMode->dmPaperSize, DMPAPER_A4);
    ++copiersOpen;
    return new Copier{port, data->pParameters ? data->pParameters : u"",
                      CreateEventW(nullptr, TRUE, TRUE, nullptr)};
}
// Reads the job by the name it is given and prints to the port as a second document. It may begin
// before the writer is done, and then goes on until a read delivers nothing.
BOOL copierPrint(HANDLE handle, LPWSTR job) {
    auto* const copier = static_cast<Copier*>(handle);
    const Handle in(job), out(copier->port);
    // The failure flag is tested first, so a job that is to fail starts no document at the port.
    if (copierFails || !start(out) || !write(out, "[")) return FALSE;
    // Small on purpose of the loop: "firstsecond" has 11 bytes and needs at least three rounds,
    // each of which looks at pause and cancel again.
    char piece[5];
    DWORD read = 0;
    while (ReadPrinter(in, piece, sizeof piece, &read) && read != 0) {
        // Waiting between read and write means that a paused job holds back the piece it has
        // already read and writes it after the resume.
        WaitForSingleObject(copier->paused, INFINITE);
        if (copier->cancelled) break;
        write(out, std::string(piece, read));
    }
    EndPagePrinter(out);
    return write(out, "]") && EndDocPrinter(out);
}
// Each command but pause signals the event. Cancel needs that too, as a paused loop would
// otherwise sleep on and not see the flag.
BOOL copierControl(HANDLE handle, DWORD command) {
    auto* const copier = static_cast<Copier*>(handle);
    // Set before the event is signalled, so that the loop finds it when it wakes.
    if (command == JOB_CONTROL_CANCEL) copier->cancelled = true;
    return command == JOB_CONTROL_PAUSE ? ResetEvent(copier->paused) : SetEvent(copier->paused);
}
BOOL copierClose(HANDLE handle) {
    auto* const copier = static_cast<Copier*>(handle);
    CloseHandle(copier->paused);
    delete copier;
    // Counted down after the memory is freed; the fixture expects zero at the end of every test,
    // which catches a processor that was opened but not closed.
    --copiersOpen;
    return TRUE;
}

class Jobs : public Spooler {
protected:
    void SetUp() override {
        Spooler::SetUp();
        copierFails = false;
        platform::addModule(u"copier.dll",
                            {{"EnumPrintProcessorDatatypesW", reinterpret_cast<void*>(copierDatatypes)},
                             {"OpenPrintProcessor", reinterpret_cast<void*>(copierOpen)},
                             {"PrintDocumentOnPrintProcessor", reinterpret_cast<void*>(copierPrint)},
                             {"ControlPrintProcessor", reinterpret_cast<void*>(copierControl)},
                             {"ClosePrintProcessor", reinterpret_cast<void*>(copierClose)}});
        platform::spooler::storeProcessor(u"copier", u"copier.dll");
        // This is a copy, so the new processor takes effect only when storePrinter writes it back.
        auto printer = *platform::spooler::findPrinter(kPrinter);
        printer.processor = u"copier";
        platform::spooler::storePrinter(printer);
    }
    void TearDown() override {
        // The base class goes first, so that a processor closed during its teardown no longer
        // counts as open.
        Spooler::TearDown();
        EXPECT_EQ(copiersOpen, 0);
    }
};

TEST_F(Jobs, PrintsWhileTheDocumentIsStillWritten) {
    const Handle printer;
    // The datatype is in lower case although the processor offers it in capitals: case makes no
    // difference.
    const DWORD id = start(printer, u"brackets", u"C:\\out\\letter.txt");
    ASSERT_NE(id, 0u) << GetLastError();
    EXPECT_TRUE(StartPagePrinter(printer));
    EXPECT_TRUE(write(printer, "one "));
    // Polls until the processor has taken the job. Checking at once could find a job that is still
    // only spooling.
    std::vector<JOB_INFO_1W> buffer;
    while (!(jobInfo(printer, id, buffer).Status & JOB_STATUS_PRINTING)) Sleep(1);
    const JOB_INFO_1W job = jobInfo(printer, id, buffer);
    // Both bits are set, as the processor is at work while the document hasn't been ended.
    EXPECT_EQ(job.Status, JOB_STATUS_PRINTING | JOB_STATUS_SPOOLING);
    EXPECT_EQ(shown(job.pDocument), "Letter");
    EXPECT_EQ(job.TotalPages, 1u);

    // Every opening reads from the start.
    const platform::spooler::PrinterName name{kPrinter, platform::spooler::PrinterName::Use::Job, id};
    for (int i = 0; i < 2; ++i) {
        // Eight bytes are asked for and four are there, so the read has to return with what it
        // has. The ninth byte stays zero and ends the string.
        char text[9] = {};
        DWORD read = 0;
        EXPECT_TRUE(ReadPrinter(Handle(name.text()), text, 8, &read));
        EXPECT_STREQ(text, "one ");
    }
    EXPECT_TRUE(write(printer, "two"));
    EXPECT_TRUE(EndDocPrinter(printer));
    const auto result = waitForJob(id, seconds(120));
    EXPECT_EQ(result.stage, JobStage::Printed);
    EXPECT_EQ(contentsOf(result.output), "[one two]");
    EXPECT_EQ(result.output, platform::hostPath(u"C:\\out\\letter.txt"));
    // A printed job has left the queue, so its number is no longer valid for GetJobW, though
    // waitForJob could still tell its outcome.
    DWORD needed = 0;
    EXPECT_FALSE(GetJobW(printer, id, 1, nullptr, 0, &needed));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

TEST_F(Jobs, PausesResumesAndCancels) {
    const Handle printer;
    const DWORD id = start(printer, u"BRACKETS");
    write(printer, "first");
    std::vector<JOB_INFO_1W> buffer;
    while (!(jobInfo(printer, id, buffer).Status & JOB_STATUS_PRINTING)) Sleep(1);
    EXPECT_TRUE(SetJobW(printer, id, 0, nullptr, JOB_CONTROL_PAUSE));
    // Writing and ending the document go on during the pause, which holds up the processor and not
    // the program that prints.
    write(printer, "second");
    EndDocPrinter(printer);
    // A wait that runs out reports the stage reached so far. A paused job that had begun is still
    // in the Printing stage; the pause shows in its status bits.
    EXPECT_EQ(waitForJob(id, std::chrono::milliseconds(50)).stage, JobStage::Printing);
    EXPECT_TRUE(jobInfo(printer, id, buffer).Status & JOB_STATUS_PAUSED);
    EXPECT_TRUE(SetJobW(printer, id, 0, nullptr, JOB_CONTROL_RESUME));
    const auto result = waitForJob(id, seconds(120));
    EXPECT_EQ(contentsOf(result.output), "[firstsecond]");

    // What was printed last stays at the port when the next job is cancelled.
    const DWORD second = start(printer, u"BRACKETS");
    write(printer, "never");
    EXPECT_TRUE(SetJobW(printer, second, 0, nullptr, JOB_CONTROL_CANCEL));
    EXPECT_EQ(waitForJob(second, seconds(120)).stage, JobStage::Cancelled);
    // The handle still belongs to the cancelled document, so writing and ending both fail.
    EXPECT_FALSE(write(printer, "more"));
    EXPECT_EQ(GetLastError(), ERROR_PRINT_CANCELLED);
    EXPECT_FALSE(EndDocPrinter(printer));
    EXPECT_EQ(contentsOf(result.output), "[firstsecond]");
}

TEST_F(Jobs, LetsOthersPassAPausedOne) {
    const Handle printing, paused, behind;
    start(printing, u"BRACKETS");
    const DWORD second = start(paused, u"BRACKETS"), third = start(behind, u"BRACKETS");
    // The first document is still open here, so the second is paused while it waits its turn. The
    // third then passes it, and the second stays in Waiting until it is resumed.
    EXPECT_TRUE(SetJobW(paused, second, 0, nullptr, JOB_CONTROL_PAUSE));
    for (const Handle* const document : {&printing, &paused, &behind}) EXPECT_TRUE(EndDocPrinter(*document));
    EXPECT_EQ(waitForJob(third, seconds(120)).stage, JobStage::Printed);
    EXPECT_EQ(waitForJob(second, seconds(0)).stage, JobStage::Waiting);
    EXPECT_TRUE(SetJobW(paused, second, 0, nullptr, JOB_CONTROL_RESUME));
    EXPECT_EQ(waitForJob(second, seconds(120)).stage, JobStage::Printed);
}

TEST_F(Jobs, KeepsAFailedJobUntilItIsRestartedOrDeleted) {
    const Handle printer;
    // Has to be set before the document starts, since the processor may take the job while it is
    // being written.
    copierFails = true;
    const DWORD id = start(printer, u"BRACKETS");
    write(printer, "text");
    EndDocPrinter(printer);
    const auto failed = waitForJob(id, seconds(120));
    EXPECT_EQ(failed.stage, JobStage::Failed);
    EXPECT_FALSE(failed.problem.empty());
    std::vector<JOB_INFO_1W> buffer;
    // Compared as a whole: neither the spooling nor the printing bit may be left beside the error.
    EXPECT_EQ(jobInfo(printer, id, buffer).Status, JOB_STATUS_ERROR);

    copierFails = false;
    const DWORD next = start(printer, u"BRACKETS");  // isn't held up
    EndDocPrinter(printer);
    EXPECT_EQ(waitForJob(next, seconds(120)).stage, JobStage::Printed);
    // The restart prints "[text]" without a new write, so a failed job must keep its spooled data.
    EXPECT_TRUE(SetJobW(printer, id, 0, nullptr, JOB_CONTROL_RESTART));
    const auto result = waitForJob(id, seconds(120));
    EXPECT_EQ(result.stage, JobStage::Printed);
    EXPECT_EQ(contentsOf(result.output), "[text]");
}

TEST_F(Jobs, SendsRawBytesAsTheyAreAndRefusesUnknownTypes) {
    const Handle printer;
    // A refused type leaves the handle without a document, hence the different error for the write
    // that follows.
    EXPECT_EQ(start(printer, u"UNHEARD"), 0u);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_DATATYPE);
    EXPECT_FALSE(write(printer, "x"));
    EXPECT_EQ(GetLastError(), ERROR_SPL_NO_STARTDOC);

    const DWORD id = start(printer, u"RAW");
    const std::string piece(1 << 20, 'x');
    for (int i = 0; i < 20; ++i) ASSERT_TRUE(write(printer, piece));
    EndDocPrinter(printer);
    const auto result = waitForJob(id, seconds(120));
    EXPECT_EQ(result.stage, JobStage::Printed);
    // 20 pieces of 1,048,576 bytes make 20,971,520. Brackets would add two, so the equal size
    // shows that RAW data doesn't pass through the copier.
    EXPECT_EQ(std::filesystem::file_size(result.output), 20u << 20);

    const DWORD aborted = start(printer, u"RAW");
    write(printer, "half");
    EXPECT_TRUE(AbortPrinter(printer));
    EXPECT_EQ(waitForJob(aborted, seconds(120)).stage, JobStage::Cancelled);
    EXPECT_EQ(std::filesystem::file_size(result.output), 20u << 20);
    const auto folder = result.output.parent_path();
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}),
              1);  // nothing half is left behind
}

}  // namespace
