// The device's papers for a rule: those of the open sheet, or read for this once.
#pragma once

#include "frame/czv_ui_context.h"

class DevicePapers {
public:
    explicit DevicePapers(const CZVUiContext& context) : lists(context.papers) {
        if ((lists && !lists->paperNames.empty()) || !context.block) return;
        own.readPapers(context.block->pPrinterName, kAnyPort, context.block->pPublicDM);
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
