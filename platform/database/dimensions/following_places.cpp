/*
 * Carries the line, arc and text of a dimension along when its measured points change. The state
 * before is caught first: PlacesBeside keeps the old points, legs and line, and OtherScales a
 * clone if there are several annotation contexts. Then the caller's change runs, and the new
 * places are worked out from the old state and the new points. Last, copies for other contexts get
 * the changed points and go through the same steps.
 */
#include "database/dimensions/following_places.h"

#include <cmath>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "database/annotative/annotation_data.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/figure.h"
#include "database/dimensions/measured_arc.h"
#include "database/ZrDbDimension.h"

namespace
{

struct Legs {
    ZrGePoint3d tip;
    ZrGeVector3d first, second;
};

// Of an angle between three points or two lines, or from the centre of an arc to its ends. Nothing: they are
// parallel, or it has none.
std::optional<Legs> legsOf(const ZrDbDimension& dimension)
{
    const ZrGePoint3d* const points = zr::dataOf(&dimension).points;
    const bool isOfLines = dimension.isKindOf(ZrDb2LineAngularDimension::desc());
    if (!isOfLines && !dimension.isAngular() && !dimension.isKindOf(ZrDbArcDimension::desc()))
        return {};
    Legs legs{points[0], points[1] - points[0], isOfLines ? points[3] - points[2] : points[2] - points[0]};
    const ZrGeVector3d normal = dimension.normal();
    const double turn = normal.dotProduct(legs.first.crossProduct(legs.second));
    if (legs.first.isZeroLength() || legs.second.isZeroLength() || legs.first.isParallelTo(legs.second))
        return {};
    // Moves the tip along the first line to where the second crosses it: lines from (0,0) to (1,0)
    // and from (3,-1) to (3,1) give 6 / 2 = 3, so (3,0). Parallel legs have to be out by now, as
    // turn would be 0.
    if (isOfLines)
        legs.tip +=
            legs.first * (normal.dotProduct((points[2] - points[0]).crossProduct(legs.second)) / turn);
    return legs;
}

// Has to be made before the points change, as it keeps copies of the old state. m_dimension is
// declared first because the other members are initialised from it.
class PlacesBeside
{
public:
    explicit PlacesBeside(ZrDbDimension& dimension)
        : m_dimension(dimension), m_legs(legsOf(dimension)), m_line(line())
    {
        for (int i = 0; i < dimension.pointCount(); ++i)
            m_points.push_back(zr::dataOf(&dimension).points[i]);
        if (const auto* const length = ZrDbLinearDimension::cast(&dimension))
            m_distance = length->lineDistance();
    }

    void follow() const
    {
        if (auto* const length = ZrDbLinearDimension::cast(&m_dimension))
            followLine(*length);
        else if (auto* const ordinate = ZrDbOrdinateDimension::cast(&m_dimension))
            followLeader(*ordinate);
        else
            followArc();
        zr::DimensionData& data = zr::dataOf(&m_dimension);
        // The old offset is split by the axes of the old line and laid out on those of the new
        // one: a text 2 along and 1 away stays so, however the line has turned.
        const ZrGeVector3d way = data.textPlace - m_line.middle;
        const Line now = line();
        if (data.isTextPlaced)
            data.textPlace = now.middle + now.along * way.dotProduct(m_line.along) +
                             now.away * way.dotProduct(m_line.away);
    }

    // An aligned line and an arc turn with their ends, unless somebody moves these themselves.
    void followTurn() const
    {
        const zr::DimensionData& data = zr::dataOf(&m_dimension);
        const bool turns = m_legs || m_dimension.isKindOf(ZrDbAlignedDimension::desc());
        // The last point places the line or arc. If it or the text differs from the snapshot,
        // nothing follows, so a place just chosen is not overwritten.
        if (turns && data.textPlace.isEqualTo(m_text) &&
            data.points[m_dimension.pointCount() - 1].isEqualTo(m_points.back()))
            follow();
    }

private:
    struct Line {
        ZrGePoint3d middle;
        ZrGeVector3d along, away; // 1 long
    };

    // On the same side of both legs, else it would tell another angle.
    void followArc() const
    {
        const std::optional<Legs> now = legsOf(m_dimension);
        if (!m_legs || !now)
            return;
        const ZrGeVector3d normal = m_dimension.normal(), way = m_points.back() - m_legs->tip;
        // Splits the old way to the arc into shares of the legs: with legs (2,0) and (0,3), a way
        // of (4,3) gives 2 and 1. The signs tell the side.
        const double turn = normal.dotProduct(m_legs->first.crossProduct(m_legs->second)),
                     along = normal.dotProduct(way.crossProduct(m_legs->second)) / turn,
                     across = normal.dotProduct(m_legs->first.crossProduct(way)) / turn;
        // The shares become lengths, here 4 and 3, on the new directions, so a leg that only grows
        // longer does not shift the arc sideways.
        const ZrGeVector3d there = now->first.normal() * (along * m_legs->first.length()) +
                                   now->second.normal() * (across * m_legs->second.length());
        // Where it is not an angle, the arc keeps its gap to what it measures: a first leg that
        // goes from 5 to 7 takes an arc at 8 to 10.
        const double growth =
            m_dimension.isAngular() ? 0 : now->first.length() - m_legs->first.length(); // of the arc
        if (!there.isZeroLength())
            setLastPoint(now->tip + there.normal() * (way.length() + growth));
    }

    // A level or upright one stays in its row unless both ends leave that.
    void followLine(ZrDbLinearDimension& length) const
    {
        // How far each end has moved across the line. If both went by 5, the old distance is set
        // again and the line goes along; if only one did, a rotated dimension keeps its line in
        // place.
        const ZrGeVector3d aside = length.normal().crossProduct(length.direction());
        const double first = aside.dotProduct(length.xLine1Point() - m_points[0]),
                     second = aside.dotProduct(length.xLine2Point() - m_points[1]);
        if (!length.isKindOf(ZrDbRotatedDimension::desc()) ||
            std::abs(first - second) <= ZrGeContext::gTol.equalPoint())
            length.setLineDistance(m_distance);
    }

    void followLeader(ZrDbOrdinateDimension& ordinate) const
    {
        // Only the share along the direction counts: with (1,0), a point that moves by (3,2) takes
        // the leader's end by (3,0).
        const ZrGeVector3d along = ordinate.direction(), way = ordinate.definingPoint() - m_points[1];
        ordinate.setLeaderEndPoint(ordinate.leaderEndPoint() + along * along.dotProduct(way));
    }

    void setLastPoint(const ZrGePoint3d& place) const
    {
        zr::dataOf(&m_dimension).points[m_dimension.pointCount() - 1] = place;
    }

    Line line() const
    {
        zr::DimensionFigure figure;
        m_dimension.getFigure(figure);
        const ZrGeVector3d way = figure.ends[1] - figure.ends[0];
        if (const auto* const ordinate =
                ZrDbOrdinateDimension::cast(&m_dimension)) // its text stands at the end
            return {figure.ends[1], ordinate->direction(),
                    m_dimension.normal().crossProduct(ordinate->direction())};
        // For an arc this is the chord. Ends that coincide give no direction, so that of the
        // figure is used.
        const ZrGeVector3d along = way.isZeroLength() ? figure.direction : way.normal();
        return {figure.isArc ? figure.centre + figure.away * figure.radius : figure.ends[0] + way / 2, along,
                figure.away};
    }

    ZrDbDimension& m_dimension;
    const std::optional<Legs> m_legs;
    const Line m_line;
    const ZrGePoint3d m_text = zr::dataOf(&m_dimension).textPlace;
    std::vector<ZrGePoint3d> m_points;
    double m_distance = 0; // of a straight line
};

// At each of its other scales an annotative dimension measures the same, but has a line and a text elsewhere.
class OtherScales
{
public:
    // With one context or none there is no clone, and follow does nothing.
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
        // The last point places the line and stays as the copy has it: of 3 points the first 2 are
        // taken over. Where a circle is measured, all are.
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
    const OtherScales others(dimension);
    const PlacesBeside places(dimension);
    move();
    places.followTurn();
    // Each copy comes through here with measureAlike as its move. Unless a circle is measured,
    // that leaves its last point alone, so its arc can follow even if the one here was dragged.
    others.follow(movePoints);
}

void zr::measureWithPlaces(ZrDbDimension& dimension, ZrDbDimAssoc::Line line,
                           const std::function<bool()>& measure)
{
    const auto measureThere = [=](ZrDbDimension& there, const std::function<bool()>& change) {
        const PlacesBeside places(there);
        const bool hasChanged = change();
        if (hasChanged && line == ZrDbDimAssoc::Line::Moves)
            places.follow();
        return hasChanged;
    };
    const OtherScales others(dimension);
    // If nothing was measured anew, the copies are left alone too. Otherwise they get the points
    // in any case, but their lines follow only with Moves.
    if (measureThere(dimension, measure))
        others.follow([&](ZrDbDimension& copy, const std::function<void()>& measureCopy) {
            measureThere(copy, [&] {
                measureCopy();
                return true;
            });
        });
}
