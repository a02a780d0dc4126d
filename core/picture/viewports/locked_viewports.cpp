/*
 * Tells whether a viewport sits on a locked layer, and if so shows the message and sets ol_errno
 * before it returns true.
 */
#include "viewports/locked_viewports.h"

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "variables/asymb.h"
#include "viewports/message_names.h"
#include "viewports/ZrViewport.h"

bool keepsItsLook(const ZrViewport& viewport)
{
    // A viewport that isn't floating gets a null id here, so no layer is found and nothing counts
    // as locked.
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport.isFloating() ? viewport.vportEntityId()
                                                                       : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    if (!layer || !layer->isLocked())
        return false;
    sayLine(Message::ViewportIsOnLockedLayer);
    ol_errno = VariableError::NotNow; // for whoever sets a variable
    return true;
}
