// The order in which jobs print, and the thread that takes each of them through its print processor.
#include <winbase.h>
#include <winerror.h>

#include <algorithm>
#include <map>
#include <system_error>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/jobs.h"
#include "spooler/notifications/host.h"
#include "spooler/opened_printer.h"
#include "spooler/print_processor.h"

namespace platform::spooler {
namespace {

using std::chrono::milliseconds;

/// A job in the queue.
struct Entry {
    std::shared_ptr<Job> job;
    std::shared_ptr<PrintProcessor> processor;
    bool waitsForWholeDocument = false;
    bool restart = false;  // under the queue's lock

    std::mutex controlLock;
    ProcessorJob* running = nullptr;  // under controlLock

    // Holding controlLock through the call keeps the processor's job alive: printOnce can't get
    // past setRunning(nullptr), and so can't destroy it, until the command is delivered.
    void control(DWORD command) {
        std::lock_guard guard(controlLock);
        if (running) running->control(command);
    }
    // A pause or cancel may come before there is a processor job to take it. controlJob changes
    // the state first and calls control() second, so either control() finds `running` or the state
    // read here already shows the change.
    void setRunning(ProcessorJob* now) {
        std::lock_guard guard(controlLock);
        running = now;
        if (!running) return;
        const JobState state = job->state();
        if (state.paused) running->control(JOB_CONTROL_PAUSE);
        if (state.stage == JobStage::Cancelled) running->control(JOB_CONTROL_CANCEL);
    }
};

/// One for the process; never destroyed, for job threads may outlive everything else.
struct Queue {
    std::mutex lock;
    std::condition_variable changed;
    std::vector<std::shared_ptr<Entry>> entries;  // in the order in which they came
    std::map<DWORD, JobResult> done;

    // Job states are guarded by each job's own lock, not by this one. Taking this lock before
    // notifying means that a waiter is either asleep or yet to test its condition, so it can't
    // miss the change. Don't call this with a job's lock held: the order is queue first, then job,
    // as in isNext.
    void wake() {
        std::lock_guard guard(lock);
        changed.notify_all();
    }
    std::shared_ptr<Entry> find(DWORD id) {
        std::lock_guard guard(lock);
        for (const auto& entry : entries)
            if (entry->job->ticket().id == id) return entry;
        return nullptr;
    }
    /// A port takes one job at a time, the first that is ready.
    bool isNext(const Entry& wanted) {
        // Call with `lock` held. A job paused while printing keeps the stage Printing, so it still
        // holds the port.
        for (const auto& entry : entries) {
            const JobState state = entry->job->state();
            const bool samePort = equalNoCase(entry->job->ticket().port, wanted.job->ticket().port);
            if (entry.get() != &wanted && samePort && state.stage == JobStage::Printing) return false;
        }
        // Jobs that aren't ready are passed over. With 7 paused and 8 and 9 waiting on LPT1:, 8 is
        // next and 9 gets false; once 8 has failed, 9 goes ahead.
        for (const auto& entry : entries) {
            if (!equalNoCase(entry->job->ticket().port, wanted.job->ticket().port)) continue;
            const JobState state = entry->job->state();
            const bool ready = state.stage == JobStage::Waiting && !state.paused &&
                               (state.written || !entry->waitsForWholeDocument);
            if (ready) return entry.get() == &wanted;
        }
        return false;
    }
};

Queue& queue() {
    static auto* const one = new Queue;
    return *one;
}

LPWSTR orNull(std::u16string& text) {
    return text.empty() ? nullptr : text.data();
}

/// Takes the document through the processor once. False when it didn't print.
bool printOnce(Entry& entry) {
    // A copy, because the structure wants writable pointers. They point into it, and it is
    // declared before `running` so that it outlives it.
    JobTicket ticket = entry.job->ticket();
    PRINTPROCESSOROPENDATA data{};
    data.pDevMode = ticket.devmode.empty() ? nullptr : reinterpret_cast<PDEVMODEW>(ticket.devmode.data());
    data.pDatatype = ticket.datatype.data();
    data.pParameters = orNull(ticket.parameters);
    data.pDocumentName = ticket.document.data();
    data.JobId = ticket.id;
    data.pOutputFile = orNull(ticket.outputFile);
    data.pPrinterName = ticket.printer.data();
    const PrinterName port{ticket.printer, PrinterName::Use::Port, ticket.id};
    const auto running = entry.processor->open(port.text(), data);
    if (!running) {
        entry.job->report(u"The print processor refused the document (error " +
                          toUtf16(std::to_string(GetLastError())) + u").");
        return false;
    }
    entry.setRunning(running.get());
    const PrinterName document{ticket.printer, PrinterName::Use::Job, ticket.id};
    const bool printed = running->print(document.text());
    entry.setRunning(nullptr);
    return printed;
}

/// What the attempt came to. The finished output appears only after a good one.
void judge(Job& job, bool printed) {
    // A reported problem counts as failure even if the processor claims success. If the processor
    // never asked for an output, output() makes an empty one here, so a good job that printed
    // nothing still leaves a file.
    if (!job.cancelled() && printed && job.state().problem.empty()) {
        if (job.output().complete() == ERROR_SUCCESS) {
            job.change([](JobState& state) { state.stage = JobStage::Printed; });
            return;
        }
    }
    // Comes before the change, for it copies the output's own problem into the state; the general
    // sentence is only for jobs that have none by then.
    job.dropOutput();
    job.change([](JobState& state) {
        state.stage = JobStage::Failed;
        if (state.problem.empty()) state.problem = u"The print processor couldn't print the document.";
    });
}

// Failed isn't over: such a job stays in the queue, with its thread waiting, until it is restarted
// or cancelled.
bool isOver(JobStage stage) {
    return stage == JobStage::Printed || stage == JobStage::Cancelled;
}

void printJob(const std::shared_ptr<Entry>& entry) {
    Queue& all = queue();
    Job& job = *entry->job;
    std::unique_lock guard(all.lock);
    for (;;) {
        // The condition also carries out a restart. Here, in the job's own thread between two
        // attempts, the state can't be reset under a running processor. A job restarted while
        // printing goes from Printing to Failed to Waiting and then queues for its port again;
        // `paused` stays as it is.
        all.changed.wait(guard, [&] {
            if (entry->restart && !isOver(job.state().stage)) {
                entry->restart = false;
                job.change([](JobState& state) {
                    state.stage = JobStage::Waiting;
                    state.pagesPrinted = 0;
                    state.problem.clear();
                });
            }
            return isOver(job.state().stage) || all.isNext(*entry);
        });
        if (isOver(job.state().stage)) break;
        job.change([](JobState& state) { state.stage = JobStage::Printing; });
        // controlJob and the other jobs need the lock while this one prints. The stage was set
        // first, so that isNext keeps them off the port.
        guard.unlock();
        bool printed = printOnce(*entry);
        guard.lock();
        if (entry->restart) printed = false;  // the processor was stopped to begin again
        judge(job, printed);
        all.changed.notify_all();
    }
    const JobState state = job.state();
    // Entered before the job leaves `entries`, under the same lock, so waitForJob finds the job in
    // at least one of the two.
    all.done[job.ticket().id] = {state.stage, state.problem,
                                 state.stage == JobStage::Printed ? job.output().finalFile() : ""};
    if (all.done.size() > 1000) all.done.erase(all.done.begin());
    std::erase(all.entries, entry);
    all.changed.notify_all();
}

DWORD jobThread(LPVOID parameter) {
    const std::unique_ptr<std::shared_ptr<Entry>> entry(static_cast<std::shared_ptr<Entry>*>(parameter));
    printJob(*entry);
    return 0;
}

/// Counted in the store: numbers differ between all programs that print on this machine.
DWORD nextJobId() {
    StoreChange change;
    const StoreKey key = makeKey(kMachineKey, u"SYSTEM\\CurrentControlSet\\Control\\Print");
    const auto last = findValue(key, u"Last Job");
    // Runs from 1 to 99999 and round again: no value gives 1, 99998 gives 99999, and 99999 gives
    // 1.
    const DWORD id = (last ? numberOf(*last).value_or(0) : 0) % 99999 + 1;
    putValue(key, numberValue(u"Last Job", id));
    change.commit();
    return id;
}

void cancelAll() {
    Queue& all = queue();
    std::unique_lock guard(all.lock);
    // A copy, because controlJob takes the lock itself and would block forever if it were still
    // held here.
    const auto entries = all.entries;
    guard.unlock();
    endConversations();  // a job may wait for its user
    for (const auto& entry : entries) controlJob(entry->job->ticket().id, JOB_CONTROL_CANCEL);
    guard.lock();
    all.changed.wait_for(guard, std::chrono::seconds(10), [&] { return all.entries.empty(); });
    all.done.clear();
}
const bool registered = onReset(cancelAll);

}  // namespace

void Job::endWriting() {
    change([](JobState& state) { state.written = true; });
    // Readers were woken by change(); the queue must be too, since a job that waits for its whole
    // document becomes ready only now.
    queue().wake();
}

DWORD startJob(JobTicket ticket, std::shared_ptr<Job>& job) {
    const auto printer = findPrinter(ticket.printer);
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    auto entry = std::make_shared<Entry>();
    entry->processor = processorFor(ticket.processor, ticket.datatype);
    if (!entry->processor) return GetLastError();
    // Without this attribute printing may begin while the document is still arriving; Job::read
    // then waits for the rest.
    entry->waitsForWholeDocument = (printer->attributes & PRINTER_ATTRIBUTE_QUEUED) != 0;
    ticket.id = nextJobId();
    try {
        entry->job = job = std::make_shared<Job>(std::move(ticket));
    } catch (const std::system_error& error) {
        return error.code() == std::errc::no_space_on_device ? ERROR_DISK_FULL : ERROR_WRITE_FAULT;
    }
    Queue& all = queue();
    {
        std::lock_guard guard(all.lock);
        // Goes in before the thread starts, for isNext only lets a job print that it finds in
        // `entries`.
        all.entries.push_back(entry);
    }
    auto parameter = std::make_unique<std::shared_ptr<Entry>>(entry);
    // The thread gets a shared_ptr of its own on the heap, which jobThread deletes. `parameter`
    // owns it only until the thread exists and must let go of it then.
    const HANDLE thread = CreateThread(nullptr, 0, jobThread, parameter.get(), 0, nullptr);
    if (!thread) {
        std::lock_guard guard(all.lock);
        std::erase(all.entries, entry);
        return ERROR_NOT_ENOUGH_MEMORY;
    }
    parameter.release();
    CloseHandle(thread);
    return ERROR_SUCCESS;
}

std::shared_ptr<Job> findJob(DWORD id) {
    const auto entry = queue().find(id);
    return entry ? entry->job : nullptr;
}

std::vector<std::shared_ptr<Job>> jobsOf(std::u16string_view printer) {
    Queue& all = queue();
    std::lock_guard guard(all.lock);
    std::vector<std::shared_ptr<Job>> jobs;
    for (const auto& entry : all.entries)
        if (equalNoCase(entry->job->ticket().printer, printer)) jobs.push_back(entry->job);
    return jobs;
}

DWORD controlJob(DWORD id, DWORD command) {
    Queue& all = queue();
    const auto entry = all.find(id);
    if (!entry) return ERROR_INVALID_PARAMETER;
    switch (command) {
        case JOB_CONTROL_PAUSE:
        case JOB_CONTROL_RESUME:
            entry->job->change([&](JobState& state) { state.paused = command == JOB_CONTROL_PAUSE; });
            entry->control(command);
            break;
        case JOB_CONTROL_CANCEL:
        case JOB_CONTROL_DELETE:
            entry->job->change([](JobState& state) {
                if (state.stage != JobStage::Printed) state.stage = JobStage::Cancelled;
            });
            entry->control(JOB_CONTROL_CANCEL);
            break;
        case JOB_CONTROL_RESTART: {
            // The stage must not become Cancelled here, for change() would then refuse to set it
            // back. Only the processor is told to cancel, and printJob sees from the flag that it
            // should begin again. The braces end the lock before wake() takes it.
            std::lock_guard guard(all.lock);
            entry->restart = true;
        }
            entry->control(JOB_CONTROL_CANCEL);
            break;
        default:
            return ERROR_INVALID_PARAMETER;
    }
    all.wake();
    return ERROR_SUCCESS;
}

JobResult waitForJob(DWORD id, milliseconds longest) {
    Queue& all = queue();
    JobResult result;
    std::unique_lock guard(all.lock);
    // Fills `result` on every test, also when it answers false, so a wait that runs out returns
    // the current stage, such as Printing. A failed job counts as finished although it is still
    // queued, unless a restart is pending.
    const auto finished = [&] {
        if (const auto found = all.done.find(id); found != all.done.end()) {
            result = found->second;
            return true;
        }
        const auto entry = std::find_if(all.entries.begin(), all.entries.end(),
                                        [&](const auto& one) { return one->job->ticket().id == id; });
        if (entry == all.entries.end()) {
            result = {JobStage::Cancelled, u"There is no such job.", {}};
            return true;
        }
        const JobState state = (*entry)->job->state();
        result = {state.stage, state.problem, {}};
        return state.stage == JobStage::Failed && !(*entry)->restart;
    };
    if (longest < milliseconds(0))
        all.changed.wait(guard, finished);
    else
        all.changed.wait_for(guard, longest, finished);
    return result;
}

}  // namespace platform::spooler
