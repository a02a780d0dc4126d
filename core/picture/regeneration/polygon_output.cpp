/*
 * Brings filled polygons and shaded triangles from the world to the viewports. Both are first cut
 * at the clip boundaries, if there are some. For each viewport that sees the output, the parts are
 * then projected, cut at the depth planes and the sheet, and handed to the takers in logical
 * coordinates. Fills can take two other ways: an Output in force gets them as they are in the
 * world, and the faces that a viewport shows decide which parts of a fill are visible.
 */
#include "regeneration/polygon_output.h"

#include <algorithm>
#include <array>

#include "base/old_globals.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/RoundedFacets.h"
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
    // Blue, green and red from 0 to 255, in this order; they stay 0 where only the outline counts.
    std::array<double, 3> colour{};

    // A share of 0 gives this corner and 1 the other; at 0.25 a colour part between 100 and 200
    // becomes 125.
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
    // Goes round the edges once: corners inside are kept, and where an edge changes sides its
    // crossing is added. The result is a single polygon even if a hollow one falls apart; its
    // parts then hang together by edges along the border.
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Corner &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = distance(from.place), b = distance(to.place);
        if (a >= 0)
            kept.push_back(from);
        // The signs differ, so the divisor can't be 0: with a = 3 and b = -1 the crossing lies at
        // 0.75 of the edge. A corner exactly on the border comes out twice if its neighbour is
        // outside.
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

// What the clipping planes of the view leave of a polygon of the world, however far aside it lies.
Polygon partInDepth(Polygon polygon, const ViewProjection& projection)
{
    // The depth is compared with z as toDisplay gives it, where larger is nearer, so projected()
    // has to wait until both cuts are done.
    for (Corner& corner : polygon)
        corner.place = projection.toDisplay(corner.place, false);
    if (projection.clipsDepth()) {
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return projection.nearest() - p.z; });
        polygon = cutAt(polygon, [&](const ZrGePoint3d& p) { return p.z - projection.farthest(); });
        for (Corner& corner : polygon)
            corner.place = projection.projected(corner.place);
    }
    return polygon;
}

// What the viewport sees of it.
Polygon seenPart(Polygon polygon, const ZrViewport& viewport)
{
    // Depth goes first, because the borders of the sheet apply to projected places.
    return cutTo(viewport.scale().sheet, partInDepth(std::move(polygon), viewport.projection()));
}

std::vector<ZrGePoint3d> placesOf(const Polygon& polygon)
{
    std::vector<ZrGePoint3d> places;
    for (const Corner& each : polygon)
        places.push_back(each.place);
    return places;
}

std::vector<int> logicalCorners(const ViewScale& scale, const std::vector<ZrGePoint3d>& outline)
{
    std::vector<int> corners;
    for (const ZrGePoint3d& each : outline) {
        // Two numbers for each corner, x and then y; the takers are told the number of corners,
        // half the length of this list.
        const ZrPoint<int> corner = scale.logical(each.x, each.y);
        corners.insert(corners.end(), {corner.x, corner.y});
    }
    return corners;
}

bool isOpaque()
{
    return regenContext().traits().look().transparency.alpha() == opaque;
}

void fillBefore(const DepthPicture& faces, const DepthPicture::Outline& outline, ZrViewport& viewport)
{
    using enum DepthPicture::Fill;
    // The outline must be cut to the sheet already. Each part that the faces leave visible is a
    // fill of its own, and a fill that can be seen through asks for other parts than an opaque
    // one.
    for (const DepthPicture::Outline& part : faces.visibleParts(outline, isOpaque() ? Opaque : SeenThrough))
        rfvtakeFill(logicalCorners(viewport.scale(), part).data(), static_cast<int>(part.size()), viewport);
    // The tinted pixels come after the fills, so they must stay behind this loop.
    if (faces.keepsColours() && isOpaque())
        if (const auto tinted = faces.tintedWithin(outline))
            takeShown(*tinted, outline, viewport);
}

// Those faces show it already. Marks behind texts aren't among them: they would hide what is behind.
bool isAmong(const ShownFaces& faces)
{
    const ZrDbStub* const drawn = regenContext().innermost();
    // What is drawn without an object counts as one of the faces.
    return !drawn || faces.isBody(drawn);
}

void fillWhole(const std::vector<ZrGePoint3d>& world)
{
    // An Output gets the polygon uncut by any view, and neither the extents nor the viewports
    // learn of it.
    if (Output* const output = outputState().output)
        return output->face(world);
    // The extents grow by the points of the world, so what lies beyond the sheet counts too.
    for (const ZrGePoint3d& point : world)
        growObjectExtents(point, point);
    for (ZrViewport* const each : generationList()) {
        if (!outputState().isSeenIn(*each))
            continue;
        const ShownFaces* const faces = each->regenMarks().faces.get();
        if (faces && faces->keepsColours() && isAmong(*faces))
            continue;
        const std::vector<ZrGePoint3d> seen = seenOutline(world, *each);
        // While TextShownWhole is in force, the fill goes out whole, even where faces would hide
        // some of it.
        if (faces && !TextShownWhole::isInForce())
            fillBefore(*faces, seen, *each);
        else
            rfvtakeFill(logicalCorners(each->scale(), seen).data(), static_cast<int>(seen.size()), *each);
    }
}
} // namespace

// There may be more corners than before: a triangle with one corner beyond the sheet's border gets
// four. Nothing is left of what lies wholly outside.
std::vector<ZrGePoint3d> seenOutline(const std::vector<ZrGePoint3d>& world, const ZrViewport& viewport)
{
    Polygon outline;
    for (const ZrGePoint3d& point : world)
        outline.push_back({point});
    return placesOf(seenPart(std::move(outline), viewport));
}

// Unlike seenOutline this doesn't cut at the sheet. Mostly one pass does; the first point beyond a
// depth plane discards what was gathered and has the whole outline cut, since a cut needs both
// ends of an edge.
std::vector<ZrGePoint3d> outlineInDepth(std::span<const ZrGePoint3d> world, const ViewProjection& projection)
{
    std::vector<ZrGePoint3d> seen;
    seen.reserve(world.size());
    for (const ZrGePoint3d& point : world) {
        const ZrGePoint3d place = projection.toDisplay(point, false);
        if (place.z > projection.nearest() || place.z < projection.farthest()) { // seldom
            Polygon outline;
            for (const ZrGePoint3d& each : world)
                outline.push_back({each});
            return placesOf(partInDepth(std::move(outline), projection));
        }
        seen.push_back(projection.projected(place));
    }
    return seen;
}

bool coversLines(const ShownFaces& faces)
{
    return !isAmong(faces) && isOpaque();
}

void takeShown(const PixelsInPlace& shown, const std::vector<ZrGePoint3d>& outline, ZrViewport& viewport)
{
    constexpr int byAlpha = 2;
    const ViewScale& scale = viewport.scale();
    const DisplayRect& place = shown.place;
    const auto unit = [&](double way) { return way * scale.unitsPerDisplay; };
    // Measured from the lower left corner of the sheet: with 0.5 units per display step, a place
    // that begins 10 steps to its right has its left side at 5.
    const double left = unit(place.xMin - scale.sheet.xMin), right = unit(place.xMax - scale.sheet.xMin),
                 bottom = unit(place.yMin - scale.sheet.yMin), top = unit(place.yMax - scale.sheet.yMin);
    const ImageContours contours{{static_cast<int>(outline.size())}, logicalCorners(scale, outline)};
    // The colours are read as they lie in memory, so their layout must be that of ZrGiPixelBGRA32.
    const ZrGiImageBGRA32 image(static_cast<unsigned>(shown.pixels.width),
                                static_cast<unsigned>(shown.pixels.height),
                                reinterpret_cast<const ZrGiPixelBGRA32*>(shown.pixels.colours.data()));
    rfvtakeTransparentImage(image, {left, top, right, top, right, bottom, left, bottom}, byAlpha, true,
                            contours, viewport);
}

void fillPolygon(const std::vector<ZrGePoint3d>& world)
{
    if (regenBoundaryList().empty()) {
        fillWhole(world);
        return;
    }
    // What is bent falls into parts that hang together by an edge which leads there and back, as holes do on
    // theirs: once these are cut, nobody finds the parts again. Triangles stay whole.
    constexpr std::size_t triangle = 3;
    // Without an Output, and for triangles, the boundaries cut the polygon in one go below.
    if (outputState().output && world.size() > triangle) {
        RoundedFacets facets;
        facets.add(world, {});
        for (const RoundedFacets::Facet& each : facets.take())
            for (const std::vector<ZrGePoint3d>& part :
                 clippedPolygon({each.corners.begin(), each.corners.end()}))
                fillWhole(part);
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
    // The lowest byte comes first and the highest is left out: 0x00FF8000 gives 0, 128 and 255.
    return {corner.point,
            {static_cast<double>(word & 255), static_cast<double>(word >> 8 & 255),
             static_cast<double>(word >> 16 & 255)}};
}

ComplexColor colourOf(const Corner& corner)
{
    // Adding a half rounds to the nearest number, so 127.6 becomes 128. The parts are passed
    // backwards because red is stored last.
    const auto part = [&](std::size_t i) { return static_cast<int>(corner.colour[i] + 0.5); };
    return ComplexColor::rgb(part(2), part(1), part(0));
}

// A place in a triangle, with the colour that it has there.
Corner cornerIn(const Polygon& triangle, const ZrGePoint3d& place)
{
    const ZrGePoint3d &a = triangle[0].place, &b = triangle[1].place, &c = triangle[2].place;
    const ZrGeVector3d normal = (b - a).crossProduct(c - a);
    // This is the square of the normal's length. It is 0 for a triangle without area, which has no
    // shares to divide by, so the first corner's colour serves.
    const double area = normal.dotProduct(normal);
    Corner corner{place, triangle[0].colour};
    if (!(area > 0))
        return corner;
    // The shares of the second and third corner. With a = (0, 0), b = (4, 0), c = (0, 4) and the
    // place (1, 2), the normal is 16 long and the area 256: toB is 64 / 256 = 0.25 and toC 128 /
    // 256 = 0.5. The first corner has the rest, 0.25.
    const double toB = (place - a).crossProduct(c - a).dotProduct(normal) / area;
    const double toC = (b - a).crossProduct(place - a).dotProduct(normal) / area;
    for (std::size_t i = 0; i < corner.colour.size(); ++i)
        corner.colour[i] += toB * (triangle[1].colour[i] - triangle[0].colour[i]) +
                            toC * (triangle[2].colour[i] - triangle[0].colour[i]);
    return corner;
}

// Shaded parts go straight to the viewports, without asking an Output or the shown faces.
void shadeWhole(const Polygon& world)
{
    for (const Corner& corner : world)
        growObjectExtents(corner.place, corner.place);
    for (ZrViewport* const each : generationList()) {
        if (!outputState().isSeenIn(*each))
            continue;
        const Polygon seen = seenPart(world, *each);
        // One colour for each corner in the same order, made after the cuts, since these add
        // corners and drop others.
        std::vector<ComplexColor> colours;
        for (const Corner& corner : seen)
            colours.push_back(colourOf(corner));
        if (!seen.empty())
            rfvtakeGradient(logicalCorners(each->scale(), placesOf(seen)).data(), colours.data(),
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
    // Clipping gives back places alone, so each corner's colour is worked out anew from the whole
    // triangle. That keeps the shading the same on both sides of a cut.
    for (const std::vector<ZrGePoint3d>& part :
         clippedPolygon({corners[0].point, corners[1].point, corners[2].point})) {
        Polygon shaded;
        for (const ZrGePoint3d& place : part)
            shaded.push_back(cornerIn(triangle, place));
        shadeWhole(shaded);
    }
}
