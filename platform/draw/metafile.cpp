/*
 * Opens, saves, plays and records enhanced metafiles. Bytes from a file, from memory or from a
 * finished recording pass through the same header check before they get a handle, and are kept
 * together with the parsed header. Recording starts with a context whose device has no canvas and
 * which owns a recorder; closing that context takes the finished bytes, deletes the context and
 * opens the bytes as a metafile.
 */
#include "draw/metafile.h"

#include <winerror.h>

#include <fstream>
#include <iterator>

#include "draw/context.h"
#include "draw/screen.h"
#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform::draw {

std::optional<ENHMETAHEADER> readMetafileHeader(std::span<const BYTE> data) {
    constexpr std::size_t kOldest = 88;  // later fields came one after the other
    ENHMETAHEADER header = {};
    if (data.size() < kOldest) return std::nullopt;
    // The fixed part is read alone first, because its own fields tell how much more of the header
    // there is.
    std::memcpy(&header, data.data(), kOldest);
    // Together these give 88 <= nSize <= nBytes <= the data's length. Data longer than nBytes is
    // accepted.
    if (header.iType != static_cast<DWORD>(Emr::Header) || header.dSignature != ENHMETA_SIGNATURE ||
        header.nSize < kOldest || header.nSize > data.size() || header.nBytes > data.size() ||
        header.nBytes < header.nSize)
        return std::nullopt;
    // The description follows the fields that there are.
    std::size_t fields = std::min<std::size_t>(header.nSize, sizeof header);
    // Text of the description must not be taken for later fields. With nSize 200 and
    // offDescription 100, the limit drops from 108, the full structure, to 100, and the last 8
    // bytes stay 0.
    if (header.offDescription >= kOldest && header.nDescription > 0)
        fields = std::min<std::size_t>(fields, header.offDescription);
    std::memcpy(&header, data.data(), fields);
    return header;
}

namespace {

HENHMETAFILE openMetafile(std::vector<BYTE> data) {
    const auto header = readMetafileHeader(data);
    if (!header) {
        SetLastError(ERROR_INVALID_DATA);
        return nullptr;
    }
    auto metafile = std::make_shared<Metafile>();
    // Cuts off what follows the metafile, so that the stored length equals the header's nBytes.
    data.resize(header->nBytes);
    metafile->data = std::move(data);
    metafile->header = *header;
    return openObject<HENHMETAFILE>(std::move(metafile));
}

/// Measures like the reference's; there is nothing to see.
class Unseen : public Device {
public:
    explicit Unseen(std::shared_ptr<Device> reference) : reference_(std::move(reference)) {}
    QPaintDevice* canvas() override { return nullptr; }
    int capability(int index) const override {
        return reference_ ? reference_->capability(index) : screenCapability(index);
    }

private:
    // Shared, so the reference's device stays alive even after its context is deleted.
    std::shared_ptr<Device> reference_;
};

/// Two texts, each with its end, and one more end: the program's name and the picture's.
std::u16string descriptionOf(LPCWSTR text) {
    if (!text) return {};
    std::size_t end = 0;
    while (text[end] || text[end + 1]) ++end;
    // The loop stops at the first of two zeros in a row, and both are included. For "App", 0,
    // "Pic", 0, 0 it stops at 7 and the result has 9 characters.
    return {text, end + 2};
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;
using platform::objectOf;

HENHMETAFILE GetEnhMetaFileW(LPCWSTR path) {
    if (!path) return nullptr;
    std::ifstream file(platform::hostPath(path), std::ios::binary);
    if (!file) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    return openMetafile({std::istreambuf_iterator<char>(file), {}});
}

HENHMETAFILE SetEnhMetaFileBits(UINT bytes, const BYTE* data) {
    return data ? openMetafile({data, data + bytes}) : nullptr;
}

UINT GetEnhMetaFileBits(HENHMETAFILE handle, UINT bytes, BYTE* buffer) {
    const auto metafile = objectOf<Metafile>(handle);
    if (!metafile) return 0;
    const auto size = static_cast<UINT>(metafile->data.size());
    if (!buffer) return size;
    // A buffer that is too small gets nothing, while GetEnhMetaFileHeader fills as much as fits.
    if (bytes < size) return 0;
    std::memcpy(buffer, metafile->data.data(), size);
    return size;
}

UINT GetEnhMetaFileHeader(HENHMETAFILE handle, UINT bytes, ENHMETAHEADER* header) {
    const auto metafile = objectOf<Metafile>(handle);
    if (!metafile) return 0;
    if (!header) return sizeof *header;
    const UINT count = std::min<UINT>(bytes, sizeof *header);
    std::memcpy(header, &metafile->header, count);
    return count;
}

BOOL PlayEnhMetaFile(HDC context, HENHMETAFILE handle, const RECT* area) {
    const auto metafile = objectOf<Metafile>(handle);
    return metafile && area && contextOf(context) && playMetafile(context, *metafile, *area);
}

BOOL DeleteEnhMetaFile(HENHMETAFILE handle) {
    // The lookup by type comes first, so handles of other kinds aren't deleted through this call.
    return objectOf<Metafile>(handle) && DeleteObject(handle);
}

HDC CreateEnhMetaFileW(HDC reference, LPCWSTR path, const RECT* frame, LPCWSTR description) {
    ensureGraphics();
    const auto like = contextOf(reference);
    // No reference is fine and means the screen; one that names no context is an error.
    if (reference && !like) return nullptr;
    auto context = std::make_shared<Context>(std::make_shared<Unseen>(like ? like->device : nullptr));
    // The recorder refers to the context, so the context has to exist first.
    context->recorder =
        std::make_unique<Recorder>(*context, frame, platform::viewOf(path), descriptionOf(description));
    return open(std::move(context));
}

HENHMETAFILE CloseEnhMetaFile(HDC handle) {
    const auto context = contextOf(handle);
    if (!context || !context->recorder) return nullptr;
    // Bytes and path are taken out before DeleteDC ends the recording context.
    auto data = context->recorder->finish();
    const std::u16string path = context->recorder->path();
    DeleteDC(handle);
    if (!path.empty()) {
        std::ofstream file(platform::hostPath(path), std::ios::binary);
        file.write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));
        // The context is already gone here, so after a failed write the caller has neither it nor
        // a metafile.
        if (!file.flush()) {
            SetLastError(ERROR_WRITE_FAULT);
            return nullptr;
        }
    }
    return openMetafile(std::move(data));
}
