/*
 * Compares loops and objects by place, to tell which part of a hatch has lost its boundary and
 * which objects were drawn where erased ones had been. Tolerances mostly grow with the size of
 * what is compared, as outlineWidth times a diagonal. For drawnAgain, ErasedObjects first opens
 * the erased objects and notes their boxes, then each candidate is held against them by a test
 * that suits its kind: endless line, curve, or something else.
 */
#include "hatch/lost_areas.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbRay.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"

bool coincide(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    ZrGePoint2d min, max, otherMin, otherMax;
    // The corners of the boxes are compared first, which spares most differing pairs the outlines.
    // The width comes from the first loop alone: a box of 30 by 40 gives 50 times outlineWidth.
    one.box().getMinMaxPoints(min, max);
    other.box().getMinMaxPoints(otherMin, otherMax);
    const double width = outlineWidth * min.distanceTo(max);
    return min.distanceTo(otherMin) <= width && max.distanceTo(otherMax) <= width &&
           areSame(one.outline(width / 4), other.outline(width / 4), width);
}

// Returns indices into loops: an outline without sources around the place, and the loops that
// start inside it. With such an outline at 0, an island in it at 1 and another area at 2, the
// answer is 0 and 1. If the area would take in every loop, the search goes on, and the result is
// empty when no outline fits.
std::vector<std::size_t> lostAreaAt(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place)
{
    for (const ZrDbHatchLoop& outer : loops) {
        const Outline outline = outer.outline(outlineWidth * sizeOf({{outer}, {}}));
        if (!outer.isOutline() || !outer.sources.isEmpty() || !zr::contains(outline, place))
            continue;
        std::vector<std::size_t> area;
        for (std::size_t i = 0; i < loops.size(); ++i)
            if (&loops[i] == &outer || zr::contains(outline, loops[i].start()))
                area.push_back(i);
        if (area.size() < loops.size())
            return area;
    }
    return {};
}

namespace
{
// They have no box that could be compared.
bool isSameEndlessLine(const ZrDbEntity& one, const ZrDbEntity& other)
{
    constexpr double near = 1e-8;
    const auto *const line = ZrDbEndlessLine::cast(&one), *const otherLine = ZrDbEndlessLine::cast(&other);
    const auto liesOn = [&](const ZrDbEndlessLine& each, const ZrDbEndlessLine& whole) {
        // Two points settle a straight line. The caller asks both ways, because a ray that starts
        // farther along another lies wholly on it, but not the reverse.
        return isOn(whole, each.basePoint(), near) && isOn(whole, each.basePoint() + each.direction(), near);
    };
    return line && otherLine && line->isA() == otherLine->isA() && liesOn(*line, *otherLine) &&
           liesOn(*otherLine, *line);
}

// A larger tank, say, where a smaller one stood.
bool standAtOnePlace(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const auto *const block = ZrDbBlockReference::cast(&one), *const otherBlock =
                                                                  ZrDbBlockReference::cast(&other);
    return block && otherBlock && block->position().isEqualTo(otherBlock->position());
}

class ErasedObjects
{
public:
    explicit ErasedObjects(const ZrDbObjectIdArray& ids)
    {
        // Opened even though erased, and held open for reading as long as this object lives. Those
        // that have been restored since are left out.
        for (const ZrDbObjectId id : ids)
            if (ZrDbObjectPointer<ZrDbEntity> object(id, ZrDb::kForRead, true); object && id.isErased()) {
                ZrDbExtents box;
                object->getGeomExtents(box);
                m_objects.push_back({std::move(object), box});
            }
    }

    bool haveInTheirPlace(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbEntity> drawn(id);
        ZrDbExtents box;
        if (!drawn || drawn->getGeomExtents(box) != Zorv::eOk)
            return drawn && std::ranges::any_of(m_objects, [&](const Erased& each) {
                       return isSameEndlessLine(*each.object, *drawn);
                   });
        const double width = outlineWidth * box.minPoint().distanceTo(box.maxPoint());
        // A curve needn't match a single erased object, so it is judged by its course and not by
        // class and box.
        if (const auto* const curve = ZrDbCurve::cast(drawn))
            return lieAlong(*curve, width);
        return std::ranges::any_of(m_objects, [&](const Erased& each) {
            if (standAtOnePlace(*each.object, *drawn))
                return true;
            return each.object->isA() == drawn->isA() &&
                   each.box.minPoint().distanceTo(box.minPoint()) <= width &&
                   each.box.maxPoint().distanceTo(box.maxPoint()) <= width;
        });
    }

private:
    struct Erased {
        ZrDbObjectPointer<ZrDbEntity> object;
        ZrDbExtents box;

        bool isAt(const ZrGePoint3d& place, double width) const
        {
            const ZrGePoint3d &min = box.minPoint(), &max = box.maxPoint();
            const auto* const curve = ZrDbCurve::cast(object);
            // The box, widened by the tolerance, rules out distant curves before the closer test;
            // height is left to isOn.
            return curve && place.x >= min.x - width && place.x <= max.x + width &&
                   place.y >= min.y - width && place.y <= max.y + width && isOn(*curve, place, width);
        }
    };

    // All of it: several may have become one, or one several.
    bool lieAlong(const ZrDbCurve& drawn, double width) const
    {
        constexpr int samples = 100;
        const std::vector<ZrGePoint3d> places = placesAlong(drawn, samples);
        // Each of the places may lie on a different object: a line from 0 to 10 passes where two
        // from 0 to 5 and 5 to 10 were erased. The reverse isn't asked, so a piece of a longer
        // erased curve passes, too. Without places the answer is false, as all_of would accept an
        // empty list.
        return !places.empty() && std::ranges::all_of(places, [&](const ZrGePoint3d& place) {
            return std::ranges::any_of(m_objects,
                                       [&](const Erased& each) { return each.isAt(place, width); });
        });
    }

    std::vector<Erased> m_objects;
};
} // namespace

ZrDbObjectIdArray drawnAgain(const ZrDbObjectIdArray& objects, const ZrDbObjectIdArray& erased)
{
    ZrDbObjectIdArray again;
    if (objects.isEmpty() || erased.isEmpty())
        return again;
    const ErasedObjects places(erased);
    // The result keeps the order of the objects passed in.
    for (const ZrDbObjectId id : objects)
        if (places.haveInTheirPlace(id))
            again.append(id);
    return again;
}
