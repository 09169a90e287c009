// Any bytes as a metafile: playing them must end, and touch nothing that isn't theirs.
#include <winuser.h>

#include <cstdint>
#include <cstdlib>

#include "kernel/machine.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    platform::useMachineFolder({});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const HENHMETAFILE metafile = SetEnhMetaFileBits(static_cast<UINT>(size), data);
    // Tells the fuzzer not to keep this input in its corpus, as there is nothing to play.
    if (!metafile) return -1;
    const HDC dc = CreateCompatibleDC(nullptr);
    // A new memory DC has a bitmap of a single pixel, so drawing needs one as large as the area.
    const HBITMAP bitmap = CreateBitmap(200, 150, 1, 32, nullptr);
    const HGDIOBJ old = SelectObject(dc, bitmap);
    const RECT area = {0, 0, 200, 150};
    PlayEnhMetaFile(dc, metafile, &area);
    // A bitmap can't be deleted while a DC has it selected, so the old one goes back first.
    SelectObject(dc, old);
    DeleteObject(bitmap);
    DeleteDC(dc);
    DeleteEnhMetaFile(metafile);
    return 0;
}
