// Previews that are still to come, as if nobody used them.
#include "dragging/drag_hooks.h"
#include "dragging/live_preview.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(AssocDraggerParams, L"ZrRxObject", zrrxInstantiateClass<AssocDraggerParams>)

bool zredIsLivePreviewStarted()
{
    return false;
}
bool zredIsLivePreviewStarted(const ZrApDocument*)
{
    return false;
}
bool zredIsLivePreviewRecording()
{
    return false;
}
bool zredIsLivePreviewRecording(const ZrApDocument*)
{
    return false;
}
bool zredIsLivePreviewEnabled(const ZrApDocument* document)
{
    return document != nullptr;
}
