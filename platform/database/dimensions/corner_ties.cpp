// Ends of dimensions that are moved to another corner belong to that one.
#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "database/body_extensions.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/shown_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "geometry/curves3d.h"

namespace
{

// Of corners that are seen in one place, the first one of those that lie as deep.
class Foremost
{
public:
    // Depths that differ by less count as equal, so noise in the coordinates can't decide: after
    // 5, a way of 4.9999999 changes nothing, while 4.9 takes over.
    static constexpr double rounding = 1e-6;

    // The least way wins, and among equal ones the first that was added. The order in which
    // callers add their points therefore matters.
    void add(const ZrDbPointRef& point, double way)
    {
        if (m_found && way >= m_way - rounding)
            return;
        m_found = point;
        m_way = way;
    }
    const std::optional<ZrDbPointRef>& found() const { return m_found; }

private:
    std::optional<ZrDbPointRef> m_found;
    double m_way = 0;
};

// Told by the class alone, without opening the object: bodies are those whose class has this
// extension.
bool isBody(ZrDbObjectId id)
{
    return id.objectClass()->queryX(ZrDbCutPointsPE::desc()) != nullptr;
}

// Finds the point of an object that lies where the dimension has its measured point `index`. The
// place is kept in the space of the dimension, and corners of objects are brought there to be
// compared; for questions to the objects themselves it is taken the other way with there(). The
// dimension and the shown points are held by reference and must outlive this.
class SoughtCorner
{
public:
    // `sight`: along which it may lie higher or lower. Nothing: it doesn't.
    SoughtCorner(const ZrDbDimension& dimension, int index, const zr::MeasuredSpace& space,
                 zr::ShownPoints& shown, const ZrGeVector3d& sight = {})
        : m_dimension(dimension), m_index(index), m_space(space), m_shown(shown), m_sight(sight),
          m_knowsDepth(!space.isOnSheet || zr::knowsDepths(dimension))
    {
        dimension.findMeasured(index, m_place);
        dimension.findOnObject(index, m_foot);
    }

    // The kinds are tried one after the other over all objects, so an end on any object comes
    // before a centre on the preferred one. Within a kind the preferred object wins at once.
    // Beside the dimension the first other object wins as well, while on a sheet the others are
    // compared by their depth.
    std::optional<ZrDbPointRef> findAmong(ZrDbObjectId block, ZrDbObjectId preferred)
    {
        std::vector<ZrDbObjectId> near = m_shown.near(block, m_space, m_place);
        std::erase_if(near, [&](ZrDbObjectId id) { return !canBeMeasured(id); });
        // Stable, since the order of the others decides between those that are equally deep.
        std::ranges::stable_partition(near, [=](ZrDbObjectId id) { return id == preferred; });
        for (const int kind : kinds) {
            Foremost foremost;
            for (const ZrDbObjectId id : near)
                if (const auto found = findOn(id, kind)) {
                    // The preferred object stands first in the list, so it is taken before any
                    // other could be compared with it.
                    if (id == preferred || !m_space.isOnSheet)
                        return found;
                    foremost.add(*found, wayTo(*found));
                }
            if (foremost.found())
                return foremost.found();
        }
        return {};
    }

    std::optional<ZrDbPointRef> findOn(ZrDbObjectId id)
    {
        for (const int kind : kinds)
            if (const auto found = findOn(id, kind))
                return found;
        return {};
    }

    // There are three ways to look: dimensions of circles look for the arc that they measure, ends
    // and middles of curves are found by their segments, and all else is left to the shown points.
    std::optional<ZrDbPointRef> findOn(ZrDbObjectId id, int kind)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto* const curve = ZrDbCurve::cast(entity.object());
        if (curve && zr::measuresCircle(m_dimension))
            return findArc(*curve, kind);
        if (curve && (kind == ZrDbPointRef::End || kind == ZrDbPointRef::Middle))
            return findOnCurve(*curve, kind);
        const ZrDbPointRef point{.geometry = id, .place = kind};
        return m_shown.isOn(point, m_dimension, m_index) ? std::optional(point) : std::nullopt;
    }

    bool isAt(const ZrDbPointRef& reference) const
    {
        // The point starts at the measured place in the object's space, and is then compared with
        // what find() leaves in it.
        ZrGePoint3d point = m_space.there(m_place);
        return reference.find(point, m_space.sight()) && isHere(point);
    }

    // Tells whether a tie still holds. For dimensions of circles the arc itself must still fit,
    // whatever the kind of the point. Else the point is looked up: if it is found, it must be at
    // its place, and if it isn't, only bodies count as having lost it.
    bool isStillOn(const ZrDbPointRef& point) const
    {
        // Opened with a null id for other dimensions, which skips the test of the arc.
        const ZrDbObjectPointer<ZrDbEntity> round(zr::measuresCircle(m_dimension) ? point.geometry
                                                                                  : ZrDbObjectId());
        if (const auto arc = round ? zr::arcOf(*round, point.segment) : std::nullopt)
            return isMeasured(*arc);
        ZrGePoint3d now = m_space.there(m_place);
        return point.find(now, m_space.sight()) ? isHere(now)
                                                : !isBody(point.geometry); // a half may have none
    }

    // A polyline may have another corner there, which is meant rather. Where nobody knows how deep that lies,
    // ends of open ones mean themselves.
    bool hasAnotherBefore(const ZrDbPointRef& point, bool hasOwnName) const
    {
        // Both ends are looked for as End, since findOnCurve tries Start along with it.
        const int kind = point.place == ZrDbPointRef::Start ? ZrDbPointRef::End : point.place;
        const ZrDbObjectPointer<ZrDbCurve> polyline(point.geometry);
        if (!m_knowsDepth && hasOwnName && polyline && !polyline->isClosed())
            return false;
        const auto found = polyline ? findOnCurve(*polyline, kind) : std::nullopt;
        ZrGePoint3d own, other;
        // Only corners with a numbered segment count, so single lines and arcs never have another
        // one. The other corner must be nearer by more than the rounding; when both are equally
        // deep, the present tie stays.
        return found && found->segment > 0 && point.find(own) && found->find(other) &&
               wayTo(other) < wayTo(own) - Foremost::rounding;
    }

    // On a sheet several objects may have a corner there. The least way leads to the one that is meant.
    double wayTo(const ZrDbPointRef& point) const
    {
        // Beside the dimension each way is 0, so there depth never decides between objects.
        return m_space.isOnSheet
                   ? wayTo(m_shown.withDepth(point, zr::kindOfMeasured(m_dimension, m_index, point),
                                             m_space.there(m_foot), m_space.sight()))
                   : 0;
    }

private:
    // In order of rank: a kind is only tried where the ones before it found nothing. Start is
    // missing, as it is looked for together with End.
    static constexpr int kinds[] = {ZrDbPointRef::End,       ZrDbPointRef::Centre, ZrDbPointRef::Quadrant,
                                    ZrDbPointRef::Insertion, ZrDbPointRef::Node,   ZrDbPointRef::Middle};

    // Leaves out what can't be seen: invisible objects, those on layers that are off or frozen,
    // and on a sheet also those whose layer is frozen in the viewport. Other dimensions are left
    // out too, or they would be tied to one another. A layer that can't be opened hides nothing.
    bool canBeMeasured(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (!entity || entity->isKindOf(ZrDbDimension::desc()) || entity->visibility() == ZrDb::kInvisible)
            return false;
        const ZrDbObjectPointer<ZrDbViewport> view(m_space.isOnSheet ? m_space.through : ZrDbObjectId());
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity->layerId());
        return !(layer && (layer->isOff() || layer->isFrozen())) &&
               !(view && view->isLayerFrozenInViewport(entity->layerId()));
    }

    bool isHere(const ZrGePoint3d& point) const
    {
        // The tolerance grows with the distance from the origin, as large coordinates keep fewer
        // decimals: at 1,000,000 it is 0.000001 + 0.001.
        constexpr double typed = 1e-6, share = 1e-9; // of the coordinates
        const ZrGeVector3d way = m_space.here(point, m_place) - m_place;
        // The share of the way along the sight is taken off, so heights don't count there. This
        // needs a sight that is 1 long; a null one takes nothing off, and all three directions
        // must fit.
        return (way - m_sight * way.dotProduct(m_sight)).length() <=
               typed + share * m_place.asVector().length();
    }

    // The foot may know how deep its corner lies. Else whoever looks there means what he sees.
    double wayTo(const ZrGePoint3d& corner) const
    {
        // Heights are measured from the foot, and the least result wins. With the foot at 0 and
        // corners at 0 and 3, known depths give 0 and 3, so the lower corner is taken. Unknown
        // ones give 0 and -3, so it is the upper one, which hides the other from above. Without a
        // sight, all get 0 beside the dimension.
        const ZrGeVector3d towards = m_space.isOnSheet ? ZrGeVector3d::kZAxis : m_sight;
        const double height = towards.dotProduct(m_space.toDimension * corner - m_foot);
        return m_knowsDepth ? std::abs(height) : -height;
    }

    // The centre and a place on it tell which one is meant.
    std::optional<ZrDbPointRef> findArc(const ZrDbCurve& curve, int kind) const
    {
        // The segment is only a proposal: its arc must also pass isMeasured. The kind has no part
        // in the search and is merely written into the result.
        const int segment = zr::segmentWithArc(curve, centre(), end());
        const std::optional<ZrGeCircArc3d> arc = zr::arcOf(curve, segment);
        return arc && isMeasured(*arc) ? std::optional(ZrDbPointRef{
                                             .geometry = curve.objectId(), .place = kind, .segment = segment})
                                       : std::nullopt;
    }
    bool isMeasured(const ZrGeCircArc3d& arc) const
    {
        // Both are needed: circles around one centre differ by the place on them, and circles
        // through one place by their centre.
        return zr::isAbout(arc, centre()) && zr::isOnArc(arc, end());
    }
    ZrGePoint3d centre() const { return m_space.there(zr::centreOfMeasured(m_dimension)); }
    ZrGePoint3d end() const
    {
        ZrGePoint3d end;
        // Point 1 is the one that must lie on the arc.
        m_dimension.findMeasured(1, end);
        return m_space.there(end);
    }

    // Those of polylines are told by the number of the segment.
    std::optional<ZrDbPointRef> findOnCurve(const ZrDbCurve& curve, int kind) const
    {
        const ZrDbObjectId id = curve.objectId();
        if (const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(&curve)) {
            // Segment i runs from the parameter i - 1 to i. With three segments the ends lie at 1,
            // 2 and 3, the middles at 0.5, 1.5 and 2.5, and the start of the first one at 0.
            const int count = static_cast<int>(segments->interval().upperBound());
            const double back = kind == ZrDbPointRef::Middle ? 0.5 : 0;
            Foremost foremost;
            const auto see = [&](double param, const ZrDbPointRef& point) {
                if (const ZrGePoint3d corner = segments->evalPoint(param); isHere(corner))
                    foremost.add(point, wayTo(corner));
            };
            for (int i = 1; i <= count; ++i)
                see(i - back, {.geometry = id, .place = kind, .segment = i});
            // Comes last on purpose: in a closed polyline, 0 and the last end are the same corner
            // and equally deep, so the end that was added before is kept.
            if (kind == ZrDbPointRef::End)
                see(0, {.geometry = id, .place = ZrDbPointRef::Start, .segment = 1});
            return foremost.found();
        }
        // Closed curves without segments have neither ends nor a middle to be tied to.
        if (curve.isClosed())
            return {};
        // Ends are tried before starts. For a middle both entries are the same.
        for (const int place : {kind, kind == ZrDbPointRef::End ? ZrDbPointRef::Start : kind})
            if (const ZrDbPointRef found{.geometry = id, .place = place}; isAt(found))
                return found;
        return {};
    }
    const ZrDbDimension& m_dimension;
    const int m_index;
    // A copy, since callers also hand over a temporary one.
    const zr::MeasuredSpace m_space;
    zr::ShownPoints& m_shown;
    const ZrGeVector3d m_sight;
    const bool m_knowsDepth;
    ZrGePoint3d m_place, m_foot; // as the dimension shows it, and as high as what it measures
};

// What stands beside the dimension, or in the model that it measured on the sheet.
std::optional<ZrDbPointRef> cornerUnder(const ZrDbDimension& dimension, int index, ZrDbObjectId before,
                                        zr::ShownPoints& shown)
{
    // What lies in the dimension's own block comes first, seen with the default space. Only if
    // nothing fits there is the model searched, through the viewport in which the former object
    // was measured.
    if (const auto found = SoughtCorner(dimension, index, {}, shown).findAmong(dimension.ownerId(), before))
        return found;
    ZrGePoint3d place;
    dimension.findMeasured(index, place);
    const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(dimension, before, place);
    // Opened to learn the block in which it lies, as its neighbours there are searched too. Away
    // from a sheet the id is null and the search ends.
    const ZrDbObjectPointer<ZrDbEntity> measured(space && space->isOnSheet ? before : ZrDbObjectId());
    return measured ? SoughtCorner(dimension, index, *space, shown).findAmong(measured->ownerId(), before)
                    : std::nullopt;
}

// Along which what it measures may lie higher or lower, as upper floors do in a plan. Null: it doesn't.
ZrGeVector3d heightAt(const ZrDbDimension& dimension, int index, const zr::MeasuredSpace& space)
{
    // Only where the foot differs from the shown place does the dimension tell of a height at all.
    // Elsewhere, on sheets and for circles the corner must fit in all directions.
    ZrGePoint3d place, foot;
    const bool isBesideLine = !space.isOnSheet && !zr::measuresCircle(dimension) &&
                              dimension.findMeasured(index, place) && dimension.findOnObject(index, foot) &&
                              !foot.isEqualTo(place);
    return isBesideLine ? dimension.normal() : ZrGeVector3d();
}

// How the point is found on what has taken it over. None: it is where it was.
std::optional<int> kindOfLost(const ZrDbPointRef& point, const ZrDbDimension& dimension, int index)
{
    // A point without an object was never tied, so it can't be lost.
    if (point.geometry.isNull())
        return {};
    const int kind = point.place == ZrDbPointRef::Start ? ZrDbPointRef::End : point.place;
    // An erased object has lost its point for certain; where it was needn't be asked.
    if (point.geometry.isErased())
        return kind;
    ZrGePoint3d place;
    dimension.findMeasured(index, place);
    const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(dimension, point.geometry, place);
    zr::ShownPoints shown;
    // Where no space can be told, the point counts as not lost.
    return space && !SoughtCorner(dimension, index, *space, shown, heightAt(dimension, index, *space))
                         .isStillOn(point)
               ? std::optional<int>(kind)
               : std::nullopt;
}

// What was cut in its middle ends there.
std::optional<ZrDbPointRef> findLost(const ZrDbPointRef& point, int kind, ZrDbObjectId object,
                                     SoughtCorner& corner)
{
    // A line from 0 to 10 is tied at its middle, 5. When it is cut there, the rest has its middle
    // at 2.5, but an end at 5, which the second search finds. Erased objects don't get this second
    // search.
    const auto found = corner.findOn(object, kind);
    const bool mayBeCutThere = kind == ZrDbPointRef::Middle && !point.geometry.isErased();
    return found || !mayBeCutThere ? found : corner.findOn(object, ZrDbPointRef::End);
}

// Spheres have no corners, texts no ends.
bool hasSuchPoint(const ZrDbPointRef& point, const ZrGePoint3d& near)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(point.geometry);
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> ids;
    const int kind = point.place == ZrDbPointRef::Start ? ZrDbPointRef::End : point.place;
    // Only whether there are such points matters here, not where they lie.
    entity->getOsnapPoints(kind, 0, near, near, {}, points, ids, {});
    return !points.isEmpty();
}

bool sharesName(const ZrDbPointRef& point, std::span<const ZrDbPointRef> all)
{
    // More than one, as the point itself is among them.
    return std::ranges::count_if(all, [&](const ZrDbPointRef& other) {
               return other.geometry == point.geometry && other.place == point.place &&
                      other.segment == point.segment;
           }) > 1;
}

// Which side of a polyline is meant is left out, or both ends have the same name.
bool mayMeanAnother(const ZrDbPointRef& point, std::span<const ZrDbPointRef> all)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(point.geometry);
    return (point.segment == 0 && zrdbSegmentsOf(entity.object())) || sharesName(point, all);
}

} // namespace

// Checks each point against the place that the dimension shows, and gathers a better one where it
// doesn't fit. The gathered points are put in only at the end and only together, so that two ends
// are never told by different rules.
void zr::tieToPointsThere(const ZrDbDimension& dimension, std::span<ZrDbPointRef> points)
{
    std::vector<std::pair<int, std::optional<ZrDbPointRef>>> meant;
    ShownPoints shown;
    for (int i = 0; i < std::ssize(points); ++i) {
        ZrDbPointRef& point = points[i];
        const ZrDbObjectPointer<ZrDbEntity> entity(point.geometry);
        const bool isRound = measuresCircle(dimension);
        ZrGePoint3d place;
        dimension.findMeasured(i, place);
        const auto space = measuredSpace(dimension, point.geometry, place);
        // Left as they are: points for which no space is known, those on references, and for
        // dimensions of circles those on curves.
        if (!space || ZrDbBlockReference::cast(entity.object()) ||
            (isRound && ZrDbCurve::cast(entity.object())))
            continue;
        if (isRound)
            point.place = kindOfMeasured(dimension, i, point);
        SoughtCorner corner(dimension, i, *space, shown, heightAt(dimension, i, *space));
        // A point that is at its place is kept, unless its polyline has another corner there that
        // comes before it. One that is elsewhere is kept too, if its object has such points and
        // the name can't mean another of them.
        if (corner.isAt(point) ? !corner.hasAnotherBefore(point, !sharesName(point, points))
                               : hasSuchPoint(point, space->there(place)) && !mayMeanAnother(point, points))
            continue;
        std::optional<ZrDbPointRef> found = corner.findOn(point.geometry);
        if (!found) // a plan tells sizes of what lies at heights, too
            found = SoughtCorner(dimension, i, *space, shown, dimension.normal()).findOn(point.geometry);
        meant.emplace_back(i, found);
    }
    // If one is missing, none is put in: with a corner found for point 0 but not for point 1, both
    // keep their old names. Only names of points that the object doesn't have at all are cleared.
    const bool isClear = std::ranges::all_of(meant, [](const auto& each) { return each.second.has_value(); });
    for (const auto& [index, point] : meant)
        if (isClear)
            points[index] = *point;
        else if (!hasSuchPoint(points[index], {}))
            points[index] = {};
}

// Gives the tip of an angle a tie of its own when both sides have theirs. Only the objects of the
// sides are asked, the first one before the second; if neither has a corner there, the tip stays
// free.
void zr::tieTip(const ZrDbDimension& dimension, std::span<ZrDbPointRef> points)
{
    constexpr int tip = 2;
    const ZrDbObjectId sides[] = {points[0].geometry, points[1].geometry};
    if (!dimension.isKindOf(ZrDb3PointAngularDimension::desc()) || !points[tip].geometry.isNull() ||
        std::ranges::any_of(sides, &ZrDbObjectId::isNull))
        return;
    ShownPoints shown;
    ZrGePoint3d place;
    dimension.findMeasured(tip, place);
    for (const ZrDbObjectId side : sides)
        if (const auto space = measuredSpace(dimension, side, place))
            if (const auto found = SoughtCorner(dimension, tip, *space, shown).findOn(side)) {
                points[tip] = *found;
                return;
            }
}

std::vector<std::pair<int, ZrDbPointRef>>
zr::lostPointsOn(const ZrDbObjectIdArray& objects, const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    using Points = std::vector<std::pair<int, ZrDbPointRef>>;
    // For each point the best object so far, kept as all the points that were found on it, since
    // their number decides.
    struct {
        Points points;
        double way = 0;
    } best[ZrDbDimAssoc::mostPoints]; // on the object that is meant for each of them
    std::optional<int> kinds[ZrDbDimAssoc::mostPoints];
    // Settled before any object is tried; points without a kind are still in their place and are
    // skipped below.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        kinds[i] = kindOfLost(ties.pointRef(i), dimension, i);
    ShownPoints shown;
    for (const ZrDbObjectId object : objects) {
        Points own;
        double ways[ZrDbDimAssoc::mostPoints] = {};
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
            ZrGePoint3d place;
            const auto space = kinds[i] && dimension.findMeasured(i, place)
                                   ? measuredSpace(dimension, object, place)
                                   : std::nullopt;
            if (!space)
                continue;
            SoughtCorner corner(dimension, i, *space, shown, heightAt(dimension, i, *space));
            if (const auto found = findLost(ties.pointRef(i), *kinds[i], object, corner)) {
                own.emplace_back(i, *found);
                ways[i] = corner.wayTo(*found);
            }
        }
        // Compared only when all points of the object are known. An object that takes over points
        // 0 and 1 beats one that has only point 0, however deep they lie; with equal numbers the
        // lesser way wins, then the earlier object. Each point chooses for itself, so two of them
        // may go to different objects.
        for (const auto& [index, point] : own)
            if (own.size() > best[index].points.size() ||
                (own.size() == best[index].points.size() &&
                 ways[index] < best[index].way - Foremost::rounding))
                best[index] = {own, ways[index]};
    }
    Points all;
    // The best object of a point may hold other points too. Only the point's own entry is taken,
    // so each index comes at most once, in rising order.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        std::ranges::copy_if(best[i].points, std::back_inserter(all),
                             [=](const auto& each) { return each.first == i; });
    return all;
}

// An object follows only if it still opens and has this one among its persistent reactors; a tie
// without that would never hear of changes.
bool ZrDbDimAssoc::follows(int index) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(pointRef(index).geometry);
    return entity && entity->hasPersistentReactor(objectId());
}

bool ZrDbDimAssoc::tieToCornerUnder(int index, zr::ShownPoints& shown)
{
    // The object that the point had before is preferred. If no corner is found the tie is cleared,
    // and listening starts only after a new one is stored.
    std::optional<ZrDbPointRef> corner;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId()); dimension)
        corner = cornerUnder(*dimension, index, pointRef(index).geometry, shown);
    if (setPointRef(index, corner.value_or(ZrDbPointRef())) == Zorv::eOk && corner)
        zr::listenTo(corner->geometry, objectId());
    return corner.has_value();
}

bool ZrDbDimAssoc::hasCornerUnder(int index, zr::ShownPoints& shown) const
{
    // The same search as in tieToCornerUnder, but nothing is stored.
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
    return dimension && cornerUnder(*dimension, index, pointRef(index).geometry, shown);
}
