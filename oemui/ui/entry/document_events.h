// The dialogs that a document may need once its printing has begun: under which name the job is stored at the
// printer, and how to put the paper back for the second sides. The rendering side of the driver knows which.
#pragma once

#include <prcomoem.h>

/// Lists the events that the plug-in wants to hear of. As many as the caller has room for are written.
void fillEventFilter(void* filter, ULONG bytes);

/// Asks the rendering side and shows what it wants shown. `input` is that of DOCUMENTEVENT_STARTDOCPOST.
void showStartDocDialogs(HANDLE printer, IPrintCoreHelper* core, HDC context, const void* input,
                         ULONG inputBytes);
