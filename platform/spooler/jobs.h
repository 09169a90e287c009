// Jobs: documents on their way to a printer. Their bytes lie in the spool folder and can be read while they
// are still being written; what comes out goes to the job's output file or to the printer's port.
#pragma once

#include <winspool.h>

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "spooler/job_output.h"

namespace platform::spooler {

/// What was known when the job was started.
struct JobTicket {
    DWORD id = 0;
    std::u16string printer;
    std::u16string document;
    std::u16string datatype;
    std::u16string parameters;
    std::u16string outputFile;  // a path of the platform; empty: the printer's port
    std::u16string port;
    std::u16string processor;
    std::u16string user;
    std::u16string machine;
    std::vector<BYTE> devmode;
    SYSTEMTIME submitted{};
};

enum class JobStage { Waiting, Printing, Failed, Printed, Cancelled };

struct JobState {
    JobStage stage = JobStage::Waiting;
    bool paused = false;
    bool written = false;  // the document is complete
    DWORD pages = 0;       // of the document, as far as it is known
    DWORD pagesPrinted = 0;
    std::u16string problem;  // what went wrong, for people
};

class Job {
public:
    /// Makes the job's file in the spool folder. Throws std::system_error.
    explicit Job(JobTicket ticket);
    ~Job();
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;

    const JobTicket& ticket() const { return ticket_; }
    JobState state() const;

    // The document's bytes. Calls answer a system error code.
    DWORD write(const void* data, std::size_t bytes);
    /// Waits for bytes that are still to come; fewer than asked for, and 0 at the end of the document.
    DWORD read(std::uint64_t at, void* buffer, std::size_t bytes, std::size_t& read) const;
    void endWriting();

    void countPage();
    void countPrintedPage();
    /// Something went wrong that the person who prints should know; the job fails with it.
    void report(std::u16string problem);
    /// Where printed pages or bytes go. The first to ask chooses the kind of file that a port receives.
    JobOutput& output(std::string_view extension = "prn");
    /// What was printed so far is thrown away.
    void dropOutput();

    bool cancelled() const { return state().stage == JobStage::Cancelled; }

    // For the queue.
    /// Changes the state and wakes whoever waits for the document. A cancelled job stays cancelled.
    void change(const std::function<void(JobState&)>& change);

private:
    const JobTicket ticket_;
    int file_ = -1;
    mutable std::mutex lock_;
    mutable std::condition_variable changed_;
    std::uint64_t size_ = 0;
    JobState state_;
    std::unique_ptr<JobOutput> output_;
};

/// Starts a job and the thread that prints it. `ticket.id` is given here.
DWORD startJob(JobTicket ticket, std::shared_ptr<Job>& job);
/// A job that isn't done yet.
std::shared_ptr<Job> findJob(DWORD id);
std::vector<std::shared_ptr<Job>> jobsOf(std::u16string_view printer);
/// One of JOB_CONTROL_.
DWORD controlJob(DWORD id, DWORD command);

struct JobResult {
    JobStage stage = JobStage::Waiting;  // Waiting or Printing: not done within the time
    std::u16string problem;
    std::filesystem::path output;       // the file that holds what was printed
    std::vector<std::u16string> lacks;  // what is missing there, a line for each file, for people
};
/// Waits until the job is printed, cancelled or has failed. Negative: as long as it takes.
JobResult waitForJob(DWORD id, std::chrono::milliseconds longest = std::chrono::milliseconds(-1));

}  // namespace platform::spooler
