#include "modules/prompts/input_state.h"

#include <bit>

#include "base/old_globals.h"
#include "base/snap_records.h"
#include "coordinates/status_line.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "requests/DocumentInput.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "variables/asymb.h"

namespace
{

int additionalDragFlags = 0;
bool mouseUpEndsGripDrag = false;
bool hidesOriginals = false;

} // namespace

int zredGetDragAdditionalControlFlags()
{
    return additionalDragFlags;
}

void zredSetDragAdditionalControlFlags(int flags)
{
    additionalDragFlags = flags;
}

bool zredGetMouseUpEndsGripDrag()
{
    return mouseUpEndsGripDrag;
}

void zredSetMouseUpEndsGripDrag(bool ends)
{
    mouseUpEndsGripDrag = ends;
}

bool zredGetHideOrginialsDuringGripDrag()
{
    return hidesOriginals;
}

void zredSetHideOrginialsDuringGripDrag(bool hide)
{
    hidesOriginals = hide;
}
