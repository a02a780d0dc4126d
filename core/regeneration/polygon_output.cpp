/*
 * Cuts filled polygons and shaded triangles to what each viewport on the generation list shows,
 * and passes them on in logical coordinates. Corners go from the world to the display, are cut by
 * depth where the projection asks for it, then by the four sides of the sheet. Colours travel with
 * the corners, so a cut triangle keeps its shading. The extents are updated from the world
 * corners, before a viewport cuts anything away.
 */
#include "regeneration/polygon_output.h"

#include <array>

#include "base/old_globals.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// A corner as it is seen; colours change evenly along an edge.
struct Corner {
    ZrGePoint3d place;
    std::array<double, 3> colour{};

    // A share of 0 gives this corner and 1 the other. Colour values of 0 and 200 give 50 at a
    // share of 0.25.
    Corner between(const Corner& other, double share) const
    {
        Corner corner{place + (other.place - place) * share};
        for (std::size_t i = 0; i < colour.size(); ++i)
            corner.colour[i] = colour[i] + (other.colour[i] - colour[i]) * share;
        return corner;
    }
};
using Polygon = std::vector<Corner>;

// Keeps what lies on the positive side of a border; `distance` tells how far a point is inside.
template <class Distance> Polygon cutAt(const Polygon& polygon, const Distance& distance)
{
    // Goes once round the edges, the last one leading back to the first corner. Corners inside are
    // kept, and an edge that changes sides adds the point where it crosses. Distances of 3 and -1
    // give a share of 3 / 4, three quarters of the way along the edge. An empty polygon stays
    // empty.
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Corner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = distance(from.place), b = distance(to.place);
        if (a >= 0)
            kept.push_back(from);
        // One distance is negative and the other isn't, so the divisor can't be 0. A corner right
        // on the border may be added twice.
        if ((a < 0) != (b < 0))
            kept.push_back(from.between(to, a / (a - b)));
    }
    return kept;
}

Polygon cutTo(const DisplayRect& r, Polygon polygon)
{
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.x - r.xMin; });
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return r.xMax - p.x; });
    polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.y - r.yMin; });
    return cutAt(polygon, [&](const ZrGePoint3d& p) { return r.yMax - p.y; });
}

// What the viewport sees of a polygon of the world.
Polygon seenPart(Polygon polygon, const ZrViewport& viewport)
{
    const ViewProjection& projection = viewport.projection();
    for (Corner& corner : polygon)
        corner.place = projection.toDisplay(corner.place, false);
    // The depth cuts need the places before projection, so that step follows them. A greater z is
    // nearer: what stays lies between farthest and nearest.
    if (projection.clipsDepth()) {
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return projection.nearest() - p.z; });
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.z - projection.farthest(); });
        for (Corner& corner : polygon)
            corner.place = projection.projected(corner.place);
    }
    return cutTo(viewport.scale().sheet, std::move(polygon));
}

std::vector<int> logicalCorners(const ViewScale& scale, const Polygon& polygon)
{
    std::vector<int> corners;
    for (const Corner& each : polygon) {
        const ZrPoint<int> corner = scale.logical(each.place.x, each.place.y);
        corners.insert(corners.end(), {corner.x, corner.y});
    }
    return corners;
}

void fillWhole(const std::vector<ZrGePoint3d>& world)
{
    for (const ZrGePoint3d& point : world)
        updextents(point, point);
    for (ZrViewport* each = genlist; each; each = each->nextgen()) {
        if (each->regenMarks().isSuppressed)
            continue;
        // Each viewport starts from the world corners again, since seenPart changes the polygon it
        // is given.
        Polygon seen;
        for (const ZrGePoint3d& point : world)
            seen.push_back({point});
        fnewfill(logicalCorners(each->scale(), seenPart(std::move(seen), *each)), *each);
    }
}
} // namespace

void fillPolygon(const std::vector<ZrGePoint3d>& world)
{
    if (regenBoundaryList().empty()) {
        fillWhole(world);
        return;
    }
    // Clip boundaries can split the polygon, and each part is then filled by itself.
    for (const std::vector<ZrGePoint3d>& part : clippedPolygon(world))
        fillWhole(part);
}

void shadeTriangle(const ShadedCorner (&corners)[3])
{
    // The lowest byte comes first and is handed on as blue, the last as red: 0xFF8000 is split
    // into 0, 128 and 255.
    constexpr int shifts[] = {0, 8, 16};
    for (const ShadedCorner& corner : corners)
        updextents(corner.point, corner.point);
    for (ZrViewport* each = genlist; each; each = each->nextgen()) {
        if (each->regenMarks().isSuppressed)
            continue;
        Polygon seen;
        for (const ShadedCorner& corner : corners) {
            seen.push_back({corner.point});
            for (std::size_t i = 0; i < std::size(shifts); ++i)
                seen.back().colour[i] = corner.colour.word >> shifts[i] & 255;
        }
        seen = seenPart(std::move(seen), *each);
        std::vector<ComplexColor> colours;
        for (const Corner& corner : seen) {
            // Rounds to the nearest whole number: 127.4 becomes 127, and 127.5 becomes 128.
            const auto part = [&](std::size_t i) { return static_cast<int>(corner.colour[i] + 0.5); };
            colours.push_back(ComplexColor::rgb(part(2), part(1), part(0)));
        }
        // A triangle that lies wholly outside has no corners left, and nothing is sent.
        if (!seen.empty())
            rfvtakeGradient(logicalCorners(each->scale(), seen).data(), colours.data(),
                            static_cast<int>(seen.size()), *each);
    }
}
