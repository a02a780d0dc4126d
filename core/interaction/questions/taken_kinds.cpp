#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbRay.h"
#include "geometry/composite.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "runtime/ZrRxClass.h"

// They needn't be open for that.
template <class... Kinds> static bool isOneOf(ZrDbObjectId object)
{
    const ZrRxClass* const kind = object.objectClass();
    return kind && (kind->isDerivedFrom(Kinds::desc()) || ...);
}

bool ObjectKind::curve(ZrDbObjectId object)
{
    return isOneOf<ZrDbCurve>(object);
}

bool ObjectKind::curveOrBody(ZrDbObjectId object)
{
    return isOneOf<ZrDbCurve, ZrDb3dSolid, ZrDbSurface, ZrDbSubDMesh, ZrDbRegion>(object);
}

bool ObjectKind::curveOrPoint(ZrDbObjectId object)
{
    return isOneOf<ZrDbCurve, ZrDbPoint>(object);
}

bool ObjectKind::multiline(ZrDbObjectId object)
{
    return isOneOf<ZrDbMline>(object);
}

bool ObjectKind::hatch(ZrDbObjectId object)
{
    return isOneOf<ZrDbHatch>(object);
}

bool ObjectKind::flatOrBody(ZrDbObjectId object)
{
    return hatch(object) || (curveOrBody(object) && !isOneOf<ZrDbLine, ZrDbEndlessLine>(object));
}

bool ObjectKind::any(ZrDbObjectId)
{
    return true;
}

bool ObjectKind::chain(ZrDbObjectId object)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(object);
    const std::unique_ptr<ZrGeCurve3d> shape(curve ? curve->toGeCurve() : nullptr);
    return shape && piecesOf(*shape).size() > 1;
}
