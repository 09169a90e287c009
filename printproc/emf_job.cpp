// Documents of recorded pages.
#include "preview.h"
#include "print_jobs.h"
#include "print_pass.h"
#include "text.h"

namespace {

/// The printer's own settings, for a document that came without any.
DevmodeCopy defaultDevmode(const ProcessorRecord& record) {
    std::u16string name = record.printerName;
    const Printer printer(name.c_str(), 0);
    // Called with no buffer and size 0, DocumentPropertiesW returns the bytes it needs, the
    // driver's private part included. Zero or less means failure and leads to an empty copy.
    const LONG size =
        printer ? DocumentPropertiesW(nullptr, printer.get(), name.data(), nullptr, nullptr, 0) : 0;
    if (size <= 0) return {};
    const auto room = localBlock<DEVMODEW>(static_cast<std::size_t>(size));
    if (!room ||
        DocumentPropertiesW(nullptr, printer.get(), name.data(), room.get(), nullptr, DM_OUT_BUFFER) < 0)
        return {};
    return DevmodeCopy(room.get());
}

// Keeps the spool file and the job's state together for one document, so that a second pass after
// a preview works on the same settings.
class CEmfJob {
public:
    CEmfJob(ProcessorRecord& record, const WCHAR* jobName, const DevmodeCopy& devmode)
        : record(record), spool(record, jobName, devmode.get()), job(record, devmode.get()) {}

    bool Print() {
        spool.StartDocument();
        try {
            if (!runPasses()) return false;
        } catch (const PassEnded&) {
            // A cancelled job ends like a finished one, with EndDocument and true. Otherwise the
            // exception goes on to PrintEmfJob, which answers false.
            if (!record.IsCancelled()) throw;
        }
        spool.EndDocument();
        return true;
    }

private:
    bool runPasses() {
        if (!runPass()) return false;
        if (job.settings.previewMode != 1) return true;
        if (!isAccepted()) return false;
        // BeginPass copies this into layout.previewPass, so it must be cleared before the second
        // pass for that one to count as the real print.
        job.previewPending = false;
        return runPass();
    }
    bool runPass() {
        if (!job.BeginPass(spool)) return false;
        PrintPass(job).Run();
        return true;
    }
    bool isAccepted() {
        SideSetup setup(job);
        PreviewedJob previewed;
        previewed.id = record.jobId;
        previewed.queue = textOrNull(record.queuePrinterName);
        previewed.document = record.documentName.c_str();
        previewed.printer = spool.Context();
        previewed.devmode = job.jobDevmode.get();
        previewed.pageCount = job.PageCount();
        previewed.placedPerSide = static_cast<int>(job.placedPerSide);
        previewed.bannerForm = job.bannerForm;
        previewed.settings = &job.settings;
        previewed.areaWord = job.printableArea.previewWord;
        // The function refers to setup in this frame, so it may only be called while showPreview
        // runs. A page that can't be prepared gives null instead of an exception passing through
        // the preview.
        previewed.setUpSide = [&](DWORD page) -> const DEVMODEW* {
            try {
                setup.PreparePage(page, PageKind::Other, 0);
                return spool.InForce().get();
            } catch (const PassEnded&) {
                return nullptr;
            }
        };
        return showPreview(previewed);
    }

    ProcessorRecord& record;
    SpoolFile spool;
    CJobState job;
};

}  // namespace

bool PrintEmfJob(ProcessorRecord& record, const WCHAR* jobName) {
    const auto* const given = reinterpret_cast<const DEVMODEW*>(record.devmode.data());
    const DevmodeCopy devmode = record.devmode.empty() ? defaultDevmode(record) : DevmodeCopy(given);
    // An empty copy is ruled out first, because isUsable reads dmSize from the record.
    if (!devmode || !isUsable(devmode.get())) return false;
    try {
        return CEmfJob(record, jobName, devmode).Print();
    } catch (const PassEnded&) {
        return false;
    }
}
