#include "preview_dialog.h"

extern "C" __attribute__((visibility("default"))) BOOL BDisplayZVPrintPreview(PreviewBlock block) {
    return PreviewDialog(block).run();
}
