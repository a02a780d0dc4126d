#include "panels/property_preview.h"

#include "dragging/live_preview.h"
#include "panels/ZrDataItemHost.h"
#include "panels/ZrDiContext.h"
#include "runtime/ZrRxMember.h"
#include "selection/pick_first.h"
#include "variables/system_variables.h"

void previewProperty(ZrDiContext* context, const ZrRxProperty& property, const ZrRxValue& value)
{
    if (!getSysVarInt(L"PROPERTYPREVIEW", 0) || !hasPickedFirst())
        return;
    constexpr bool manual = true;
    ZrEdLivePreview preview(nullptr, manual);
    preview.abortAll(); // of the values before, only the last one counts
    preview.queueAction([=, &property] { return property.setValue(context, value); });
}

void endPropertyPreview()
{
    ZrEdLivePreview(nullptr, true).abortAll();
    if (!zredIsLivePreviewStarted())
        return;
    endLivePreview();
    zredUpdateDataItems(true); // panels show what is so
}
