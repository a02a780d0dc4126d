/*
 * Tells kinds of object apart by their class, and chains by the number of pieces in their shape.
 */
#include "questions/taken_kinds.h"

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMline.h"
#include "geometry/composite.h"

bool ObjectKind::multiline(ZrDbObjectId object)
{
    return isOneOf<ZrDbMline>(object);
}

bool ObjectKind::hatch(ZrDbObjectId object)
{
    return isOneOf<ZrDbHatch>(object);
}

bool ObjectKind::any(ZrDbObjectId)
{
    return true;
}

bool ObjectKind::chain(ZrDbObjectId object)
{
    // What doesn't open as a curve, or yields no shape, is no chain; neither is a shape of one
    // piece.
    const ZrDbObjectPointer<ZrDbCurve> curve(object);
    const std::unique_ptr<ZrGeCurve3d> shape(curve ? curve->toGeCurve() : nullptr);
    return shape && piecesOf(*shape).size() > 1;
}
