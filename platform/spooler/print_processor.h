// Print processors: libraries that turn a job's bytes into what the printer gets.
#pragma once

#include <winsplp.h>

#include <memory>
#include <string>
#include <vector>

namespace platform::spooler {

/// One job in the hands of a processor. `control` may come from another thread while `print` runs.
class ProcessorJob {
public:
    virtual ~ProcessorJob() = default;
    virtual bool print(const std::u16string& jobName) = 0;
    virtual void control(DWORD command) = 0;
};

class PrintProcessor {
public:
    virtual ~PrintProcessor() = default;
    virtual std::vector<std::u16string> datatypes() = 0;
    /// Null with the last error set when the processor refuses the job.
    virtual std::unique_ptr<ProcessorJob> open(const std::u16string& portName,
                                               PRINTPROCESSOROPENDATA& data) = 0;

    bool prints(std::u16string_view datatype);
    /// What it can do with the pages of such a job on a printer with these attributes: a record
    /// PRINTPROCESSOR_CAPS_. Empty when it doesn't say.
    virtual std::vector<BYTE> capabilities(std::u16string_view, DWORD) { return {}; }
};

/// Null with the last error set when there is no such processor or its library lacks an entry point.
std::shared_ptr<PrintProcessor> loadProcessor(std::u16string_view name);
/// The printer's own processor when it knows the datatype; raw bytes need none.
std::shared_ptr<PrintProcessor> processorFor(std::u16string_view name, std::u16string_view datatype);

}  // namespace platform::spooler
