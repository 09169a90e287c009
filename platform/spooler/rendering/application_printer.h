// The device behind an application's printer context. Its pages are recorded and become a job, which the
// printer's print processor plays.
#pragma once

#include <atomic>

#include "draw/device.h"
#include "spooler/rendering/document_events.h"
#include "spooler/rendering/sheet_settings.h"
#include "spooler/rendering/spooled_pages.h"

namespace platform::spooler {

class ApplicationPrinter : public draw::Device {
public:
    ApplicationPrinter(std::u16string printer, const DEVMODEW* devmode);
    ~ApplicationPrinter() override;

    QPaintDevice* canvas() override { return nullptr; }
    int capability(int index) const override { return settings_.format.capability(index); }
    void opened(HDC context) override;
    int startDocument(const DOCINFOW& document) override;
    int endDocument() override;
    int abortDocument() override;
    int startPage() override;
    int endPage(std::vector<BYTE> recorded) override;
    bool recordsPages() const override { return pageOpen_ && !bytes_; }
    bool reset(const DEVMODEW& devmode) override;
    int escape(int code, std::span<const std::byte> in, std::span<std::byte> out) override;
    void cancel() override;

private:
    bool write(const void* data, std::size_t bytes) const;
    int close(BOOL (*end)(HANDLE));

    const std::u16string printer_;
    SheetSettings settings_;
    const DocumentEvents events_;
    HDC context_ = nullptr;

    HANDLE document_ = nullptr;
    std::atomic<DWORD> job_ = 0;
    bool bytes_ = false;  // the program sends the printer's own language or text, not pages
    bool pageOpen_ = false;
    std::unique_ptr<PageWriter> pages_;
};

}  // namespace platform::spooler
