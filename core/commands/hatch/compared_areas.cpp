/*
 * Compares areas of hatches: whether a place is filled, whether two outlines run along each other,
 * how much area two sets of loops share. For questions of shape, loops become polygons, mostly
 * with a fineness taken from their size, so that tolerances grow with the hatch. FilledPlaces
 * indexes its polygons once for many questions about places, while the free functions build theirs
 * at each call. Other tests go by the source objects of the loops instead of their shape.
 */
#include "hatch/compared_areas.h"

#include "database/ZrDbHatch.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "geometry/samples.h"

FilledPlaces::FilledPlaces(const std::vector<ZrDbHatchLoop>& loops, double fineness)
{
    std::vector<zr::FlatBox> boxes;
    for (const ZrDbHatchLoop& loop : loops) {
        Outline outline = loop.outline(fineness);
        // An empty outline is left out of both lists, so that box i belongs to ring i; the lookups
        // rest on that.
        if (outline.empty())
            continue;
        zr::FlatBox& box = boxes.emplace_back(zr::FlatBox{outline[0], outline[0]});
        for (const ZrGePoint2d& corner : outline)
            box.extend({corner, corner});
        m_rings.push_back({IndexedOutline(std::move(outline)), (loop.type & ZrDbHatch::kTextbox) != 0});
    }
    m_boxes = zr::BoxTree(std::move(boxes));
}

FilledPlaces filledPlacesOf(const ZrDbImpHatch& hatch)
{
    ZrGePoint2d low, high;
    hatch.getGeomExtents2d(low, high);
    std::vector<ZrDbHatchLoop> loops;
    for (const ZrDbImpHatch::Shown& each : hatch.shownLoops())
        loops.push_back(*each.loop);
    // A hundred-thousandth of the diagonal: 1000 units across give a fineness of 0.01.
    return {loops, low.distanceTo(high) * 1e-5};
}

bool FilledPlaces::holds(ZrGePoint2d place) const
{
    bool isFilled = false, isInText = false;
    m_boxes.visit({place, place}, [&](std::size_t ring) {
        // Each ring around the place flips isFilled, so a place inside an outline and its hole
        // ends up false. Text boxes don't flip it: one around the place leaves it unfilled,
        // whatever the others say.
        if (m_rings[ring].outline.contains(place))
            m_rings[ring].isText ? isInText = true : isFilled = !isFilled;
    });
    return isFilled && !isInText;
}

bool FilledPlaces::ends(ZrGePoint2d place, double width) const
{
    zr::FlatBox near{place, place};
    near.swell(width);
    bool isAtEdge = false;
    m_boxes.visit(
        near, [&](std::size_t ring) { isAtEdge = isAtEdge || m_rings[ring].outline.isOnEdge(place, width); });
    return isAtEdge;
}

// Diagonal of the first loop's box; the part needs at least one loop.
double sizeOf(const ZrDbImpHatch::Part& part)
{
    ZrGePoint2d min, max;
    part.loops.front().box().getMinMaxPoints(min, max);
    return min.distanceTo(max);
}

zr::FlatBox boxOf(const ZrDbHatchLoop& loop)
{
    zr::FlatBox box;
    loop.box().getMinMaxPoints(box.min, box.max);
    return box;
}

Outline outlineOf(const ZrDbHatchLoop& loop)
{
    return loop.outline(outlineWidth * sizeOf({{loop}, {}}));
}

std::vector<Sample> samplesAlong(const Outline& outline, int count, std::size_t most)
{
    double length = 0;
    for (std::size_t i = 0; i < outline.size(); ++i)
        length += outline[i].distanceTo(outline[(i + 1) % outline.size()]);
    std::vector<Sample> samples;
    // Starts half a step in: for a length of 100 and a count of 4 the samples lie at 12.5, 37.5,
    // 62.5 and 87.5. Edges without length take none, so nothing is divided by zero.
    double passed = 0, next = length / count / 2;
    for (std::size_t i = 0; i < outline.size() && samples.size() < most; ++i) {
        const ZrGeVector2d edge = outline[(i + 1) % outline.size()] - outline[i];
        for (; next < passed + edge.length() && samples.size() < most; next += length / count)
            samples.push_back({outline[i] + edge * ((next - passed) / edge.length()), edge});
        passed += edge.length();
    }
    return samples;
}

double filledArea(std::vector<ZrDbHatchLoop> loops)
{
    ZrDbHatch hatch;
    hatch.impHatch()->loops = std::move(loops);
    return hatch.impHatch()->area();
}

// What lies in both, an even number of loops surrounds: it isn't filled.
double areaInBoth(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others)
{
    std::vector<ZrDbHatchLoop> all = some;
    all.insert(all.end(), others.begin(), others.end());
    // With areas of 100 and 80 that share 30, all loops together fill 70 + 50 = 120, and (100 + 80
    // - 120) / 2 = 30.
    return (filledArea(some) + filledArea(others) - filledArea(std::move(all))) / 2;
}

static bool runsAlong(const ZrDbHatchLoop& loop, const ZrDbHatchLoop& other)
{
    const double width = outlineWidth * sizeOf({{loop}, {}});
    const IndexedOutline edge(other.outline(width / 4));
    for (std::size_t i = 0; i < loop.count(); ++i)
        if (const ZrDbHatchLoop::Curve piece = loop.piece(i)) {
            const ZrGeInterval all = piece->interval();
            if (edge.isOnEdge(piece->evalPoint((all.lowerBound() + all.upperBound()) / 2), width))
                return true;
        }
    return false;
}

static zr::FlatBox boxOfOutline(const Outline& outline)
{
    zr::FlatBox box{outline.front(), outline.front()};
    for (const ZrGePoint2d corner : outline)
        box.extend({corner, corner});
    return box;
}

bool areSame(const Outline& one, const Outline& other, double width)
{
    if (one.empty() || other.empty())
        return false;
    zr::FlatBox near = boxOfOutline(other);
    near.swell(width);
    if (!near.meets(boxOfOutline(one))) // nearly all, where thousands are compared
        return false;
    constexpr double whole = 0.99;
    constexpr int samples = 200;
    const auto runsAlong = [=](const Outline& outline, const Outline& edge) {
        const IndexedOutline indexed(edge);
        const auto met = std::ranges::count_if(
            samplesAlong(outline, samples), [&](ZrGePoint2d place) { return indexed.isOnEdge(place, width); },
            &Sample::place);
        // 198 of 200 samples are enough, 197 are not. An outline without length gives no samples
        // and so doesn't match.
        return static_cast<double>(met) / samples >= whole;
    };
    // Asked both ways, as an outline can lie wholly along another that has further edges of its
    // own.
    return runsAlong(one, other) && runsAlong(other, one);
}

bool hasObject(const std::vector<ZrDbHatchLoop>& loops, ZrDbObjectId id)
{
    return std::ranges::any_of(loops, [=](const ZrDbHatchLoop& loop) { return loop.sources.contains(id); });
}

void boundByThoseAlong(ZrDbHatchLoop& loop, const std::vector<ZrDbHatchLoop>& others)
{
    // Sources added here count for the next loop at once: one whose objects are all in by then, or
    // that has none, is skipped.
    for (const ZrDbHatchLoop& each : others)
        if (!isAmong(each, {loop}) && runsAlong(loop, each))
            loop.sources.append(each.sources);
}

bool isAmong(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& loops)
{
    // All sources have to be in one and the same loop. A hole without sources is among any loop,
    // but not in an empty list.
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        return std::ranges::all_of(hole.sources, [&](ZrDbObjectId id) { return loop.sources.contains(id); });
    });
}

bool coincide(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    ZrGePoint2d min, max, otherMin, otherMax;
    one.box().getMinMaxPoints(min, max);
    other.box().getMinMaxPoints(otherMin, otherMax);
    const double width = outlineWidth * min.distanceTo(max);
    return min.distanceTo(otherMin) <= width && max.distanceTo(otherMax) <= width &&
           areSame(one.outline(width / 4), other.outline(width / 4), width);
}

std::vector<std::size_t> lostAreaAt(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place)
{
    for (const ZrDbHatchLoop& outer : loops) {
        const Outline outline = outlineOf(outer);
        if (!outer.isOutline() || !outer.sources.isEmpty() || !zr::contains(outline, place))
            continue;
        std::vector<std::size_t> area;
        // The outer loop is recognised by its address, as its start lies on its own edge and not
        // surely inside.
        for (std::size_t i = 0; i < loops.size(); ++i)
            if (&loops[i] == &outer || zr::contains(outline, loops[i].start()))
                area.push_back(i);
        // An area that takes in all loops is passed over, so the result is either a true part of
        // the hatch or empty.
        if (area.size() < loops.size())
            return area;
    }
    return {};
}
