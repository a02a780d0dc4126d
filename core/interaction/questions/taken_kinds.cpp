#include "questions/taken_kinds.h"

#include "database/body_extensions.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbSolid.h"
#include "geometry/composite.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/solid.h"
#include "modeler/surface.h"

bool ObjectKind::curve(ZrDbObjectId object)
{
    return isOneOf<ZrDbCurve>(object);
}

template <class... Extensions> static bool hasOneOf(ZrDbObjectId object)
{
    return (extensionOf<Extensions>(object) || ...);
}

bool ObjectKind::body(ZrDbObjectId object)
{
    return isOneOf<ZrDb3dSolid, ZrDbSurface, ZrDbSubDMesh, ZrDbRegion>(object) ||
           hasOneOf<ZrDbUnionPE, ZrDbIntersectPE, ZrDbSubtractPE, ZrDbSlicePE, ZrDbImprintPE,
                    ZrDbComputeVolumePE>(object);
}

bool ObjectKind::curveOrBody(ZrDbObjectId object)
{
    return isOneOf<ZrDbCurve>(object) || body(object);
}

bool ObjectKind::figure(ZrDbObjectId object)
{
    return curveOrBody(object) ||
           isOneOf<ZrDbPoint, ZrDbFace, ZrDbFilledArea, ZrDbPolygonMesh, ZrDbPolyFaceMesh>(object);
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
