#include "regeneration/polygon_output.h"

#include <array>

#include "base/old_globals.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int opaque = 255;

// A corner as it is seen; colours change evenly along an edge.
struct Corner {
    ZrGePoint3d place;
    std::array<double, 3> colour{};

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
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Corner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = distance(from.place), b = distance(to.place);
        if (a >= 0)
            kept.push_back(from);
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

void fillBefore(const DepthPicture& faces, const Polygon& seen, ZrViewport& viewport)
{
    DepthPicture::Outline outline;
    for (const Corner& corner : seen)
        outline.push_back(corner.place);
    for (const DepthPicture::Outline& part : faces.visibleParts(outline)) {
        std::vector<int> corners;
        for (const ZrGePoint3d& each : part) {
            const ZrPoint<int> corner = viewport.scale().logical(each.x, each.y);
            corners.insert(corners.end(), {corner.x, corner.y});
        }
        rfvtakeFill(corners.data(), static_cast<int>(part.size()), viewport);
    }
}

// Faces and fills are painted first, and all lines over them. What a flat drawing has filled hides those
// lines that were drawn before it, though.
bool hidesLines(const ShownFaces& faces)
{
    const ZrGiContextImp& context = regenContext();
    const ZrDbStub* const drawn = context.innermost();
    return drawn && !faces.isBody(drawn) && context.traits().look().transparency.alpha() == opaque;
}

void fillWhole(const std::vector<ZrGePoint3d>& world)
{
    if (Output* const output = outputState().output)
        return output->face(world);
    for (const ZrGePoint3d& point : world)
        growObjectExtents(point, point);
    for (ZrViewport* const each : generationList()) {
        if (!outputState().isSeenIn(*each))
            continue;
        Polygon seen;
        for (const ZrGePoint3d& point : world)
            seen.push_back({point});
        const Polygon part = seenPart(std::move(seen), *each);
        const ShownFaces* const faces = each->regenMarks().faces.get();
        if (faces && faces->keepsColours() && !hidesLines(*faces))
            continue; // it is among them
        if (faces && !TextShownWhole::isInForce())
            fillBefore(*faces, part, *each);
        else
            rfvtakeFill(logicalCorners(each->scale(), part).data(), static_cast<int>(part.size()), *each);
    }
}
} // namespace

void fillPolygon(const std::vector<ZrGePoint3d>& world)
{
    if (regenBoundaryList().empty()) {
        fillWhole(world);
        return;
    }
    for (const std::vector<ZrGePoint3d>& part : clippedPolygon(world))
        fillWhole(part);
}

namespace
{
Corner cornerOf(const ShadedCorner& corner)
{
    const std::uint32_t word = corner.colour.word;
    return {corner.point,
            {static_cast<double>(word & 255), static_cast<double>(word >> 8 & 255),
             static_cast<double>(word >> 16 & 255)}};
}

ComplexColor colourOf(const Corner& corner)
{
    const auto part = [&](std::size_t i) { return static_cast<int>(corner.colour[i] + 0.5); };
    return ComplexColor::rgb(part(2), part(1), part(0));
}

// A place in a triangle, with the colour that it has there.
Corner cornerIn(const Polygon& triangle, const ZrGePoint3d& place)
{
    const ZrGePoint3d &a = triangle[0].place, &b = triangle[1].place, &c = triangle[2].place;
    const ZrGeVector3d normal = (b - a).crossProduct(c - a);
    const double area = normal.dotProduct(normal);
    Corner corner{place, triangle[0].colour};
    if (!(area > 0))
        return corner;
    const double toB = (place - a).crossProduct(c - a).dotProduct(normal) / area;
    const double toC = (b - a).crossProduct(place - a).dotProduct(normal) / area;
    for (std::size_t i = 0; i < corner.colour.size(); ++i)
        corner.colour[i] += toB * (triangle[1].colour[i] - triangle[0].colour[i]) +
                            toC * (triangle[2].colour[i] - triangle[0].colour[i]);
    return corner;
}

void shadeWhole(const Polygon& world)
{
    for (const Corner& corner : world)
        growObjectExtents(corner.place, corner.place);
    for (ZrViewport* const each : generationList()) {
        if (!outputState().isSeenIn(*each))
            continue;
        const Polygon seen = seenPart(world, *each);
        std::vector<ComplexColor> colours;
        for (const Corner& corner : seen)
            colours.push_back(colourOf(corner));
        if (!seen.empty())
            rfvtakeGradient(logicalCorners(each->scale(), seen).data(), colours.data(),
                            static_cast<int>(seen.size()), *each);
    }
}
} // namespace

void shadeTriangle(const ShadedCorner (&corners)[3])
{
    const Polygon triangle{cornerOf(corners[0]), cornerOf(corners[1]), cornerOf(corners[2])};
    if (regenBoundaryList().empty()) {
        shadeWhole(triangle);
        return;
    }
    for (const std::vector<ZrGePoint3d>& part :
         clippedPolygon({corners[0].point, corners[1].point, corners[2].point})) {
        Polygon shaded;
        for (const ZrGePoint3d& place : part)
            shaded.push_back(cornerIn(triangle, place));
        shadeWhole(shaded);
    }
}
