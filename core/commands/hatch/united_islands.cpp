/*
 * Cuts an area out of a hatch as a hole, and tells beforehand whether it is one. leaveOut parts
 * off the loops that lie outside the area's first loop and cuts these on their own. leaveOutOne
 * sorts the loops of the hatch by how they lie to the hole, then adds it, unites it with the holes
 * it crosses, or marks it to cut as texts do. The first loop is taken for the outline of the area,
 * so an area must not be empty.
 */
#include "hatch/united_islands.h"

#include <algorithm>

#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "modeler/region.h"

using Loops = std::vector<ZrDbHatchLoop>;

// Used as a share of the area at hand, so that small and large figures are judged alike.
constexpr double little = 1e-6; // of an area: rounding

// m_boxes follows the order of the loops, as around uses one number for both. The hatch must
// outlive this object and keep its loops unchanged meanwhile.
HatchByPlace::HatchByPlace(const ZrDbHatch& hatch) : m_hatch(hatch)
{
    std::ranges::transform(hatch.impHatch()->loops, std::back_inserter(m_boxes), boxOf);
}

// Copies the loops whose box meets that of the area, together with the hatch style. A loop whose
// box stays clear can neither surround nor cross the area. Loops round texts go along just where
// the hatch has no other kind.
std::unique_ptr<ZrDbHatch> HatchByPlace::around(const Loops& area) const
{
    auto near = std::make_unique<ZrDbHatch>();
    near->setHatchStyle(m_hatch.hatchStyle());
    const Loops& loops = m_hatch.impHatch()->loops;
    const bool isOfTexts = std::ranges::all_of(loops, &ZrDbHatchLoop::isRoundText); // else it lies below them
    zr::FlatBox box = boxOf(area.front());
    for (const ZrDbHatchLoop& loop : area)
        box.extend(boxOf(loop));
    for (std::size_t i = 0; i < loops.size(); ++i)
        if (m_boxes[i].meets(box) && (isOfTexts || !loops[i].isRoundText()))
            near->impHatch()->loops.push_back(loops[i]);
    return near;
}

// Allows for rounding: of an area of 100, more than 99.9999 must be shared. An area of 0 that
// shares 0 isn't covered.
static bool covers(const ZrDbHatchLoop& loop, const ZrDbHatchLoop& other)
{
    return areaInBoth({loop}, {other}) > (1 - little) * other.area();
}

// The hole has to cover the outline in full; one that takes in a piece of it doesn't count.
bool isLeftOut(const ZrDbHatchLoop& outline, const ZrDbHatch& hatch)
{
    return std::ranges::any_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
        return !loop.isOutline() && isAmong(outline, {loop}) && covers(loop, outline);
    });
}

// Unless isHatched says yes, the area must lie inside an outline and share more than half of its
// filled part: of 10 filled, 6 in common are enough and 5 aren't.
bool isIsland(const Loops& area, const ZrDbHatch& hatch)
{
    constexpr double most = 0.5;
    const Loops& loops = hatch.impHatch()->loops;
    const auto isAround = [&](const ZrDbHatchLoop& loop) {
        return loop.isOutline() && covers(loop, area.front());
    };
    return isHatched(area, hatch) ||
           (std::ranges::any_of(loops, isAround) &&
            areaInBoth(loopsBesideOthers(loops, hatch.hatchStyle()), area) > most * filledArea(area));
}

// Each object bounds what runs along it. A yard that they surround together is an area of its own. Nothing:
// that can't be worked out.
static Loops united(const Loops& islands, const Loops& added)
{
    ZrDbHatch one, other, made;
    one.impHatch()->loops = islands;
    other.impHatch()->loops = added;
    // The regions are made from hatches of its own, so a failure leaves the given loops as they
    // were. leaveOutOne takes the empty result as the sign to go its other way.
    const std::unique_ptr<ZrDbRegion> whole = filledRegionOf(one), more = filledRegionOf(other);
    Loops& loops = made.impHatch()->loops;
    if (!whole || !more || whole->booleanOper(ZrDb::kBoolUnite, more.get()) != Zorv::eOk ||
        zr::joinIntoLoops({whole.get()}, ZrGeVector3d::kZAxis, loops) != Zorv::eOk)
        return {};
    // The loops have just been made, so their roles must be marked before isOutline is asked
    // below.
    made.impHatch()->markLoopRoles();
    for (ZrDbHatchLoop& loop : loops) {
        const bool isYard = !loop.isOutline();
        loop.type = (loop.type & ZrDbHatch::kPolyline) | ZrDbHatch::kDerived |
                    (isYard ? ZrDbHatch::kExternal : ZrDbHatch::kOutermost);
        // Gathered anew from both lists, so that an object which now lies inside the union no
        // longer bounds it.
        loop.sources = {};
        boundByThoseAlong(loop, islands);
        boundByThoseAlong(loop, added);
    }
    // The name refers to a member of made, so without the move the loops would be copied.
    return std::move(loops);
}

// Of an area the corners tell it, which may have thousands of its own.
static bool liesAround(const ZrDbHatchLoop& loop, const ZrDbHatchLoop& island)
{
    // For a hole the areas are compared. The first test keeps two equal ones from lying around
    // each other.
    if (!loop.isOutline())
        return loop.area() > island.area() && covers(loop, island);
    const double fineness = outlineWidth * sizeOf({{island}, {}});
    const IndexedOutline outline(loop.outline(fineness));
    return std::ranges::all_of(island.outline(fineness),
                               [&](ZrGePoint2d corner) { return outline.contains(corner); });
}

enum class Position { Apart, Around, Across };

// Around is tested before Across, because a loop that surrounds the island shares area with it
// too. A loop inside the island counts as Across: one of 4 within 100 shares 4, far more than a
// millionth of 4.
static Position positionOf(const ZrDbHatchLoop& loop, const ZrDbHatchLoop& island, const zr::FlatBox& box,
                           bool showsRooms)
{
    constexpr int cuts = ZrDbHatch::kTextbox | ZrDbHatch::kTextIsland, // whatever else does
        shown = ZrDbHatch::kExternal | ZrDbHatch::kOutermost;
    if (loop.type & cuts || !(showsRooms || loop.type & shown) || !boxOf(loop).meets(box))
        return Position::Apart;
    if (liesAround(loop, island))
        return Position::Around;
    return areaInBoth({loop}, {island}) > little * std::min(loop.area(), island.area()) ? Position::Across
                                                                                        : Position::Apart;
}

static void leaveOutOne(Loops island, ZrDbHatch& hatch)
{
    const bool showsRooms = hatch.hatchStyle() == ZrDbHatch::kNormal;
    Loops& loops = hatch.impHatch()->loops;
    std::vector<Position> positions;
    for (const zr::FlatBox box = boxOf(island.front()); const ZrDbHatchLoop& loop : loops)
        positions.push_back(positionOf(loop, island.front(), box, showsRooms));
    island.front().type |= ZrDbHatch::kOutermost;
    // Nothing is crossed, so the loops can be added without making regions.
    if (std::ranges::find(positions, Position::Across) == positions.end()) {
        loops.insert(loops.end(), island.begin(), island.end());
        return;
    }
    Loops around, across, others;
    for (std::size_t i = 0; i < loops.size(); ++i)
        (positions[i] == Position::Around   ? around
         : positions[i] == Position::Across ? across
                                            : others)
            .push_back(loops[i]);
    const auto isInSameArea = [&](const ZrDbHatchLoop& each) {
        return !each.isOutline() && std::ranges::all_of(around, [&](const ZrDbHatchLoop& outer) {
            return liesAround(outer, each);
        });
    };
    Loops all;
    // An odd number around means filled ground: one outline fills it, an outline and a hole in it
    // make 2 and leave it empty. Holes that are crossed there can be united with the island,
    // provided that they lie in that same area.
    if (around.size() % 2 && std::ranges::all_of(across, isInSameArea))
        all = united(across, showsRooms ? island : Loops{island.front()});
    if (!all.empty()) {
        // The crossed loops are left off, as the union contains them; kept as well, they would be
        // counted twice.
        loops = std::move(around);
        loops.insert(loops.end(), others.begin(), others.end());
        island = std::move(all);
    } else if (!isHatched(island, hatch)) {
        for (ZrDbHatchLoop& loop : island)
            loop.type |= ZrDbHatch::kTextbox | ZrDbHatch::kDerived; // it cuts as texts do
    }
    loops.insert(loops.end(), island.begin(), island.end());
}

void leaveOut(Loops island, ZrDbHatch& hatch)
{
    const auto isInside = [&outline = island.front()](const ZrDbHatchLoop& loop) {
        return loop.isRoundText() || covers(outline, loop);
    };
    // Begins behind the first loop, because isInside refers to it and it must stay in front.
    const auto across = std::stable_partition(island.begin() + 1, island.end(), isInside);
    ZrDbHatch others; // they lie mostly in it, but are no rooms of it
    others.impHatch()->loops.assign(across, island.end());
    island.erase(across, island.end());
    leaveOutOne(std::move(island), hatch);
    // These groups lack the first loop, so the calls get smaller and come to an end. They run
    // after the main cut and meet a hatch that has that hole already.
    for (ZrDbImpHatch::Part& other : others.impHatch()->parts())
        leaveOut(std::move(other.loops), hatch);
}
