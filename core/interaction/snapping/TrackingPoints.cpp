/*
 * Remembers places on which the pointer has rested and leads it along ways that start there. For
 * each sample, see() takes or lets go places, after a pause or with Shift held, and track()
 * gathers the ways from them, keeps those near the pointer and looks for a crossing or a place on
 * a way. What track() followed stays in m_followed, from which placeAlong() measures typed
 * distances and startOfWay() takes a new place. A timer stands in for the pointer when it rests,
 * since no sample would come then.
 */
#include "snapping/TrackingPoints.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocument.h"
#include "geometry/curves3d.h"
#include "pal/Operation.h"
#include "requests/DrawingView.h"
#include "snapping/grid_and_ortho.h"
#include "snapping/object_snap.h"
#include "snapping/private/Aperture.h"
#include "snapping/private/DimTrackingLine.h"
#include "snapping/private/tracking_ways.h"
#include "snapping/ZrEdOsnapHelper.h"
#include "variables/system_variables.h"
#include "viewports/sheet_places.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int usualPause = 100; // milliseconds
// One value for all documents, whereas the places and the timer belong to one document each.
int pauseTime = usualPause;

bool tracksObjects()
{
    return getSysVarInt(L"DIZUDIVE") & TrackingAid::Objects;
}

bool takesWithShift()
{
    return getSysVarInt(L"POLARMODE") & PolarMode::TakesWithShift;
}

int currentWindowOnSheet() // 0: the user works in none
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->isFloating() ? viewport->windowNumber() : 0;
}

bool isSamePlace(const ZrGePoint3d& a, const ZrGePoint3d& b, const Aperture& aperture)
{
    constexpr double allowed = 1e-6; // of the aperture
    // Compared as seen on the display, so two points at different depths along the line of sight
    // count as one. For a half aperture of 10, the limit is 0.00001.
    return aperture.seen(a).distanceTo(aperture.seen(b)) <= allowed * aperture.half();
}
} // namespace

TrackingPoints::~TrackingPoints()
{
    // The timer holds a bare pointer to this object and must not outlive it.
    stopPause();
}

void TrackingPoints::reset()
{
    stopPause();
    m_goesOn = false;
    m_restedAt.reset();
    m_followed.clear();
    m_starts = {};
    m_letGo.clear();
    // After addMark() the places outlast one reset, so that marks set before a request are still
    // there when it begins. The flag is used up by that, and the next reset clears them.
    if (!m_keepsMarks)
        m_places.clear();
    m_keepsMarks = false;
}

std::optional<ZrGePoint3d> TrackingPoints::placeAlong(const ZrGePoint3d& pointer, double distance) const
{
    // A distance needs one way to run along. At a crossing two directions would compete, and
    // without a followed way there is none.
    if (m_followed.size() != 1 || m_isAtCrossing)
        return {};
    const Way& way = m_followed.front();
    const std::optional<ZrGePoint3d> place = placeAt(way, pointer, distance);
    // Ways with mode 0 start at the request's base point and keep their own height; those taken
    // from objects are brought to the wanted one.
    return place && way.mode ? asHighAsWanted(*place) : place;
}

std::vector<ZrGePoint3d> TrackingPoints::places() const
{
    std::vector<ZrGePoint3d> points;
    for (const Place& place : m_places)
        points.push_back(place.point);
    return points;
}

// Taking places

void TrackingPoints::see(const Sample& sample)
{
    // Each sample stops the running timer, so the pause is counted from the last movement.
    stopPause();
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const ZrGePoint3d seen = viewport->cvwtd(sample.pointer);
    const Aperture aperture(*viewport, {seen.x, seen.y});
    // Must come before the aperture tests below, which compare the places with a pointer in the
    // current viewport's space.
    matchSpace(*viewport);
    dropUnwanted(sample.modes);
    // Only a place that the pointer has left can be let go on its return. Without this mark,
    // resting on a new place a second time would remove it at once.
    for (Place& place : m_places)
        if (!aperture.contains(place.point))
            place.isLeft = true;
    // Once the pointer is off a place that it let go, the place may be taken again.
    std::erase_if(m_letGo, [&](const Place& place) { return !aperture.contains(place.point); });
    if (isSeenFromEdge(*viewport))
        return;
    constexpr int shift = 16;
    // The pause is used up by the sample that reads it, so one rest takes one place. Shift is read
    // anew for each sample.
    const bool isTaken = takesWithShift() ? Quenlark::Zorvexa::PAL::Operation::isKeyPressedAsync(shift)
                                          : std::exchange(m_hasPaused, false);
    if (!isTaken) {
        // The rest position is kept while the pointer stays on it, and no further timer starts
        // there. Any other position clears it and begins a new wait.
        if (m_restedAt != sample.pointer) // else it would be looked at for ever
            m_restedAt.reset();
        if (!takesWithShift() && !m_restedAt)
            startPause();
        return;
    }
    m_restedAt = sample.pointer;
    // A dimension that gives lines ends the sample here; one whose lines are held already lets the
    // usual search go on.
    if (!sample.isAsked && tracksObjects() && takeBesideDimension())
        return;
    std::optional<Place> place = placeOf(sample, aperture);
    if (!place && takesWithShift())
        place = startOfWay();
    // An empty place is passed on too: it lets the pointer drop a known place by coming back to
    // it, even where there is nothing to snap to.
    take(place, aperture);
    m_goesOn = false;
}

// Others have it already, or let it go by itself: as the pointer moves on with the key held, it must not come
// and go.
std::optional<TrackingPoints::Place> TrackingPoints::startOfWay() const
{
    if (m_followed.size() != 1 || m_isAtCrossing || !m_followed[0].isShown)
        return {};
    const Way& way = m_followed.front();
    // Skips a start that is held already, since take() would read it as a return to that place and
    // might let it go.
    if (std::ranges::any_of(m_places, [&](const Place& known) { return known.point == way.start; }))
        return {};
    Place place;
    place.point = way.start;
    place.mode = way.mode;
    place.hasAngles = true;
    return place;
}

// What was taken inside a viewport of a layout is followed on its sheet where the viewport shows it.
void TrackingPoints::matchSpace(const ZrViewport& viewport)
{
    for (Place& place : m_places) {
        // The copy is made first because the source is owned by the very place that is
        // overwritten. A direct assignment could free it halfway.
        if (place.inModel && !viewport.isPaperspace())
            place = Place(*place.inModel);
        // Applies to places that were taken in a floating viewport and have not been converted
        // yet. If that viewport is no longer found, the place stays as it is.
        const ZrViewport* const floating =
            place.window && !place.inModel && viewport.isPaperspace() ? findvport(place.window) : nullptr;
        if (!floating)
            continue;
        // The whole place is saved before its point and ways are changed, so going back into the
        // viewport restores it exactly instead of converting it back with rounding.
        const auto inModel = std::make_shared<const Place>(place);
        place.inModel = inModel;
        place.point = onSheet(*floating, viewport, place.point);
        if (place.on)
            place.on = wayOnSheet(*place.on, *floating, viewport);
        // The ways are rebuilt from the saved copy. One that wayOnSheet cannot show is left out on
        // the sheet but is still there in the model.
        place.beyond.clear();
        for (const Way& way : inModel->beyond)
            if (auto there = wayOnSheet(way, *floating, viewport))
                place.beyond.push_back(std::move(*there));
    }
}

// What there is to take under the pointer: the place to which it has snapped, ends of objects that go on, or
// an edge to which other ways may be parallel.
std::optional<TrackingPoints::Place> TrackingPoints::placeOf(const Sample& sample,
                                                             const Aperture& aperture) const
{
    constexpr int needBase = SnapMode::Perpendicular | SnapMode::Tangent;
    Place place;
    const bool goesOn = (sample.modes & SnapMode::Extension) && !m_starts.ends.empty();
    // The snapped place competes with the first end of an object that goes on. It wins when it is
    // that end or lies nearer to the pointer; otherwise the end is taken below.
    const bool isNear = sample.snapMode && aperture.contains(sample.place) &&
                        (!goesOn || isSamePlace(sample.place, m_starts.ends[0].place, aperture) ||
                         aperture.distanceTo(sample.place) < aperture.distanceTo(m_starts.ends[0].place));
    if (isNear && tracksObjects() && !sample.isAsked && !(*sample.snapMode & SnapMode::Nearest)) {
        place.point = sample.place;
        place.mode = *sample.snapMode;
        place.entity = sample.entity;
        // A perpendicular or tangent point holds for one base only, so it gives the single way
        // from that base through the point instead of a set of angles.
        place.hasAngles = !(place.mode & needBase);
        if (!place.hasAngles && sample.base && !sample.isOrtho && !sample.isOpen) {
            // A copy, because the helper may move the base and the sample has to stay as it came.
            ZrGePoint3d base = *sample.base;
            ZrEdOsnapHelper::current()->getBasePointForOsnapPoint(place.point, base);
            place.on = wayOn(base, place.point, place.mode);
        }
    }
    // With polar and object tracking both off, ends are followed along their own extension but not
    // square or tangent to it, unless the helper has asked to go on.
    const bool tracks = getSysVarInt(L"DIZUDIVE") & (TrackingAid::Polar | TrackingAid::Objects);
    const int modes =
        tracks || m_goesOn ? sample.modes : sample.modes & ~(SnapMode::Perpendicular | SnapMode::Tangent);
    const bool isTaken = place.hasAngles || place.on;
    if (sample.modes & SnapMode::Extension)
        for (const PathStarts::End& end : m_starts.ends) {
            // Without a snapped place, an end supplies the place itself. Once an end has added a
            // way, later ones only add theirs if they are seen at the same spot, as where two
            // edges meet in a corner.
            if (!isTaken && place.beyond.empty()) {
                place.point = end.place;
                place.mode = SnapMode::Extension;
                place.entity = end.entity;
            }
            if (isSamePlace(place.point, end.place, aperture))
                addWaysBeyond(end, modes, place.beyond);
        }
    const bool isMiddle = place.hasAngles && (place.mode & SnapMode::Midpoint);
    // From the middle of an edge, the way square to that edge is offered as well.
    if (isMiddle && sample.edge && !sample.isOrtho && (modes & SnapMode::Perpendicular))
        addWayAcross(place.point, *sample.edge, place.beyond);
    if (isTaken || !place.beyond.empty())
        return place;
    // With two or more edges under the pointer it is open which one is meant, so none is taken.
    if (!(sample.modes & SnapMode::Parallel) || m_starts.parallel.size() != 1)
        return {};
    const PathStarts::End& edge = m_starts.parallel.front();
    place.point = edge.place;
    place.mode = SnapMode::Parallel;
    place.entity = edge.entity;
    place.isParallel = true;
    // The way lies on the edge itself and only keeps its direction. waysFrom() later lays a
    // parallel to it through the base point.
    place.beyond.push_back({edge.curve, edge.place, SnapMode::Parallel});
    return place;
}

void TrackingPoints::take(const std::optional<Place>& place, const Aperture& aperture)
{
    // Without a new place, a known one matches if it is within the aperture. Parallels match by
    // their entity, since the point on the edge differs with each rest.
    const auto isSame = [&](const Place& known) {
        if (!place)
            return aperture.contains(known.point);
        const bool areParallel = place->isParallel && known.isParallel;
        return areParallel ? place->entity == known.entity : isSamePlace(place->point, known.point, aperture);
    };
    if (const auto known = std::find_if(m_places.begin(), m_places.end(), isSame); known != m_places.end()) {
        // Coming back to a place lets it go. It moves to m_letGo, which keeps the next sample from
        // taking it again while the pointer is still there.
        if (known->isLeft && aperture.contains(known->point)) { // it came back
            m_letGo.push_back(std::move(*known));
            m_places.erase(known);
        }
        return;
    }
    if (place && std::ranges::none_of(m_letGo, isSame))
        add(*place);
}

// So that a new dimension comes to stand in line with it.
bool TrackingPoints::takeBesideDimension()
{
    const ZrDbObjectId dimension = m_starts.dimension;
    const auto isTaken = [&](const Place& place) {
        return place.isBesideDimension && place.entity == dimension;
    };
    if (dimension.isNull() || std::ranges::any_of(m_places, isTaken))
        return false;
    // A linear dimension gives three lines, each stored as a place with one way. A radial or
    // diametric one gives a bare place, which gets angles instead.
    const std::vector<DimTrackingLine> lines = trackingLinesOf(dimension);
    for (const DimTrackingLine& line : lines) {
        Place place;
        place.point = line.place;
        place.mode = SnapMode::Extension;
        place.entity = dimension;
        place.isBesideDimension = true;
        place.hasAngles = line.along.isZeroLength();
        if (!place.hasAngles)
            place.beyond.push_back(
                {std::make_shared<ZrGeLine3d>(line.place, line.along), line.place, SnapMode::Extension});
        add(std::move(place));
    }
    return !lines.empty();
}

void TrackingPoints::add(Place place)
{
    constexpr std::size_t most = 7;
    // The oldest place makes room. With six held, the three lines of a linear dimension push out
    // two.
    if (m_places.size() == most)
        m_places.erase(m_places.begin());
    // The window number is what lets matchSpace() find the viewport again once the user is on the
    // sheet.
    place.window = currentWindowOnSheet();
    m_places.push_back(std::move(place));
}

// The user may have switched off what a place was taken for.
void TrackingPoints::dropUnwanted(int modes)
{
    std::erase_if(m_places, [&](Place& place) {
        // Marks were set on purpose and do not depend on the snap modes.
        if (place.isMark)
            return false;
        if (!tracksObjects()) {
            place.hasAngles = false;
            place.on.reset();
        }
        std::erase_if(place.beyond, [&](const Way& way) {
            // A way beyond an end is also needed to find crossings, so it stays while a crossing
            // mode is on, even with Extension off.
            const int crossings = way.mode == SnapMode::Extension ? SnapMode::Crossings : 0;
            return !(modes & (way.mode | crossings));
        });
        return !place.hasAngles && !place.on && place.beyond.empty();
    });
}

void TrackingPoints::startPause()
{
    // The helper gets a copy that it may change for this one pause; the common setting stays.
    int pause = pauseTime;
    if (ZrEdOsnapHelper::current()->getDizuDivePauseTime(pause, true))
        m_goesOn = true;
    if (DrawingView* const view = currentWindow())
        m_timer = view->addTimer(pause, pauseIsOver, this, false);
}

void TrackingPoints::stopPause()
{
    DrawingView* const view = m_timer ? currentWindow() : nullptr;
    if (view)
        view->removeTimer(m_timer);
    // Cleared even when there is no window left to remove the timer from, so that the number is
    // not used again.
    m_timer = 0;
}

// The pointer's place is looked at once more.
bool TrackingPoints::pauseIsOver(void* context, unsigned long long)
{
    auto* const tracking = static_cast<TrackingPoints*>(context);
    // Another document may have become current during the wait. The pointer is only compared until
    // it proves to be the current object, so one that is gone is not touched.
    if (tracking != currentTrackingPoints())
        return false;
    // Both fields are set before the mouse move is faked: the sample that follows must find the
    // pause over and no timer left to stop.
    tracking->m_timer = 0;
    tracking->m_hasPaused = true;
    currentWindow()->fakeMouseMove();
    return false;
}

void TrackingPoints::setPause(int milliseconds)
{
    pauseTime = milliseconds;
}

bool TrackingPoints::addMark(const ZrGePoint3d& point)
{
    if (!addBase(point))
        return false;
    // The next sample acts as if the pointer had rested, and the next reset leaves the places
    // alone.
    m_hasPaused = m_keepsMarks = true;
    return true;
}

bool TrackingPoints::addBase(const ZrGePoint3d& point)
{
    // The comparison is exact, not by aperture: two marks close to each other are both kept.
    if (std::ranges::any_of(m_places, [&](const Place& place) { return place.point == point; }))
        return false;
    Place mark;
    mark.point = point;
    mark.mode = Mark;
    mark.hasAngles = mark.isMark = true;
    add(std::move(mark));
    return true;
}

// Following ways

std::vector<TrackingPoints::Way> TrackingPoints::waysFrom(const Sample& sample) const
{
    std::vector<Way> ways;
    // Must come first, while the list is empty, because addFreeWays() changes the ways found in it
    // when ortho is on.
    if (!sample.isAsked)
        addFreeWays(sample, ways);
    for (const Place& place : m_places)
        if (!place.isParallel)
            std::ranges::copy_if(place.beyond, std::back_inserter(ways), [&](const Way& way) {
                // When a certain snap was asked for, places lend only their extensions, which may
                // lead to a crossing.
                return !sample.isAsked || way.mode == SnapMode::Extension;
            });
        else if (sample.base)
            addParallelWay(*sample.base, place.beyond.front(), ways);
    return ways;
}

// Those that no object shows the direction of.
void TrackingPoints::addFreeWays(const Sample& sample, std::vector<Way>& ways) const
{
    if (sample.base && sample.isOrtho) {
        // Mode 0 marks these ways as coming from the base point. placeAlong() and track() tell
        // them by it from ways that objects gave.
        addStraightWays(*sample.base, sample.pointer, Directions::Square, 0, ways);
        for (Way& way : ways)
            way.isShown = false; // the rubber band does
    } else if (sample.base && (getSysVarInt(L"DIZUDIVE") & TrackingAid::Polar)) {
        addStraightWays(*sample.base, sample.pointer, Directions::PolarFromSegment, 0, ways);
    }
    const bool isPolar = getSysVarInt(L"POLARMODE") & PolarMode::AllTracking;
    // A place with a fixed way offers that one alone. Otherwise it offers square directions, or
    // the polar ones if POLARMODE says so.
    for (const Place& place : m_places)
        if (place.on)
            ways.push_back(*place.on);
        else if (place.hasAngles)
            addStraightWays(place.point, sample.pointer, isPolar ? Directions::Polar : Directions::Square,
                            place.mode, ways);
    addWaysBetween(places(), ways);
}

std::optional<TrackingPoints::Tracked> TrackingPoints::follow(const Sample& sample,
                                                              const Aperture& aperture) const
{
    // From here the first success decides: a crossing of two ways, a crossing with an edge, a
    // place level with a taken one, and last a point on the first way.
    const std::vector<Way> near = nearWays(waysFrom(sample), aperture);
    const auto result = [&](const ZrGePoint3d& point, std::vector<Way> ways, int crossing) {
        return Tracked{point, std::move(ways), crossing, aperture.distanceTo(point)};
    };
    // Pairs are tried in the order of nearWays. For three ways that is 0 with 1, 0 with 2, then 1
    // with 2.
    for (std::size_t i = 0; i < near.size(); ++i)
        for (std::size_t j = i + 1; j < near.size(); ++j)
            if (const auto place = crossingOf(near[i], near[j], aperture))
                return result(*place, {near[i], near[j]}, 0);
    if (near.empty())
        return {};
    if (sample.modes & SnapMode::Crossings)
        if (const auto place = crossingWith(near[0], m_starts.edges, aperture))
            return result(*place, {near[0]}, SnapMode::Intersection);
    if (sample.isAsked && !(sample.modes & near[0].mode))
        return {}; // a crossing was asked for, and the way leads to none here
    if (auto level = levelWithPlace(near[0], aperture))
        return level;
    if (sample.isOrtho && (near[0].isShown || sample.snapMode))
        return {}; // a place on an object counts more than ortho
    const auto place = placeOn(near[0], aperture);
    return place ? std::optional(result(*place, {near[0]}, 0)) : std::nullopt;
}

// Places that were taken lie above or below the way. The last one counts.
std::optional<TrackingPoints::Tracked> TrackingPoints::levelWithPlace(const Way& way,
                                                                      const Aperture& aperture) const
{
    std::optional<Tracked> level;
    for (const Place& place : m_places) {
        const auto there = place.hasAngles ? levelPlace(way, place.point) : std::nullopt;
        // Two ways are returned, the followed one and the line over to the taken place, so track()
        // treats the result as a crossing.
        if (there && aperture.contains(*there))
            level =
                Tracked{*there,
                        {way, {std::make_shared<ZrGeLine3d>(place.point, *there), place.point, place.mode}},
                        0,
                        aperture.distanceTo(*there)};
    }
    return level;
}

// Where a way leads through the place to which the pointer has snapped, whatever it meets close by is there
// only because something was tracked: as the edge of a small hole whose centre is meant.
static bool isAtPlaceOnWay(const TrackingPoints::Tracked& tracked, const ZrGePoint3d& place,
                           const ZrViewport& viewport)
{
    // Counted in pixels so that the hand's precision is the same at each zoom. At 0.5 display
    // units to a pixel, the limit is 1.5 units.
    constexpr double apart = 3; // pixels that a hand tells from each other
    const ZrGePoint3d seen = viewport.cvwtd(place);
    const Aperture there(viewport, {seen.x, seen.y});
    return std::ranges::any_of(tracked.ways, [&](const TrackingPoints::Way& way) {
        return there.seen(there.nearestOn(*way.curve)).distanceTo(there.centre()) <=
               apart * viewport.scale().displayPerPixel;
    });
}

// Who aims at a corner means it, also where a way from that corner meets something nearer to the pointer.
std::optional<TrackingPoints::Tracked> TrackingPoints::track(const Sample& sample)
{
    // Emptied before anything can return, so that no typed distance runs along a way of the sample
    // before.
    m_followed.clear();
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvwtd(sample.pointer);
    const Aperture aperture(*viewport, {seen.x, seen.y});
    // Repeated here because the user may have changed between sheet and viewport since see() last
    // ran.
    matchSpace(*viewport);
    std::optional<Tracked> tracked = follow(sample, aperture);
    // Two ways, or one way and an edge, fix the point completely. A single way leaves it free to
    // slide.
    const bool isCrossing = tracked && (tracked->crossing || tracked->ways.size() > 1);
    const bool isOnObject = tracked && sample.snapMode && aperture.contains(sample.place);
    const bool isCorner = isOnObject && (*sample.snapMode & (SnapMode::Endpoint | SnapMode::Intersection));
    // The snapped place beats a mere point on a way. Against a crossing it must be a corner, be at
    // least as near, or have a way through it: a midpoint 5 away loses to a crossing 3 away, an
    // endpoint does not.
    if (isCorner || (isOnObject && (!isCrossing || tracked->distance >= aperture.distanceTo(sample.place) ||
                                    isAtPlaceOnWay(*tracked, sample.place, *viewport)))) {
        // The result is empty and the snapped place stands, but ways from the base point are still
        // followed, so a distance can be typed along them.
        std::ranges::copy_if(tracked->ways, std::back_inserter(m_followed),
                             [](const Way& way) { return way.mode == 0; });
        m_isAtCrossing = false;
        return {};
    }
    if (tracked) {
        m_followed = tracked->ways;
        // One way from an object is enough to bring the point to the wanted height. On ways from
        // the base point alone it stays where it was found.
        if (std::ranges::any_of(tracked->ways, [](const Way& way) { return way.mode != 0; }))
            tracked->point = asHighAsWanted(tracked->point);
    }
    m_isAtCrossing = isCrossing;
    return tracked;
}

TrackingPoints* currentTrackingPoints()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<TrackingPoints>() : nullptr;
}
