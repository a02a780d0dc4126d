#include "surfaces/bodies.h"

#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/surface.h"
#include "variables/system_variables.h"

bool addBody(const zr::SharedShape& shape)
{
    if (!shape)
        return false;
    std::unique_ptr<ZrDbShapedEntity> body;
    if (shape->isSolid())
        body = std::make_unique<ZrDb3dSolid>();
    else
        body = std::make_unique<ZrDbSurface>();
    return body->setShape(shape) == Zorv::eOk && addToDrawing(std::move(body));
}

void eraseSource(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbEntity> source(id, ZrDb::kForWrite);
        source && getSysVarInt(L"DELOBJ", 1) != 0)
        source->erase();
}
