#include "database/dimensions/following_places.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "database/annotative/annotation_data.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/figure.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDbDimension.h"

namespace
{

struct Ends {
    double first, second;

    double least() const { return std::min(first, second); }
    double most() const { return std::max(first, second); }
};

// Of a place beside what is measured, or between its ends.
double placeOnPaper(double place, const Ends& before, const Ends& now)
{
    if (place <= before.least())
        return now.least() - (before.least() - place);
    if (place >= before.most())
        return now.most() + (place - before.most());
    return now.first + (now.second - now.first) * (place - before.first) / (before.second - before.first);
}

zr::DimensionFigure figureOf(const ZrDbDimension& dimension)
{
    zr::DimensionFigure figure;
    dimension.getFigure(figure);
    return figure;
}

// The arc of an angle, or of an arc's length. It goes with the sides where these go together: left behind, it
// would tell of the other side.
class FollowingArc
{
public:
    explicit FollowingArc(ZrDbDimension& dimension) : FollowingArc(dimension, dimension) {}
    FollowingArc(ZrDbDimension& dimension, const ZrDbDimension& before)
        : m_dimension(dimension), m_corners(cornersOf(before)), m_before(figureOf(before))
    {
        if (!m_corners.empty()) {
            m_arc = m_corners.back();
            m_corners.pop_back();
        }
    }

    void follow() const
    {
        if (const std::optional<ZrGePoint3d> place = placeNow(m_arc))
            return setArc(*place);
        std::vector<ZrGePoint3d> now = cornersOf(m_dimension);
        if (now.empty())
            return;
        now.pop_back();
        if (const std::optional<Legs> before = legsOf(m_corners), after = legsOf(now); before && after)
            setArc(placeBetween(*before, *after));
    }

    void followOnPaper() const
    {
        if (m_corners.empty())
            return;
        follow();
        std::vector<ZrGePoint3d> now = cornersOf(m_dimension);
        const ZrGePoint3d arc = now.back(), centre = figureOf(m_dimension).centre;
        now.pop_back();
        const Ends ends = waysFrom(m_before.centre, m_corners), endsNow = waysFrom(centre, now);
        const double radius = m_arc.distanceTo(m_before.centre);
        double radiusNow = placeOnPaper(radius, ends, endsNow);
        if (radiusNow <= 0) // there is no room for it
            radiusNow = radius / ends.most() * endsNow.most();
        if (const ZrGeVector3d way = arc - centre; !way.isZeroLength() && radiusNow > 0)
            setArc(centre + way.normal() * radiusNow);
    }

    // Of what lay beside the arc, as far from it.
    ZrGePoint3d placeOnPaperNow(const ZrGePoint3d& before) const
    {
        const zr::DimensionFigure now = figureOf(m_dimension);
        const std::optional<ZrGePoint3d> place = placeNow(before);
        const ZrGeVector3d way = place ? *place - now.centre : now.away;
        const double radius = now.radius + before.distanceTo(m_before.centre) - m_before.radius;
        return way.isZeroLength() ? before : now.centre + way.normal() * radius;
    }

    // Of what lay beside corners that have kept their shape.
    std::optional<ZrGePoint3d> placeNow(const ZrGePoint3d& before) const
    {
        std::vector<ZrGePoint3d> now = cornersOf(m_dimension);
        if (now.empty())
            return {};
        now.pop_back();
        for (const int side : {1, -1}) // or mirrored
            if (const auto place = placeOf(before, now, side); place && isSame(now, side))
                return place;
        return {};
    }

    // Whoever moves it alone means another angle.
    bool hasLostItsAngle() const
    {
        std::vector<ZrGePoint3d> now = cornersOf(m_dimension);
        if (now.empty())
            return false;
        const ZrGePoint3d arc = now.back();
        now.pop_back();
        const std::optional<Legs> before = legsOf(m_corners), after = legsOf(now);
        return before && after && now != m_corners && angleAt(m_arc, *before) != angleAt(arc, *after);
    }

private:
    struct Legs {
        ZrGePoint3d tip;
        ZrGeVector3d first, second; // 1 long
    };

    // Of a tip between two points, or of two lines.
    std::optional<Legs> legsOf(const std::vector<ZrGePoint3d>& corners) const
    {
        constexpr std::size_t ofPoints = 3;
        const bool hasTip = corners.size() == ofPoints;
        const ZrGeVector3d first = corners[hasTip ? 0 : 1] - corners[hasTip ? 2 : 0],
                           second = corners[hasTip ? 1 : 3] - corners[2];
        const double turn = m_dimension.normal().dotProduct(first.crossProduct(second));
        if (first.isZeroLength() || second.isZeroLength() || first.isParallelTo(second))
            return {};
        const double share =
            hasTip ? 0
                   : m_dimension.normal().dotProduct((corners[2] - corners[0]).crossProduct(second)) / turn;
        return Legs{(hasTip ? corners[2] : corners[0]) + first * share, first.normal(), second.normal()};
    }

    // Of the angles that the legs make. Between two lines there are four, else two.
    struct Angle {
        bool isAlongFirst, isAlongSecond;
        bool operator==(const Angle&) const = default;
    };
    Angle angleAt(const ZrGePoint3d& arc, const Legs& legs) const
    {
        const ZrGeVector3d offset = arc - legs.tip, normal = m_dimension.normal();
        const double turn = normal.dotProduct(legs.first.crossProduct(legs.second));
        const bool isAlongFirst = normal.dotProduct(offset.crossProduct(legs.second)) * turn >= 0,
                   isAlongSecond = normal.dotProduct(legs.first.crossProduct(offset)) * turn >= 0;
        if (m_dimension.isKindOf(ZrDb2LineAngularDimension::desc()))
            return {isAlongFirst, isAlongSecond};
        const bool isInner = isAlongFirst && isAlongSecond;
        return {isInner, isInner};
    }

    ZrGePoint3d placeBetween(const Legs& before, const Legs& after) const
    {
        const Angle angle = angleAt(m_arc, before);
        const ZrGeVector3d way =
            after.first * (angle.isAlongFirst ? 1 : -1) + after.second * (angle.isAlongSecond ? 1 : -1);
        return after.tip + way.normal() * m_arc.distanceTo(before.tip);
    }

    static std::vector<ZrGePoint3d> cornersOf(const ZrDbDimension& dimension)
    {
        std::vector<ZrGePoint3d> corners;
        const bool hasArc = dimension.isAngular() || dimension.isKindOf(ZrDbArcDimension::desc());
        for (int i = 0; hasArc && i < dimension.pointCount(); ++i)
            if (ZrGePoint3d corner; dimension.findMeasured(i, corner))
                corners.push_back(corner);
        return corners;
    }

    static Ends waysFrom(const ZrGePoint3d& centre, const std::vector<ZrGePoint3d>& corners)
    {
        const auto [nearest, farthest] = std::ranges::minmax(
            corners, {}, [&](const ZrGePoint3d& each) { return each.distanceTo(centre); });
        return {nearest.distanceTo(centre), farthest.distanceTo(centre)};
    }

    // By the way from the first corner to the farthest one.
    std::optional<ZrGePoint3d> placeOf(const ZrGePoint3d& before, const std::vector<ZrGePoint3d>& now,
                                       int side) const
    {
        const auto far = std::ranges::max_element(
            m_corners, {}, [&](const ZrGePoint3d& each) { return each.distanceTo(m_corners.front()); });
        const ZrGeVector3d old = *far - m_corners.front(),
                           way = now[static_cast<std::size_t>(far - m_corners.begin())] - now.front();
        if (now.size() != m_corners.size() || old.isZeroLength() || way.isZeroLength())
            return {};
        const ZrGeVector3d offset = before - m_corners.front(), normal = m_dimension.normal();
        const double along = offset.dotProduct(old) / old.dotProduct(old),
                     across = offset.dotProduct(normal.crossProduct(old)) / old.dotProduct(old);
        return now.front() + way * along + normal.crossProduct(way) * (across * side);
    }

    bool isSame(const std::vector<ZrGePoint3d>& now, int side) const
    {
        constexpr double near = 1e-6;
        for (std::size_t i = 0; i < now.size(); ++i)
            if (const auto place = placeOf(m_corners[i], now, side);
                !place || place->distanceTo(now[i]) > near * (1 + now[i].distanceTo(now.front())))
                return false;
        return true;
    }

    void setArc(const ZrGePoint3d& place) const
    {
        if (auto* const ofPoints = ZrDb3PointAngularDimension::cast(&m_dimension))
            ofPoints->setArcPoint(place);
        else if (auto* const ofLines = ZrDb2LineAngularDimension::cast(&m_dimension))
            ofLines->setArcPoint(place);
        else if (auto* const ofArc = ZrDbArcDimension::cast(&m_dimension))
            ofArc->setArcPoint(place);
    }

    ZrDbDimension& m_dimension;
    std::vector<ZrGePoint3d> m_corners;
    const zr::DimensionFigure m_before;
    ZrGePoint3d m_arc;
};

// The line of a length. It goes with both ends, and stays in its row with others where only one has gone
// aside.
class FollowingLine
{
public:
    explicit FollowingLine(ZrDbLinearDimension& dimension) : FollowingLine(dimension, dimension) {}
    FollowingLine(ZrDbLinearDimension& dimension, const ZrDbLinearDimension& before)
        : m_dimension(dimension), m_start(before.xLine1Point()), m_end(before.xLine2Point()),
          m_distance(before.lineDistance())
    {
    }

    void followOnPaper(zr::Seen seen) const
    {
        const ZrGeVector3d aside = m_dimension.normal().crossProduct(m_dimension.direction());
        const auto endsAt = [&](const ZrGePoint3d& start, const ZrGePoint3d& end) {
            const double half = aside.dotProduct(end - start) / 2;
            return Ends{-half, half}; // from the middle between them
        };
        m_dimension.setLineDistance(
            turnsWithEnds() ? (seen == zr::Seen::Mirrored ? -m_distance : m_distance)
                            : placeOnPaper(m_distance, endsAt(m_start, m_end),
                                           endsAt(m_dimension.xLine1Point(), m_dimension.xLine2Point())));
    }

    void follow() const
    {
        const bool goes = turnsWithEnds() || hasGoneAside(m_start, m_dimension.xLine1Point()) ==
                                                 hasGoneAside(m_end, m_dimension.xLine2Point());
        m_dimension.setLineDistance(goes ? m_distance : m_dimension.lineDistance());
    }

private:
    bool turnsWithEnds() const { return !m_dimension.isKindOf(ZrDbRotatedDimension::desc()); }

    bool hasGoneAside(const ZrGePoint3d& before, const ZrGePoint3d& now) const
    {
        constexpr double near = 1e-6;
        const ZrGeVector3d aside = m_dimension.normal().crossProduct(m_dimension.direction());
        return std::abs(aside.dotProduct(now - before)) > near;
    }

    ZrDbLinearDimension& m_dimension;
    const ZrGePoint3d m_start, m_end;
    const double m_distance;
};

// The leader of an ordinate. Only where all is seen elsewhere it leaves its row.
class FollowingLeader
{
public:
    FollowingLeader(ZrDbOrdinateDimension& dimension, const ZrDbOrdinateDimension& before)
        : m_dimension(dimension), m_place(before.definingPoint()), m_origin(before.origin()),
          m_end(before.leaderEndPoint())
    {
    }

    void followOnPaper() const
    {
        const ZrGePoint3d place = m_dimension.definingPoint();
        const ZrGeVector3d along = m_dimension.direction(), across = m_dimension.normal().crossProduct(along);
        const double end =
            placeOnPaper(across.dotProduct(m_end - m_place), {0, across.dotProduct(m_origin - m_place)},
                         {0, across.dotProduct(m_dimension.origin() - place)});
        m_dimension.setLeaderEndPoint(place + along * along.dotProduct(m_end - m_place) + across * end);
    }

private:
    ZrDbOrdinateDimension& m_dimension;
    const ZrGePoint3d m_place, m_origin, m_end;
};

// A text that somebody has placed goes with the whole dimension, and turns with its line.
class FollowingText
{
public:
    explicit FollowingText(ZrDbDimension& dimension) : FollowingText(dimension, dimension) {}
    FollowingText(ZrDbDimension& dimension, const ZrDbDimension& before)
        : m_dimension(dimension), m_before(figureOf(before)), m_place(zr::dataOf(&before).textPlace)
    {
    }

    void follow(const FollowingArc& arc) const
    {
        const zr::DimensionFigure now = figureOf(m_dimension);
        ZrGeVector3d way = now.ends[0] - m_before.ends[0];
        const bool goesAsAWhole = way.isEqualTo(now.ends[1] - m_before.ends[1]) &&
                                  (!now.isArc || way.isEqualTo(now.centre - m_before.centre));
        if (!goesAsAWhole && now.isArc)
            way = arc.placeNow(m_place).value_or(m_place) - m_place;
        else if (!goesAsAWhole) // the leader of an ordinate stays with its text
            way = m_dimension.isKindOf(ZrDbOrdinateDimension::desc()) ? ZrGeVector3d()
                                                                      : placeBeside(now) - m_place;
        move(m_place + way);
    }

    void followOnPaper(const FollowingArc& arc) const
    {
        const zr::DimensionFigure now = figureOf(m_dimension);
        move(now.isArc ? arc.placeOnPaperNow(m_place)
             : m_dimension.isKindOf(ZrDbOrdinateDimension::desc())
                 ? m_place + (now.ends[1] - m_before.ends[1])
                 : placeAlong(now));
    }
    bool hasStayed() const { return zr::dataOf(&m_dimension).textPlace.isEqualTo(m_place); }

private:
    void move(const ZrGePoint3d& place) const
    {
        zr::DimensionData& data = zr::dataOf(&m_dimension);
        const ZrGeVector3d normal = m_dimension.normal(), way = place - data.textPlace;
        if (data.isTextPlaced)
            data.textPlace += way - normal * way.dotProduct(normal); // its height is that of the plane
    }

    ZrGePoint3d placeBeside(const zr::DimensionFigure& now) const
    {
        if (!now.direction.isCodirectionalTo(m_before.direction) &&
            m_before.ends[0].distanceTo(m_before.ends[1]) > 0)
            return placeAlong(now);
        const ZrGeVector3d aside = m_dimension.normal().crossProduct(m_before.direction);
        return m_place + wayOfBoth(now, m_before.direction) + wayOfBoth(now, aside);
    }

    ZrGePoint3d placeAlong(const zr::DimensionFigure& now) const
    {
        const ZrGeVector3d offset = m_place - m_before.ends[0], normal = m_dimension.normal(),
                           aside = normal.crossProduct(m_before.direction);
        const bool turns = !m_dimension.isKindOf(ZrDbRotatedDimension::desc()); // or stays on its side
        const double place = placeOnPaper(offset.dotProduct(m_before.direction),
                                          {0, m_before.ends[0].distanceTo(m_before.ends[1])},
                                          {0, now.ends[0].distanceTo(now.ends[1])});
        return now.ends[0] + now.direction * place +
               (turns ? now.away * offset.dotProduct(m_before.away) : aside * offset.dotProduct(aside));
    }

    // What only grows at one end leaves it where it was put.
    ZrGeVector3d wayOfBoth(const zr::DimensionFigure& now, const ZrGeVector3d& axis) const
    {
        const double first = axis.dotProduct(now.ends[0] - m_before.ends[0]),
                     second = axis.dotProduct(now.ends[1] - m_before.ends[1]);
        if (first * second <= 0)
            return {};
        return axis * (std::abs(first) < std::abs(second) ? first : second);
    }

    ZrDbDimension& m_dimension;
    const zr::DimensionFigure m_before;
    const ZrGePoint3d m_place;
};

// All of a dimension is shown in one plane. That goes along when everything rises that it measures.
class FollowingPlane
{
public:
    explicit FollowingPlane(ZrDbDimension& dimension) : m_dimension(dimension), m_before(heights()) {}

    void follow() const
    {
        constexpr double near = 1e-6;
        const std::vector<double> now = heights();
        const double rise = now.front() - m_before.front(), elevation = m_dimension.elevation();
        for (std::size_t i = 0; i < now.size(); ++i)
            if (std::abs(now[i] - m_before[i] - rise) > near || std::abs(now[i] - elevation) <= near)
                return;
        if (std::abs(rise) <= near || m_dimension.setElevation(elevation + rise) != Zorv::eOk)
            return;
        zr::DimensionData& data = zr::dataOf(&m_dimension);
        data.textPlace += m_dimension.normal() * rise;
    }

private:
    std::vector<double> heights() const
    {
        const zr::DimensionData& data = zr::dataOf(&m_dimension);
        const bool hasOrigin = m_dimension.isKindOf(ZrDbOrdinateDimension::desc()); // that lies anywhere
        const int first = hasOrigin ? 1 : 0,
                  count = zr::measuresCircle(m_dimension) ? 2 : m_dimension.pointCount() - 1;
        std::vector<double> heights;
        for (int i = first; i < count; ++i)
            heights.push_back(m_dimension.normal().dotProduct(data.points[i].asVector()));
        return heights;
    }

    ZrDbDimension& m_dimension;
    const std::vector<double> m_before;
};

// All that lies beside what a dimension measures.
class FollowingPlaces
{
public:
    FollowingPlaces(ZrDbDimension& dimension, ZrDbDimAssoc::Line line)
        : m_dimension(dimension), m_line(line), m_arc(dimension), m_text(dimension), m_plane(dimension),
          m_before(line == ZrDbDimAssoc::Line::KeepsDistance ? dimension.clone() : nullptr)
    {
        if (auto* const length = ZrDbLinearDimension::cast(&dimension))
            m_row.emplace(*length);
    }

    void follow(bool hasChanged) const
    {
        m_plane.follow();
        if (!hasChanged || m_line == ZrDbDimAssoc::Line::Stays)
            return;
        if (const auto* const before = ZrDbDimension::cast(m_before.get())) {
            zr::layLineOnPaper(m_dimension, *before);
            return zr::layTextOnPaper(m_dimension, *before);
        }
        if (m_row)
            m_row->follow();
        else
            m_arc.follow();
        m_text.follow(m_arc);
    }

private:
    ZrDbDimension& m_dimension;
    const ZrDbDimAssoc::Line m_line;
    std::optional<FollowingLine> m_row;
    const FollowingArc m_arc;
    const FollowingText m_text;
    const FollowingPlane m_plane;
    const std::unique_ptr<ZrRxObject> m_before;
};

// At each of its other scales an annotative dimension measures the same, but has a line and a text elsewhere.
class OtherScales
{
public:
    explicit OtherScales(ZrDbDimension& dimension)
        : m_dimension(dimension),
          m_before(zr::annotationOf(dimension).contexts.size() > 1 ? dimension.clone() : nullptr)
    {
    }

    // `change` gets it as it was at one of them, and what takes it to where the dimension measures now.
    void follow(const std::function<void(ZrDbDimension&, const std::function<void()>&)>& change) const
    {
        const auto* const before = ZrDbDimension::cast(m_before.get());
        if (!before)
            return;
        zr::AnnotationData data = zr::annotationOf(m_dimension);
        data.contexts = zr::changedContexts(*before, [&](ZrDbEntity& entity) {
            auto& copy = static_cast<ZrDbDimension&>(entity);
            change(copy, [&] { measureAlike(copy); });
            return true;
        });
        zr::setAnnotation(m_dimension, std::move(data));
    }

private:
    void measureAlike(ZrDbDimension& copy) const
    {
        const int count = zr::measuresCircle(copy) ? copy.pointCount() : copy.pointCount() - 1;
        for (int i = 0; i < count; ++i)
            zr::dataOf(&copy).points[i] = zr::dataOf(&m_dimension).points[i];
    }

    ZrDbDimension& m_dimension;
    const std::unique_ptr<ZrRxObject> m_before;
};

} // namespace

void zr::movePoints(ZrDbDimension& dimension, const std::function<void()>& move)
{
    auto* const length = ZrDbAlignedDimension::cast(&dimension);
    const std::optional<FollowingLine> line = length ? std::optional<FollowingLine>(*length) : std::nullopt;
    const ZrGeVector3d direction = length ? length->direction() : ZrGeVector3d();
    const ZrGePoint3d place = length ? length->dimLinePoint() : ZrGePoint3d();
    const FollowingArc arc(dimension);
    const FollowingText text(dimension);
    const OtherScales others(dimension);
    move();
    if (length && length->dimLinePoint().isEqualTo(place) && !length->direction().isParallelTo(direction)) {
        line->follow();
        if (text.hasStayed())
            text.follow(arc);
    }
    if (dimension.isAngular() && arc.hasLostItsAngle())
        arc.follow();
    others.follow(movePoints);
}

void zr::measureWithPlaces(ZrDbDimension& dimension, ZrDbDimAssoc::Line line,
                           const std::function<bool()>& measure)
{
    const FollowingPlaces places(dimension, line);
    const OtherScales others(dimension);
    const bool hasChanged = measure();
    places.follow(hasChanged);
    if (hasChanged)
        others.follow([=](ZrDbDimension& copy, const std::function<void()>& measureCopy) {
            const FollowingPlaces there(copy, line);
            measureCopy();
            there.follow(true);
        });
}

void zr::layLineOnPaper(ZrDbDimension& dimension, const ZrDbDimension& before, Seen seen)
{
    if (auto* const length = ZrDbLinearDimension::cast(&dimension))
        FollowingLine(*length, static_cast<const ZrDbLinearDimension&>(before)).followOnPaper(seen);
    else if (auto* const ordinate = ZrDbOrdinateDimension::cast(&dimension))
        FollowingLeader(*ordinate, static_cast<const ZrDbOrdinateDimension&>(before)).followOnPaper();
    else
        FollowingArc(dimension, before).followOnPaper();
}

void zr::layTextOnPaper(ZrDbDimension& dimension, const ZrDbDimension& before)
{
    FollowingText(dimension, before).followOnPaper({dimension, before});
}
