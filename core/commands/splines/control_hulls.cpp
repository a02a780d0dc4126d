// CVSHOW and CVHIDE: the control points of splines and surfaces are seen, or not.
#include "application/say.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpline.h"
#include "modeler/spline_surface.h"
#include "questions/questions.h"
#include "splines/message_names.h"
#include "splines/splines.h"
#include "surfaces/bodies.h"

// False: it has none, or lies on a locked layer.
static bool showHull(ZrDbObjectId id, bool shows)
{
    const ZrRxClass* const kind = id.objectClass();
    if (!kind || !(kind->isDerivedFrom(ZrDbSpline::desc()) || kind->isDerivedFrom(ZrDbNurbSurface::desc())))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const auto change = [&](auto* object) {
        return object && (object->showsHull() == shows ||
                          (object->upgradeOpen() == Zorv::eOk && object->showHull(shows) == Zorv::eOk));
    };
    return change(ZrDbSpline::cast(entity.object())) || change(ZrDbNurbSurface::cast(entity.object()));
}

void ccCVSHOW()
{
    int shown = 0, others = 0;
    for (const ZrDbObjectId id : askObjects(Message::AskToShowPoints))
        ++(showHull(id, true) ? shown : others);
    if (others > 0)
        sayOfRest(shown > 0, Message::SomeHaveNoPoints, others);
    if (shown > 0)
        say(Message::PointsShown, shown);
}

// Of all objects in the space that is worked in.
void ccCVHIDE()
{
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true))
        showHull(stub, false);
}
