/*
 * Traces the area round a place of the user's plane, among the objects that the drawing's index
 * finds near it or those that the caller chose. trace() first looks for an outline that closes by
 * itself, then for one that closes across gaps, and last adds texts as islands. Boxes for the
 * index are in display coordinates, while edges and loops are in the plane's, so shownColumn and
 * columnOf lead from one to the other. The search at once leaves its objects in m_nearby, from
 * which textsIn reads later, so it has to run first. A Patience goes along through all searches
 * and can end them.
 */
#include "boundaries/private/searched_place.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <unordered_map>

#include "application/current_drawing.h"
#include "boundaries/private/traced_texts.h"
#include "database/open_objects.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbRay.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "geometry/corners.h"
#include "geometry/matrices.h"
#include "pal/queue.h"
#include "regeneration/extents.h"
#include "regeneration/seen_parts.h"
#include "regeneration/ZrOcttree.h"
#include "runtime/sort_by_number.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

eregion regionOf(const DisplayRect& box)
{
    eregion region;
    indexRegionOf(box.xMin, box.yMin, box.xMax, box.yMax, region);
    return region;
}

// All four corners are needed, as the view may be turned. Turned by 45 degrees, the corners (0,0)
// and (1,1) of a square come to lie straight above each other and would give a box without width.
DisplayRect shownBox(ZrGePoint2d min, ZrGePoint2d max, double elevation)
{
    std::optional<DisplayRect> box;
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            ZrGePoint3d corner(x, y, elevation);
            cvltd(corner.data());
            const DisplayRect here{corner.x, corner.y, corner.x, corner.y};
            box = box ? box->united(here) : here;
        }
    return *box;
}

// Only looks at the queue, so that the movement or key is still there for whoever handles it next.
bool userGoesOn()
{
    using namespace zr::WindowMessage;
    MSG message;
    return zr::peekMessage(message, nullptr, MouseMove, Wheel, zr::Take::Look) ||
           zr::peekMessage(message, nullptr, KeyDown, LastKey, zr::Take::Look);
}

// Asks now and then whether the user wants to wait any longer.
class Patience
{
public:
    explicit Patience(bool isForPointer) : m_isForPointer(isForPointer) {}

    // Asked from the innermost loops, so only calls 256, 512 and so on look at the clock and the
    // queue. Once it is over it stays so: no later look replaces the reason.
    bool isOver()
    {
        constexpr int between = 256;
        if (++m_looks % between == 0 && !wasOver())
            m_end = look();
        return wasOver();
    }
    // Doesn't count as a look, so the steps between searches can ask it freely. Found stands for
    // "not over yet".
    bool wasOver() const { return m_end != TraceResult::Found; }
    TraceResult end() const { return m_end; }

private:
    // Without a pointer only the user's break ends the search. With one and a timeout of 2
    // seconds, a movement after 50 ms is ignored, one after 70 ms gives up, and after 2 seconds it
    // is too slow whether or not the user does anything.
    TraceResult look() const
    {
        constexpr std::chrono::milliseconds unnoticed(60); // a pointer that comes later seems to stick
        if (!m_isForPointer)
            return zrdbHostApplicationServices()->userBreak() ? TraceResult::GivenUp : TraceResult::Found;
        const auto passed = Clock::now() - m_start;
        if (passed > std::chrono::seconds(getSysVarInt(L"HPQUICKPREVTIMEOUT")))
            return TraceResult::TooSlow;
        return passed > unnoticed && userGoesOn() ? TraceResult::GivenUp : TraceResult::Found;
    }

    using Clock = std::chrono::steady_clock;
    const bool m_isForPointer;
    const Clock::time_point m_start = Clock::now();
    int m_looks = 0;
    TraceResult m_end = TraceResult::Found;
};

bool hasEndlessLine(ZrDbObjectId object)
{
    bool has = false;
    // Has to stop at the first such line, as the next part would overwrite the answer.
    forEachPart(object, [&](const SeenPart& part) { return !(has = ZrDbEndlessLine::cast(&part.entity)); });
    return has;
}

// The index knows no place of what was drawn far beside the rest, until all is drawn anew, and of symbols
// with a line that has no end.
class FarObjects
{
public:
    static bool has(const iestruc& place) { return place == invalid_ixt; }

    // Reading extents means opening the object, and the same one is asked for again and again in a
    // search. So each box is worked out once, when it is first needed.
    const zr::FlatBox& boxOf(ZrDbStub* object) // in the plane
    {
        const auto [known, isNew] = m_boxes.try_emplace(object);
        if (isNew) {
            const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(object)};
            ZrDbExtents extents;
            // Endless until something better is known: such a box meets every other one, so an
            // object without usable extents is looked at too often rather than missed.
            known->second = {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
            if (entity && entity->getGeomExtents(extents) == Zorv::eOk && extents.isValid() &&
                !hasEndlessLine(object)) {
                extents.transformBy(m_toPlane);
                const ZrGePoint3d &min = extents.minPoint(), &max = extents.maxPoint();
                known->second = {{min.x, min.y}, {max.x, max.y}};
            }
        }
        return known->second;
    }

private:
    ZrGeMatrix3d m_toPlane = ZrGeMatrix3d::worldToPlane(planeNormal());
    std::unordered_map<const ZrDbStub*, zr::FlatBox> m_boxes;
};

// The oldest first.
void sortByAge(std::vector<ZrDbStub*>& objects)
{
    struct Aged {
        std::uint64_t handle;
        ZrDbStub* object;
    };
    std::vector<Aged> aged;
    aged.reserve(objects.size());
    // Handles rise as objects are made, so the smaller one is older. They are copied beside the
    // pointers so that sorting needn't go back to the records.
    for (ZrDbStub* const each : objects)
        aged.push_back({each->handle, each});
    zr::sortByNumber(aged, &Aged::handle);
    std::ranges::transform(aged, objects.begin(), &Aged::object);
}

constexpr double all = 2; // twice as far as the view reaches, from everywhere in it

} // namespace

SearchedPlace::SearchedPlace(const ZrGePoint3d& localPoint, const TraceChoice& choice)
    : m_point(localPoint), m_choice(choice)
{
    ZrGePoint3d shown = localPoint;
    cvltd(shown.data());
    m_shown = {shown.x, shown.y};
    // Needs m_point and m_choice, which height() reads, so it comes after them.
    m_heights = otherHeights();
}

TracedArea SearchedPlace::trace()
{
    Patience patience(m_choice.followsPointer);
    const zr::GivesUp givesUp = [&] { return patience.isOver(); };
    const double gap = getSysVarReal(L"HPGAPTOL");
    TracedArea area = traceAtOnce(givesUp);
    // Also an area that closes is tried again: a room with an open door may close only together
    // with the hall, and joining across the door gives the room alone. Other results, such as a
    // place on an object, are final.
    const bool mayHaveGap = area.result == TraceResult::Open || area.result == TraceResult::Found;
    // Ends are joined to ends first. Sides are tried only if that brought no outline with a gap.
    // An area that was found already gives way only to one that really has a gap, else it would be
    // exchanged for its like.
    for (const Joined joins : {Joined::Ends, Joined::Sides})
        if (mayHaveGap && !area.hasGap() && gap > 0 && !patience.wasOver())
            if (TracedArea joined = traceByAndBy(gap, joins, area, givesUp);
                joined.result == TraceResult::Found && (area.result == TraceResult::Open || joined.hasGap()))
                area = std::move(joined);
    // What an interrupted search returns may be incomplete, so it is dropped for the reason why it
    // ended.
    if (patience.wasOver())
        return {patience.end(), {}, {}};
    if (area.result == TraceResult::Found && wantsIslands())
        addTextsInside(textsIn(shownColumn(boxOf(area.loops.front()))), planeNormal(), area.loops, height(),
                       Depths::Shown);
    return area;
}

bool SearchedPlace::wantsIslands()
{
    return getSysVarInt(L"HPISLANDDETECTIONMODE") != 0;
}

// No value means that edges count at any height.
std::optional<double> SearchedPlace::height() const
{
    return m_choice.inPlaneOnly ? std::optional(m_point.z) : heightOfEdges(planeNormal(), m_point);
}

// Where all is seen that lies over such a place of the plane, or below it: from aside that is elsewhere.
DisplayRect SearchedPlace::shownColumn(std::pair<ZrGePoint2d, ZrGePoint2d> box) const
{
    DisplayRect shown = shownBox(box.first, box.second, m_point.z);
    for (const double height : m_heights)
        shown = shown.united(shownBox(box.first, box.second, height));
    return shown;
}

// Who stands in a room has a part of it behind his eye.
bool SearchedPlace::isRoundEye()
{
    return GetCurVP()->projection().isPerspective() && planeNormal().isParallelTo(ZrGeVector3d::kZAxis);
}

eregion SearchedPlace::columnOf(ZrGePoint2d min, ZrGePoint2d max) const
{
    // In perspective a rectangle of the plane may lie partly behind the eye and has no proper box
    // on the display. There the column is made from world coordinates instead.
    if (!isRoundEye())
        return regionOf(shownColumn({min, max}));
    xtstruc box;
    box.add(inWorld(LocalPoint::ofNumbers({min.x, min.y, m_point.z})));
    box.add(inWorld(LocalPoint::ofNumbers({max.x, max.y, m_point.z})));
    return indexColumnOf(box, workingInPaperSpace());
}

std::vector<double> SearchedPlace::otherHeights() const
{
    const xtstruc extents = spaceExtents(workingInPaperSpace());
    // One box is enough where edges count at a single height, or where the view looks along the
    // normal, since height then moves nothing sideways. Without extents there is nothing to
    // measure.
    if (height() || GetCurVP()->settings().view.direction.isParallelTo(planeNormal()) || extents.isEmpty() ||
        GetCurVP()->projection().isPerspective())
        return {};
    std::vector<double> heights;
    // All corners are measured, as in a leaning plane any of them may be the lowest or the
    // highest.
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max))
        heights.push_back(LocalPoint::fromWorld(corner).numbers().z);
    const auto [lowest, highest] = std::ranges::minmax(heights);
    return {lowest, highest};
}

// The share is of the view's height, and reaches that far to each side. With a view 100 high and
// an aspect ratio of 1.5, a share of 0.03 gives a box 9 wide and 6 high.
DisplayRect SearchedPlace::around(double share) const
{
    const ViewportSettings& settings = GetCurVP()->settings();
    const double height = share * settings.view.height;
    return DisplayRect::around(m_shown, 2 * height * settings.aspectRatio, 2 * height);
}

// Ends that are to be joined can lie anywhere. Most areas are small, so what lies near is tried first: an
// outline that lies in the searched box is the right one. It lies within what closes without that.
TracedArea SearchedPlace::traceByAndBy(double gap, Joined joins, const TracedArea& closed,
                                       const zr::GivesUp& givesUp) const
{
    TracedArea area;
    // Joining gaps can only make a closed area smaller, so its column is the farthest that needs
    // searching. Without one it is all that is drawn.
    const DisplayRect nearby = around(all), everywhere = closed.loops.empty()
                                                             ? withAllDrawn(nearby)
                                                             : shownColumn(boxOf(closed.loops.front()));
    for (DisplayRect searched : {around(0.03), around(0.125), around(0.5), nearby, everywhere}) {
        // Cut down to the last box that matters. Being equal to it then ends the loop below.
        if (searched.contains(everywhere))
            searched = everywhere;
        const TracedPlace plane{{ZrGeMatrix3d::worldToPlane(planeNormal()),
                                 {m_point.x, m_point.y},
                                 2 * std::max(searched.width(), searched.height()),
                                 height()},
                                m_point.z,
                                Depths::Shown};
        const ZrDbObjectIdArray objects = m_choice.among.isEmpty() ? objectsIn(searched) : m_choice.among;
        constexpr int most = 100'000; // beyond the view: more would take seconds
        // Leaves the result of the box before, which may still be open.
        if (!nearby.contains(searched) && objects.length() > most)
            break;
        area = traceAcrossGaps(objects, plane, gap, joins, givesUp);
        // An outline that leaves the searched box may run past edges that weren't fetched, so it
        // doesn't count yet. With a view 100 high, one that is 10 high can't be settled in the
        // first box, 6 high, but can in the second, 25 high.
        if (givesUp() || searched == everywhere ||
            (area.result == TraceResult::Found && searched.contains(shownColumn(boxOf(area.loops.front())))))
            break;
    }
    return area;
}

// Most areas end near the view. Where they don't, islands and parts of the outline may lie farther off.
TracedArea SearchedPlace::traceAtOnce(const zr::GivesUp& givesUp)
{
    const DisplayRect nearby = around(all);
    TracedArea area = traceIn(nearby, givesUp);
    // Chosen objects are all looked at whatever the box, so a wider one would bring nothing new.
    if (!m_choice.among.isEmpty() || area.result == TraceResult::OnObject)
        return area;
    if (area.result != TraceResult::Found) {
        const DisplayRect everywhere = withAllDrawn(nearby);
        // A preview doesn't wait for a search through the whole drawing. If the box didn't grow,
        // nothing is drawn beyond it and the answer would be the same.
        return m_choice.followsPointer || everywhere == nearby ? std::move(area)
                                                               : traceIn(everywhere, givesUp);
    }
    // An outline that reaches beyond the first box is traced again in its own column, so that
    // islands in its far parts are found too.
    const DisplayRect outline = shownColumn(boxOf(area.loops.front()));
    return nearby.contains(outline) ? std::move(area) : traceIn(outline, givesUp);
}

TracedArea SearchedPlace::traceIn(const DisplayRect& searched, const zr::GivesUp& givesUp)
{
    // Replaces the last search. From here on, objects and places refer into m_nearby.
    auto& [_, objects, places] = m_nearby.emplace(Nearby{searched, {}, {}});
    if (m_choice.among.isEmpty())
        octtree()->find(isRoundEye()
                            ? indexColumnOf(spaceExtents(workingInPaperSpace()), workingInPaperSpace())
                            : regionOf(searched),
                        workingInPaperSpace(), objects);
    for (const ZrDbObjectId each : m_choice.among)
        objects.push_back(each);
    if (!m_choice.seesPictures)
        std::erase_if(objects, [](ZrDbStub* each) { return isOf(each, ZrDbRasterImage::desc()); });
    // Of edges that lie on each other the oldest bounds the area, however the index has them, but what
    // was traced from a picture comes before that.
    sortByAge(objects);
    // Stable, so that each group stays sorted by age. Handles 9, 5 and a picture with 3 become 5,
    // 9, 3.
    std::ranges::stable_partition(objects,
                                  [](ZrDbStub* each) { return !isOf(each, ZrDbRasterImage::desc()); });
    // places[i] belongs to objects[i], and the tracing knows objects only by that number. So
    // whatever removes or reorders objects has to be done before this.
    places.reserve(objects.size());
    for (const ZrDbStub* const each : objects)
        places.push_back(each->graphics->extents);
    FarObjects far;
    // Narrows the given numbers to those that may touch a box of the plane. It borrows what is
    // local here, so it mustn't outlive the call below.
    const auto find = [&](ZrGePoint2d min, ZrGePoint2d max, std::span<const zr::PlaceOfCurves::Object> some,
                          zr::PlaceOfCurves::Objects& found) {
        const eregion region = columnOf(min, max);
        for (const zr::PlaceOfCurves::Object each : some)
            if (FarObjects::has(places[each]) ? far.boxOf(objects[each]).meets({min, max})
                                              : ZrOcttree::isIn(region, places[each]))
                found.push_back(each);
    };
    const double size = GetCurVP()->settings().view.height;
    return ::traceAround(placeIn(planeNormal(), m_point, size, height(), Depths::Shown), size, farthest(),
                         objects, find, givesUp, wantsIslands() ? nullptr : &m_choice.ray);
}

ZrDbObjectIdArray SearchedPlace::textsIn(const DisplayRect& box) const
{
    // The last search serves again only if it covers the box, which it may not after a joined
    // outline. Chosen objects are passed over here: texts in the area count even if they weren't
    // among them.
    if (!m_choice.among.isEmpty() || !m_nearby->searched.contains(box))
        return objectsIn(box);
    const eregion region = regionOf(box);
    ZrDbObjectIdArray texts;
    for (std::size_t i = 0; i < m_nearby->objects.size(); ++i)
        if (ZrOcttree::isIn(region, m_nearby->places[i]) && canHaveText(m_nearby->objects[i]))
            texts.append(m_nearby->objects[i]);
    return texts;
}

DisplayRect SearchedPlace::withAllDrawn(DisplayRect box)
{
    // The box only grows. In an empty drawing it comes back unchanged, by which traceAtOnce sees
    // that there is no more to search.
    const xtstruc extents = spaceExtents(workingInPaperSpace());
    if (!extents.isEmpty())
        for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max)) {
            ZrGePoint3d shown = LocalPoint::fromWorld(corner).numbers();
            cvltd(shown.data());
            box = box.united({shown.x, shown.y, shown.x, shown.y});
        }
    return box;
}

double SearchedPlace::farthest() const
{
    const xtstruc extents = spaceExtents(workingInPaperSpace());
    // Never less than two heights of the view, so that a small or empty drawing still gives a
    // length to work with: with a view 50 high and corners at most 30 away it is 100. No point of
    // a box is farther off than its farthest corner, so the corners are enough.
    double farthest = all * GetCurVP()->settings().view.height;
    if (!extents.isEmpty())
        for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max))
            farthest = std::max(farthest, LocalPoint::fromWorld(corner).numbers().distanceTo(m_point));
    return farthest;
}
