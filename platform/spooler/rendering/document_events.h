// Tells the driver what an application does with its printer context, as far as the driver wants to know.
#pragma once

#include <winspool.h>

#include <memory>
#include <string>
#include <vector>

#include "drivercore/document_plugin.h"

namespace platform::spooler {

class DocumentEvents {
public:
    explicit DocumentEvents(std::u16string printer);
    ~DocumentEvents();
    DocumentEvents(const DocumentEvents&) = delete;
    DocumentEvents& operator=(const DocumentEvents&) = delete;

    /// False when the driver refuses. `event` is one of DOCUMENTEVENT_.
    bool tell(HDC context, int event, void* in = nullptr, ULONG inBytes = 0) const;

private:
    HANDLE printer_ = nullptr;
    std::unique_ptr<drivercore::DocumentPlugin> plugin_;
    std::vector<DWORD> wanted_;
};

}  // namespace platform::spooler
