/*
 * Passes a document event to the plug-in's second interface, when there is one, and turns its
 * HRESULT into a DOCUMENTEVENT answer.
 */
#include "drivercore/document_plugin.h"

namespace platform::drivercore {

int DocumentPlugin::tell(HDC context, int event, ULONG inBytes, PVOID in, ULONG outBytes, PVOID out) const {
    if (!plugin_ || !plugin_->second()) return DOCUMENTEVENT_UNSUPPORTED;
    // Preset, so success without an answer written counts as unsupported.
    int answer = DOCUMENTEVENT_UNSUPPORTED;
    const HRESULT result = plugin_->second()->DocumentEvent(printer_.handle, context, event, inBytes, in,
                                                            outBytes, out, &answer);
    if (result == E_NOTIMPL) return DOCUMENTEVENT_UNSUPPORTED;
    return SUCCEEDED(result) ? answer : DOCUMENTEVENT_FAILURE;
}

}  // namespace platform::drivercore
