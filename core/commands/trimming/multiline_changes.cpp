// TRIM and EXTEND on multilines: what becomes of their path becomes of them.
#include <cmath>
#include <optional>

#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMline.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_changes.h"
#include "trimming/private/TrimEdges.h"

namespace
{
// Turns the multiline's path into a 3D polyline, lets the polyline versions of trimming and
// extending work on that, and builds a multiline again along each piece they return. pathOf()
// gives the polyline, followed() rebuilds the pieces, and endBeside() tells runAlong() how far
// each single line of the multiline goes past or stops short of the path's end, so that lines
// beside the path reach a slanting edge too.
std::unique_ptr<ZrDb3dPolyline> pathOf(const ZrDbMline& lines)
{
    ZrArray<ZrGePoint3d> points;
    for (int i = 0; i < lines.numVertices(); ++i)
        points.append(lines.vertexAt(i));
    return std::make_unique<ZrDb3dPolyline>(ZrDb3dPolyline::kNoFit, points, lines.closedMline());
}

// How much farther than the path a line runs at its new end, up to what cut the path there. Where it ends at
// another multiline the user says how they join.
double endBeside(const ZrGePoint3d& end, const ZrGeVector3d& aside, const ZrGeVector3d& outwards,
                 const TrimEdges& edges, ZrDbObjectId id)
{
    constexpr double little = 1.0 / 64, steepest = 8;
    const double width = aside.length();
    if (width <= ZrGeContext::gTol.equalPoint() || !edges.multilineAt(end, id).isNull())
        return 0;
    // Looks for a cut on a short line along outwards, beside the end by a share of aside. Params
    // count from the line's start, so param - reach is the distance from its middle; this needs
    // outwards to have length 1.
    const auto meets = [&](double share, double expected, double reach) {
        const ZrGePoint3d middle = end + aside * share + outwards * expected;
        const ZrDbLine line(middle - outwards * reach, middle + outwards * reach);
        std::optional<double> nearest;
        for (const double param : edges.cutsOf(line, id).params)
            if (const double off = param - reach; !nearest || std::abs(off) < std::abs(*nearest))
                nearest = off;
        return nearest ? std::optional(expected + *nearest) : std::nullopt;
    };
    // First a look just beside the path, to see how the edge slants. With a width of 16 this is
    // 0.25 aside, searched 2 to either way; a 45 degree edge gives 0.25, so straight becomes 16.
    const std::optional<double> beginning = meets(little, 0, steepest * width * little);
    if (!beginning)
        return 0;
    const double straight = *beginning / little;
    // At the full width the edge itself counts if it is found near there; otherwise its slant is
    // carried on.
    return meets(1, straight, width / 2).value_or(straight);
}

ObjectChange followed(ObjectChange change, const ZrDbMline& source, const TrimEdges& edges, ZrDbObjectId id)
{
    const auto endOfLine = [&](const ZrGePoint3d& end, const ZrGeVector3d& aside,
                               const ZrGeVector3d& outwards) {
        return endBeside(end, aside, outwards, edges, id);
    };
    for (std::unique_ptr<ZrDbEntity>& piece : change.pieces) {
        ZrArray<ZrGePoint3d> path;
        const std::unique_ptr<ZrDbObjectIterator> walk(ZrDb3dPolyline::cast(piece.get())->vertexIterator());
        for (; !walk->done(); walk->step())
            if (const auto* const vertex = ZrDb3dPolylineVertex::cast(walk->entity()); vertex)
                path.append(vertex->position());
        // A clone keeps what the path doesn't tell; runAlong() then gives it the new path.
        std::unique_ptr<ZrDbMline> made(ZrDbMline::cast(source.clone()));
        made->runAlong(path, endOfLine);
        piece = std::move(made);
    }
    return change;
}
} // namespace

ObjectChange trimmed(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    return followed(trimmed(*pathOf(lines), id, place, edges, takesWhole), lines, edges, id);
}

ObjectChange extended(const ZrDbMline& lines, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges)
{
    return followed(extended(*pathOf(lines), id, place, edges), lines, edges, id);
}
