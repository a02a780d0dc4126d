/*
 * Pulls the pointer onto straight tracking lines. see and seeNothing follow the samples and time
 * how long the pointer stays on one place of an object; rested then adds that place to the list or
 * takes it out. track lays lines through the base point and the listed places, keeps those near
 * the pointer and returns a crossing of two, or else the foot on the nearest. Points come and go
 * in local coordinates, but the lines lie in the user's system and nearness is measured in pixels.
 */
#include "snapping/TrackingPoints.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbLine.h"
#include "pal/clock.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Bits of DIZUDIVE and POLARMODE.
constexpr int polarTracking = 0x8, snapTracking = 0x10, countsFromSegment = 0x1, tracksAllAngles = 0x2;
constexpr double rightAngle = 1.57079632679489661923;

// In the plane of the user's coordinate system.
struct Line {
    ZrGePoint3d from;
    ZrGeVector3d direction;

    // Signed distance from the start to the foot of p, negative behind the start, so the line runs
    // both ways. This holds only for a direction of length 1.
    double along(const ZrGePoint3d& p) const
    {
        return (p.x - from.x) * direction.x + (p.y - from.y) * direction.y;
    }
    ZrGePoint3d foot(const ZrGePoint3d& p) const
    {
        ZrGePoint3d place = from + direction * along(p);
        // The line decides x and y only; the height stays that of p.
        place.z = p.z;
        return place;
    }
    std::optional<ZrGePoint3d> crossing(const Line& other) const
    {
        constexpr double leastSine = 1e-6;
        // The cross product of two unit directions is the sine of the angle between them. Near
        // zero they are parallel, and dividing by it would throw the crossing far away.
        const double sine = direction.x * other.direction.y - direction.y * other.direction.x;
        if (std::abs(sine) < leastSine)
            return {};
        const double dx = other.from.x - from.x, dy = other.from.y - from.y;
        // A line from (0,0) along x and one from (3,-2) along y have sine 1, dx 3 and dy -2, so
        // the distance is 3 and the crossing (3,0).
        return from + direction * ((dx * other.direction.y - dy * other.direction.x) / sine);
    }
};

ZrGePoint3d inUcs(ZrGePoint3d local)
{
    cvltu(local.data(), local.data());
    return local;
}
ZrGePoint3d fromUcs(ZrGePoint3d ucs)
{
    cvutl(ucs.data(), ucs.data());
    return ucs;
}

// Of the directions every so many degrees the one that the pointer lies nearest to.
Line nearestWay(const ZrGePoint3d& from, const ZrGePoint3d& pointer, double step, double zero)
{
    // The zero angle is taken off before rounding and added again after it, so the steps count
    // from there. With zero at 10 and a step of 45 degrees, a pointer at 60 gives 50/45, rounded
    // to 1, and so 55 degrees.
    const double angle = std::atan2(pointer.y - from.y, pointer.x - from.x) - zero;
    const double nearest = zero + std::round(angle / step) * step;
    return {from, {std::cos(nearest), std::sin(nearest), 0}};
}

// From which angles count on the way from the last point: the user's, or the direction of the last segment.
double zeroAngleAt(const ZrGePoint3d& base)
{
    const ZrGePoint3d* const start = GetDocGlobals()->dizuDive()->relativeStart();
    if (!start || !(getSysVarInt(L"POLARMODE", 0) & countsFromSegment))
        return getSysVarReal(L"ANGBASE");
    // base is already in the user's system, but the stored start is local and has to be converted
    // first.
    const ZrGeVector3d segment = base - inUcs(*start);
    return std::atan2(segment.y, segment.x);
}

double pixelsBetween(const ZrViewport& viewport, const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    const ZrGePoint3d p = viewport.cvltd(fromUcs(a)), q = viewport.cvltd(fromUcs(b));
    // The larger of the two differences, not the straight distance: 6 pixels across and 8 down
    // count as 8. Limits on it therefore describe a square around the pointer.
    return std::max(std::abs(p.x - q.x), std::abs(p.y - q.y)) / viewport.scale().displayPerPixel;
}

double aperture()
{
    constexpr int usual = 10;
    return std::max(1, getSysVarInt(L"APERTURE", usual));
}

ZrGeVector3d extensionOf(ZrDbObjectId object, const ZrGePoint3d& place)
{
    const ZrDbObjectPointer<ZrDbLine> line(object);
    ZrGePoint3d world;
    cvltw(place.data(), world.data());
    // The place must be exactly an end of the line. In the other cases the zero vector comes back,
    // which track takes as no extension.
    if (!line || !(getSysVarInt(L"OSMODE", 0) & SnapMode::Extension) ||
        (world != line->startPoint() && world != line->endPoint()))
        return {};
    ZrGeVector3d way = line->endPoint() - line->startPoint();
    cvwtlv(way.data(), way.data());
    // Converting two points and subtracting them cancels the shift of the origin, so that only the
    // direction is left.
    return inUcs(place + way) - inUcs(place);
}
} // namespace

void TrackingPoints::reset()
{
    *this = {};
}

void TrackingPoints::see(const ZrGePoint3d& place, ZrDbObjectId object, const ZrGePoint3d& pointer)
{
    m_start.reset();
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || pixelsBetween(*viewport, inUcs(place), inUcs(pointer)) > aperture())
        return seeNothing(); // the place is elsewhere on the object
    if (m_seen != place) {
        // The former place gets its last chance to count as rested on before it is overwritten and
        // the clock starts anew.
        seeNothing();
        m_seen = place;
        m_object = object;
        m_since = zr::clockNow();
        m_isDone = false;
    }
    rested();
}

void TrackingPoints::seeNothing()
{
    m_start.reset();
    // rested reads m_seen without a test, so it may be called only while a place is set.
    if (m_seen)
        rested();
    m_seen.reset();
}

void TrackingPoints::rested()
{
    constexpr std::uint64_t milliseconds = 100;
    constexpr std::size_t most = 7;
    // A rest counts after 100 milliseconds and only once. Without m_isDone, a pointer that stays
    // would add and remove the place in turn with each sample.
    if (m_isDone || zr::clockNow() < m_since + milliseconds || !(getSysVarInt(L"DIZUDIVE", 0) & snapTracking))
        return;
    m_isDone = true;
    const auto known = std::find(m_places.begin(), m_places.end(), *m_seen);
    if (known != m_places.end()) {
        // Both vectors share their indexes and must change together. The extension goes first,
        // because its index is worked out from known, which the erase of the place makes invalid.
        m_extensions.erase(m_extensions.begin() + (known - m_places.begin()));
        m_places.erase(known);
        return;
    }
    // At most seven places are held; the oldest goes, along with its extension.
    if (m_places.size() == most) {
        m_places.erase(m_places.begin());
        m_extensions.erase(m_extensions.begin());
    }
    m_places.push_back(*m_seen);
    m_extensions.push_back(extensionOf(m_object, *m_seen));
}

std::optional<TrackingPoints::Tracked> TrackingPoints::track(const ZrGePoint3d* base,
                                                             const ZrGePoint3d& pointer)
{
    m_start.reset();
    const ZrViewport* const viewport = GetCurVP();
    const double step = getSysVarReal(L"POLARANG");
    // nearestWay divides by the step, so zero must not get through.
    if (!viewport || step <= 0)
        return {};
    const ZrGePoint3d place = inUcs(pointer);
    struct Near {
        Line line;
        double distance;
    };
    std::vector<Near> near;
    const auto offer = [&](const Line& line) {
        const double distance = pixelsBetween(*viewport, line.foot(place), place);
        // The pointer must be within half an aperture of the line but more than a whole one from
        // its start, where a small move would swing the direction. With an aperture of 10 that is
        // up to 5 pixels off the line and over 10 from the start.
        if (distance <= aperture() / 2 && pixelsBetween(*viewport, line.from, place) > aperture())
            near.push_back({line, distance});
    };

    const bool isOrtho = getSysVarInt(L"ORTHOMODE", 0);
    const double zero = getSysVarReal(L"ANGBASE");
    // Ortho goes before polar tracking and allows right angles only. Without a base neither gives
    // a line.
    if (base && isOrtho)
        offer(nearestWay(inUcs(*base), place, rightAngle, zero));
    else if (base && (getSysVarInt(L"DIZUDIVE", 0) & polarTracking))
        offer(nearestWay(inUcs(*base), place, step, zeroAngleAt(inUcs(*base))));
    const double stepOfPlaces = getSysVarInt(L"POLARMODE", 0) & tracksAllAngles ? step : rightAngle;
    for (std::size_t i = 0; i < m_places.size(); ++i) {
        const ZrGePoint3d from = inUcs(m_places[i]);
        // Angles at the places count from ANGBASE, even when those from the base count from the
        // last segment.
        offer(nearestWay(from, place, stepOfPlaces, zero));
        if (!m_extensions[i].isZeroLength())
            offer({from, m_extensions[i].normal()});
    }
    if (near.empty())
        return {};

    // Being stable, the sort keeps lines at equal distance in the order they were offered, the one
    // from the base first.
    std::stable_sort(near.begin(), near.end(),
                     [](const Near& a, const Near& b) { return a.distance < b.distance; });
    const auto result = [&](const ZrGePoint3d& found, std::initializer_list<const Line*> lines) {
        Tracked tracked{fromUcs(found), {}};
        for (const Line* line : lines)
            tracked.paths.push_back({fromUcs(line->from), tracked.point});
        return tracked;
    };
    // Pairs are tried with the nearest lines first, and the first crossing within the aperture
    // wins, even if a later pair crosses closer to the pointer.
    for (std::size_t i = 0; i < near.size(); ++i)
        for (std::size_t j = i + 1; j < near.size(); ++j) {
            std::optional<ZrGePoint3d> crossing = near[i].line.crossing(near[j].line);
            if (!crossing || pixelsBetween(*viewport, *crossing, place) > aperture())
                continue;
            crossing->z = place.z;
            return result(*crossing, {&near[i].line, &near[j].line});
        }
    // With ortho and a base, a single line isn't reported; only a crossing counts.
    if (isOrtho && base)
        return {};
    m_start = fromUcs(near[0].line.from);
    return result(near[0].line.foot(place), {&near[0].line});
}

const ZrGePoint3d* TrackingPoints::startOfPath() const
{
    // Points into this object, so it is good only until the next call of see, seeNothing, track or
    // reset.
    return m_start ? &*m_start : nullptr;
}

TrackingPoints* currentTrackingPoints()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<TrackingPoints>() : nullptr;
}
