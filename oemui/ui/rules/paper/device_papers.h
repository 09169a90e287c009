// The device's papers for a rule: those of the open sheet, or read for this once.
#pragma once

#include "rules/ui_context.h"

class DevicePapers {
public:
    explicit DevicePapers(const CZVUiContext& sheet) : lists(sheet.papers) {
        if ((lists && !lists->paperNames.empty()) || !sheet.core) return;
        own.readPapers(sheet.core->pPrinterName, kAnyPort, sheet.core->pPublicDM);
        lists = &own;
    }
    DevicePapers(const DevicePapers&) = delete;
    DevicePapers& operator=(const DevicePapers&) = delete;
    const PaperListCache* operator->() const { return lists ? lists : &own; }
    const PaperListCache& operator*() const { return *operator->(); }

private:
    PaperListCache own;
    const PaperListCache* lists;
};
