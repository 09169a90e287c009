/*
 * Shows the preview for a job and returns whether the user chose to print.
 */
#include "preview_dialog.h"

PLATFORM_EXPORT BOOL BDisplayZVPrintPreview(PreviewBlock block) {
    return PreviewDialog(block).run();
}
