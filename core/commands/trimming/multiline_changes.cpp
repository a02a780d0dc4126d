// TRIM and EXTEND on multilines: what becomes of their path becomes of them.
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbMline.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_changes.h"

namespace
{
std::unique_ptr<ZrDb3dPolyline> pathOf(const ZrDbMline& lines)
{
    ZrArray<ZrGePoint3d> points;
    for (int i = 0; i < lines.numVertices(); ++i)
        points.append(lines.vertexAt(i));
    return std::make_unique<ZrDb3dPolyline>(ZrDb3dPolyline::kNoFit, points, lines.closedMline());
}

std::unique_ptr<ZrDbMline> along(const ZrDbEntity& path, const ZrDbMline& source)
{
    std::unique_ptr<ZrDbMline> made(ZrDbMline::cast(source.clone()));
    made->setClosedMline(false);
    while (made->numVertices() > 0)
        made->removeLastSeg();
    const std::unique_ptr<ZrDbObjectIterator> walk(ZrDb3dPolyline::cast(&path)->vertexIterator());
    for (; !walk->done(); walk->step())
        if (const auto* const vertex = ZrDb3dPolylineVertex::cast(walk->entity()); vertex)
            made->appendSeg(vertex->position());
    return made;
}

ObjectChange followed(ObjectChange change, const ZrDbMline& source)
{
    for (std::unique_ptr<ZrDbEntity>& piece : change.pieces)
        piece = along(*piece, source);
    return change;
}
} // namespace

ObjectChange trimmed(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    return followed(trimmed(*pathOf(lines), id, place, edges, takesWhole), lines);
}

ObjectChange extended(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges)
{
    return followed(extended(*pathOf(lines), id, place, edges), lines);
}
