/*
 * Tells whether an entity is a polyline with width, and whether it is bent as well: a ZrDbPolyline
 * answers itself, a ZrDb2dPolyline through its drawn polyline, and other entities give false.
 */
#include "database/wide_lines.h"

#include <memory>

#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbPolyline.h"

template <class Question> static bool ask(const ZrDbEntity& entity, const Question& question)
{
    if (const auto* const light = ZrDbPolyline::cast(&entity))
        return question(*light);
    const auto* const heavy = ZrDb2dPolyline::cast(&entity);
    return heavy && question(*heavy->drawnPolyline());
}

bool zrdbIsWide(const ZrDbEntity& entity)
{
    return ask(entity, [](const ZrDbPolyline& line) { return line.hasWidth(); });
}

bool zrdbIsWide(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // An id that opens no entity counts as not wide.
    return entity && zrdbIsWide(*entity);
}

bool zrdbIsWideAndBent(const ZrDbEntity& entity)
{
    return ask(entity, [](const ZrDbPolyline& line) { return line.hasWidth() && line.isBent(); });
}
