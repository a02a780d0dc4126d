#include "database/ZrDbDimAssoc.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "database/annotative/annotation_data.h"
#include "database/clone/origins.h"
#include "database/curves/snap_points.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/following_places.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/shown_points.h"
#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/fields/field_code.h"
#include "database/filer/field_values.h"
#include "database/filer/objects_within.h"
#include "database/needed_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbField.h"
#include "database/ZrDbFollowerPE.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbViewport.h"
#include "geometry/matrices.h"

ZR_RX_CLASS(ZrDbDimAssoc, L"ZrDbObject", zrrxInstantiateClass<ZrDbDimAssoc>, 0, L"DIMASSOC")
ZR_FIELD_VERSION(ZrDbDimAssoc, 8)
ZR_RX_CLASS(ZrDbFollowerPE, L"ZrRxObject", nullptr)

using Status = Zorv::ErrorStatus;
using Data = zr::DimensionTies;

Data& zr::dataOf(const ZrDbDimAssoc* ties)
{
    return static_cast<Data&>(*ties->imp());
}
static Data& data(const ZrDbDimAssoc* ties)
{
    return zr::dataOf(ties);
}

// Points of objects

static bool findOnCurve(const ZrDbCurve& curve, const ZrDbPointRef& from, ZrGePoint3d& point)
{
    double start = 0, end = 0;
    if (curve.paramRange(start, end) != Zorv::eOk)
        return false;
    if (from.segment > 0) { // parameters of polylines count vertices
        constexpr double half = 0.5;
        const double back = from.place == ZrDbPointRef::Start                       ? 1
                            : from.place == ZrDbPointRef::Middle                    ? half
                            : from.place == ZrDbPointRef::Nearest && from.share > 0 ? 1 - from.share
                                                                                    : 0;
        return curve.pointAt(std::min(from.segment - back, end), point) == Zorv::eOk;
    }
    switch (from.place) {
    case ZrDbPointRef::Start: return curve.getStartPoint(point) == Zorv::eOk;
    case ZrDbPointRef::End: return curve.getEndPoint(point) == Zorv::eOk;
    default: break;
    }
    const double share = from.place == ZrDbPointRef::Middle ? 0.5 : from.share;
    double length = 0, param = 0;
    return curve.lengthAt(end, length) == Zorv::eOk &&
           curve.paramAtLength(length * share, param) == Zorv::eOk &&
           curve.pointAt(param, point) == Zorv::eOk;
}

bool ZrDbPointRef::find(ZrGePoint3d& point, const ZrGeVector3d& sight) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(geometry);
    if (!entity)
        return false;
    // Turned together with its dimension, a circle has no quadrant there any more, and no beginning where it
    // ends or from which to count.
    const bool isAnywhere = place == Quadrant || (place != Centre && ZrDbCircle::cast(entity.object()));
    if (const auto there = isAnywhere ? zr::placeOnArcs(*entity, point, sight) : std::nullopt) {
        point = *there;
        return true;
    }
    if (const auto* const curve = ZrDbCurve::cast(entity.object());
        curve && (place == Start || place == End || place == Middle || place == Nearest))
        return findOnCurve(*curve, *this, point);
    if (const auto arc = place == Centre && segment > 0 ? zr::arcOf(*entity, segment) : std::nullopt) {
        point = arc->center();
        return true;
    }
    const int kind = place == Start ? End : place; // only curves have a first one
    const std::vector<ZrGePoint3d> points = zr::pointsOf(*entity, kind, point, sight);
    if (points.empty()) // what a block shows goes with it
        return ZrDbBlockReference::cast(entity.object()) != nullptr;
    const auto wayTo = [&, before = point](const ZrGePoint3d& each) {
        return zr::wayAside(before, each, sight);
    };
    const double least = wayTo(*std::ranges::min_element(points, {}, wayTo)) + zr::blurAt(point);
    point = *std::ranges::min_element(points, {}, [&, before = point](const ZrGePoint3d& each) {
        return std::pair(wayTo(each) > least, each.distanceTo(before)); // one may lie behind the other
    });
    return true;
}

// Ties

ZrDbDimAssoc::ZrDbDimAssoc() : ZrDbObject(new Data) {}

ZrDbObjectId ZrDbDimAssoc::dimObjId() const
{
    return data(this).dimension;
}
const ZrDbPointRef& ZrDbDimAssoc::pointRef(int index) const
{
    static const ZrDbPointRef none;
    return index >= 0 && index < mostPoints ? data(this).points[index] : none;
}
Status ZrDbDimAssoc::setPointRef(int index, const ZrDbPointRef& reference)
{
    if (index < 0 || index >= mostPoints)
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] { data(this).points[index] = reference; });
}

void zr::listenTo(ZrDbObjectId object, ZrDbObjectId listener)
{
    followObjectAlone(listener, object);
}

static Status putBeside(ZrDbObjectId dimension, const wchar_t* key, ZrDbObject& object)
{
    ZrDbObjectId dictionaryId, id;
    {
        const ZrDbObjectPointer<ZrDbDimension> open(dimension, ZrDb::kForWrite);
        if (!open)
            return Zorv::eNotThatClass;
        if (open->extensionDictionary().isNull())
            open->createExtensionDictionary();
        dictionaryId = open->extensionDictionary();
    }
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(dictionaryId, ZrDb::kForWrite);
    return dictionary ? dictionary->setAt(key, &object, id) : dictionary.openStatus();
}

// On a sheet the lengths of the model are meant. A dimension that has a factor of its own does that already.
static constexpr const wchar_t* lengthFactor = L"DIMLFAC"; // below 0: on sheets alone

static double factorOf(const ZrDbDimension& dimension)
{
    return std::get<double>(dimension.variable(lengthFactor));
}

static void multiplyLengths(ZrDbDimension& dimension, double factor)
{
    dimension.setVariable(lengthFactor, factorOf(dimension) * factor);
}

// Its style has the factor of this scale already, as 50 for 1:50.
static bool isForView(const ZrDbDimension& dimension, double scale)
{
    constexpr double rounding = 1e-6;
    return std::abs(factorOf(dimension) * scale - 1) < rounding;
}

// What a sheet or a block shows moves with its viewport or reference, too. None: it lies beside the
// dimension.
static std::optional<zr::MeasuredSpace> listenThrough(const ZrDbDimension& dimension, int index,
                                                      const ZrDbPointRef& reference, ZrDbObjectId listener)
{
    ZrGePoint3d point;
    if (!dimension.findMeasured(index, point))
        return {};
    const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(dimension, reference.geometry, point);
    if (!space || space->through.isNull())
        return {};
    zr::listenTo(space->through, listener);
    return space;
}

static Status setScale(ZrDbDimAssoc& ties, double scale) // whoever follows has opened them for reading
{
    const bool isRead = !ties.isWriteEnabled();
    if (const Status status = ties.upgradeOpen(); status != Zorv::eOk)
        return status;
    const Status status = zr::setValue(&ties, data(&ties).scale, scale);
    if (isRead)
        ties.downgradeOpen();
    return status;
}

// The view may have got another scale, or have given way to another one.
static void tellLengthsThrough(ZrDbDimension& dimension, ZrDbDimAssoc& ties, double scale)
{
    const bool isNew = !zr::hasOwnValue(dimension, lengthFactor);
    const double before = data(&ties).scale;
    if (!isNew && (before == scale || !(before > 0)))
        return;
    if (setScale(ties, scale) != Zorv::eOk)
        return;
    if (isNew)
        multiplyLengths(dimension, isForView(dimension, scale) ? -1 : -1 / scale);
    else if (factorOf(dimension) < 0) // else somebody has set it for this one
        multiplyLengths(dimension, before / scale);
}

static void followThrough(ZrDbDimension& dimension, int index, ZrDbDimAssoc& ties)
{
    const std::optional<zr::MeasuredSpace> space =
        listenThrough(dimension, index, ties.pointRef(index), ties.objectId());
    if (space && space->isOnSheet)
        tellLengthsThrough(dimension, ties, space->scale);
}

static bool isReference(ZrDbObjectId id)
{
    return !id.isNull() && id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
}
static bool isCurve(ZrDbObjectId id)
{
    return !id.isNull() && id.objectClass()->isDerivedFrom(ZrDbCurve::desc());
}

// Whoever ties a dimension to where a symbol stands may call that an end, though nothing ends there. It has
// to outlast the symbol's contents.
static void tieToPlaceOfSymbol(const ZrDbDimension& dimension, int index, ZrDbPointRef& point)
{
    constexpr double near = 1e-6;
    const ZrDbObjectPointer<ZrDbBlockReference> symbol(isReference(point.geometry) ? point.geometry
                                                                                   : ZrDbObjectId());
    ZrGePoint3d place;
    if (!symbol || !dimension.findMeasured(index, place))
        return;
    const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(dimension, point.geometry, place);
    if (space && space->here(symbol->position(), place).distanceTo(place) < near &&
        !zr::ShownPoints().isOn(point, dimension, index))
        point.place = ZrDbPointRef::Insertion;
}

bool zr::isBetweenEnds(const ZrDbPointRef& point, const ZrDbDimension& dimension)
{
    return point.place == ZrDbPointRef::Nearest && !measuresCircle(dimension) && isCurve(point.geometry);
}

// Files of others count in their own way how far along a curve it lies. False: it lies beside that.
static bool tieToPlaceBetweenEnds(const ZrDbDimension& dimension, int index, ZrDbPointRef& point)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(point.geometry);
    ZrGePoint3d place, closest;
    const auto space = curve && dimension.findMeasured(index, place)
                           ? zr::measuredSpace(dimension, point.geometry, place)
                           : std::nullopt;
    if (!space)
        return false;
    const ZrGePoint3d there = space->there(place);
    const ZrGeVector3d sight = (space->toDimension.inverse() * dimension.normal()).normal();
    return curve->getClosestPointTo(there, sight, closest) == Zorv::eOk &&
           zr::wayAside(there, closest, sight) <= zr::blurAt(there) && zr::setShare(point, *curve, closest);
}

// Others may say how the place was found, such as where another line crosses that one.
static bool isPointOfObject(int place)
{
    constexpr int perpendicular = 8,
                  known[] = {ZrDbPointRef::Start,     ZrDbPointRef::End,  ZrDbPointRef::Middle,
                             ZrDbPointRef::Centre,    ZrDbPointRef::Node, ZrDbPointRef::Quadrant,
                             ZrDbPointRef::Insertion, perpendicular};
    return std::ranges::find(known, place) != std::end(known);
}

static bool runsAlong(const ZrDbDimension& dimension, const ZrDbPointRef& point)
{
    const auto* const length = ZrDbLinearDimension::cast(&dimension);
    const ZrDbObjectPointer<ZrDbCurve> curve(length ? point.geometry : ZrDbObjectId());
    ZrGePoint3d place;
    ZrGeVector3d way;
    double param = 0;
    if (!curve || !point.find(place) || curve->getParamAtPoint(place, param) != Zorv::eOk ||
        curve->tangentAt(param, way) != Zorv::eOk)
        return false;
    const auto space = zr::measuredSpace(dimension, point.geometry, length->xLine1Point());
    return space && std::abs((space->toDimension * way).normal().dotProduct(length->direction().normal())) >
                        std::numbers::sqrt2 / 2;
}

// Aslant, a size depends on both lines that cross there.
static bool dependsOnBoth(const ZrDbDimension& dimension)
{
    return !dimension.isKindOf(ZrDbRotatedDimension::desc());
}

// Where two lines cross, the size follows the one that lies across the dimension. One along a wall goes with
// that up to its end, though another one meets it there.
static void tieToCurves(const ZrDbDimension& dimension, int index, ZrDbObjectId& crossing,
                        ZrDbPointRef& point)
{
    const auto tieTo = [&](ZrDbObjectId curve) {
        ZrDbPointRef found = point;
        found.geometry = curve;
        found.place = ZrDbPointRef::Nearest;
        const bool isThere =
            zr::isBetweenEnds(found, dimension) && tieToPlaceBetweenEnds(dimension, index, found);
        if (isThere)
            point = found;
        return isThere;
    };
    const bool isTied = tieTo(point.geometry);
    if (isTied && point.place != ZrDbPointRef::Nearest && dependsOnBoth(dimension))
        crossing = {};
    else if (!isTied || runsAlong(dimension, point))
        tieTo(crossing);
}

// Whoever ties a radius to an outline may leave out which of its arcs is meant, or name the side that ends
// there.
static void tieToArcs(const ZrDbDimension& dimension, ZrDbPointRef (&points)[ZrDbDimAssoc::mostPoints])
{
    ZrGePoint3d end;
    dimension.findMeasured(1, end);
    for (const int i : {0, 1}) {
        const ZrDbObjectPointer<ZrDbEntity> outline(points[i].geometry);
        const auto space = outline ? zr::measuredSpace(dimension, points[i].geometry, end) : std::nullopt;
        if (!space || zr::arcOf(*outline, points[i].segment))
            continue;
        if (const int segment = zr::segmentWithArc(*outline, space->there(zr::centreOfMeasured(dimension)),
                                                   space->there(end)))
            points[i].segment = segment;
    }
}

// An object is in several places where its block is: then the one of them is meant that the dimension
// measures.
static void tieToReferences(ZrDbObjectId id, Data& ties)
{
    ZrDbPointRef(&points)[ZrDbDimAssoc::mostPoints] = ties.points;
    const ZrDbObjectPointer<ZrDbDimension> dimension(id);
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d place; dimension->findMeasured(i, place))
            if (const ZrDbObjectId shown = zr::referenceThatShows(*dimension, points[i], place);
                !shown.isNull())
                points[i].geometry = shown;
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
        tieToPlaceOfSymbol(*dimension, i, points[i]);
        if (!isPointOfObject(points[i].place))
            tieToCurves(*dimension, i, ties.crossing[i], points[i]);
    }
    const bool isRound = dimension && zr::measuresCircle(*dimension);
    if (isRound)
        tieToArcs(*dimension, points);
    for (const int i : {0, 1}) // a circle goes as a whole
        if (isRound && points[i].geometry.isNull() && !isCurve(points[1 - i].geometry))
            points[i] = points[1 - i];
    if (dimension) {
        zr::tieToPointsThere(*dimension, points);
        zr::tieTip(*dimension, points);
    }
}

// Its points know how high the objects lie, though it is shown in a plane of its own: else it would rise to
// them with the first change.
static void rememberHeight(const ZrDbDimension& dimension, int index, const ZrDbPointRef& reference)
{
    ZrGePoint3d place;
    const bool isRound = zr::measuresCircle(dimension);
    const ZrDbObjectPointer<ZrDbEntity> entity(reference.geometry);
    const auto space = entity && dimension.findMeasured(index, place)
                           ? zr::measuredSpace(dimension, reference.geometry, place)
                           : std::nullopt;
    if (!space || space->isOnSheet)
        return;
    dimension.findOnObject(index, place);
    ZrGePoint3d there = space->there(place);
    if (const auto arc = isRound ? zr::arcOf(*entity, reference.segment) : std::nullopt)
        there = arc->center();
    else if (!reference.find(there))
        return;
    const ZrGeVector3d normal = dimension.normal();
    const double height = normal.dotProduct(space->here(there, place).asVector());
    const auto raise = [&](ZrGePoint3d& point) {
        point += normal * (height - normal.dotProduct(point.asVector()));
    };
    zr::DimensionData& data = zr::dataOf(&dimension);
    raise(data.points[zr::tiedPoint(dimension, index)]);
    if (isRound)
        raise(data.points[1 - index]);
}

// What it would follow may lie in the model, and no view of its sheet there, or in a block that stands
// elsewhere.
static bool seesWhatItMeasures(ZrDbObjectId id, const ZrDbPointRef (&points)[ZrDbDimAssoc::mostPoints])
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(id);
    bool isTied = false;
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
        ZrGePoint3d place;
        if (points[i].geometry.isNull() || !dimension->findMeasured(i, place))
            continue;
        if (zr::measuredSpace(*dimension, points[i].geometry, place))
            return true;
        isTied = true;
    }
    return !isTied;
}

namespace
{
enum class ToldSize { Right, Old, None };
}

// The copy has no view or block around it.
static void measureThrough(const ZrDbDimension& dimension, int index, const ZrDbPointRef& reference,
                           const ZrDbDimension::PlaceNow& placeNow, ZrDbDimension& copy)
{
    ZrGePoint3d place;
    const auto space = !zr::measuresCircle(dimension) && dimension.findMeasured(index, place)
                           ? zr::measuredSpace(dimension, reference.geometry, place)
                           : std::nullopt;
    ZrGePoint3d point = space ? space->there(place) : place;
    if (space && placeNow)
        point = placeNow(reference.geometry, point);
    if (space && reference.find(point, space->sight()))
        zr::dataOf(&copy).points[zr::tiedPoint(dimension, index)] = space->here(point, place);
}

// What it measures may have changed since it was made. One that tells the right size stays as it was drawn,
// also beside the corners. None: both ends are tied to one point, and would tell 0 from the next change on.
static ToldSize sizeTold(const ZrDbDimAssoc& ties, const ZrDbDimension::PlaceNow& placeNow = {})
{
    constexpr double same = 1e-6;
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    const std::unique_ptr<ZrRxObject> copy(dimension ? dimension->clone() : nullptr);
    auto* const now = ZrDbDimension::cast(copy.get());
    for (int i = 0; now && i < ZrDbDimAssoc::mostPoints; ++i) {
        const ZrDbObjectPointer<ZrDbEntity> measured(ties.pointRef(i).geometry);
        if (!measured || (!placeNow && isReference(measured->objectId())))
            continue;
        if (measured->ownerId() == dimension->ownerId())
            now->measureAt(i, ties.pointRef(i), placeNow);
        else
            measureThrough(*dimension, i, ties.pointRef(i), placeNow, *now);
    }
    if (!now || std::abs(now->measurement() - dimension->measurement()) <= same)
        return ToldSize::Right;
    return now->measurement() > same ? ToldSize::Old : ToldSize::None;
}

bool ZrDbDimAssoc::wouldTellNothing(const ZrDbDimension::PlaceNow& placeNow) const
{
    return !pointRef(0).geometry.isNull() && !pointRef(1).geometry.isNull() &&
           ZrDbObjectPointer<ZrDbLinearDimension>(dimObjId()) && sizeTold(*this, placeNow) == ToldSize::None;
}

Status ZrDbDimAssoc::post(ZrDbObjectId dimension)
{
    const auto isTied = [](const ZrDbPointRef& point) { return !point.geometry.isNull(); };
    const bool wasTied = std::ranges::any_of(data(this).points, isTied);
    data(this).dimension = dimension;
    tieToReferences(dimension, data(this));
    if (wasTied && std::ranges::none_of(data(this).points, isTied))
        return Zorv::eNotApplicable;
    if (!seesWhatItMeasures(dimension, data(this).points))
        return Zorv::eNoViewport;
    if (sizeTold(*this) == ToldSize::None)
        return Zorv::eNotApplicable;
    if (const Status status = putBeside(dimension, dictionaryKey, *this); status != Zorv::eOk)
        return status;
    zr::listenTo(dimension, objectId());
    for (const ZrDbPointRef& point : data(this).points)
        if (!point.geometry.isNull())
            zr::listenTo(point.geometry, objectId());
    if (const ZrDbObjectPointer<ZrDbDimension> open(dimension, ZrDb::kForWrite); open)
        for (int i = 0; i < mostPoints; ++i) {
            followThrough(*open, i, *this);
            rememberHeight(*open, i, pointRef(i));
        }
    zr::ShownPoints shown;
    rememberCorners(shown);
    return sizeTold(*this) == ToldSize::Old ? updateDimension() : Zorv::eOk;
}

// Plans and elevations are meant to tell what is level or upright of a slope. Who has given it another factor
// knows.
bool ZrDbDimAssoc::isSeenAslant() const
{
    const ZrDbObjectPointer<ZrDbLinearDimension> dimension(dimObjId());
    const std::vector<zr::TiedEnd> ends =
        dimension ? zr::tiedEnds(*this, *dimension) : std::vector<zr::TiedEnd>();
    if (ends.size() != 2 || !ends[0].space || !ends[1].space || !ends[0].space->isOnSheet)
        return false;
    constexpr double blur = 1e-6;
    const double factor =
        std::abs(std::get<double>(dimension->variable(lengthFactor)) * ends[0].space->scale);
    const ZrGeVector3d sight = ends[0].space->sight();
    const ZrGeVector3d way = ends[1].space->there(ends[1].foot) - ends[0].space->there(ends[0].foot);
    return std::abs(factor - 1) < blur && std::abs(sight.z) > blur && std::abs(sight.z) < 1 - blur &&
           std::abs(way.normal().dotProduct(sight)) > blur;
}

// Of a polyline. Other curves are measured as a whole.
static int segmentCount(const ZrDbObjectId curve)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(curve);
    const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(entity.object());
    return segments ? static_cast<int>(segments->interval().upperBound()) : 0;
}

int ZrDbDimAssoc::keepPlaces(ZrDbObjectId curve, const ZrDbObjectIdArray& splitOff)
{
    int lost = 0;
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
    for (int i = 0; dimension && i < mostPoints; ++i) {
        ZrDbPointRef point = pointRef(i);
        if (point.geometry != curve || !zr::isBetweenEnds(point, *dimension))
            continue;
        const auto isOn = [&](ZrDbObjectId id) {
            point.geometry = id;
            return isCurve(id) && tieToPlaceBetweenEnds(*dimension, i, point);
        };
        const bool isThere = isOn(curve) || std::ranges::any_of(splitOff, isOn);
        if (setPointRef(i, isThere ? point : ZrDbPointRef()) == Zorv::eOk && isThere)
            zr::listenTo(point.geometry, objectId());
        lost += !isThere;
    }
    return lost;
}

bool ZrDbDimAssoc::completeOthers()
{
    const auto isTied = [](const ZrDbPointRef& point) { return !point.geometry.isNull(); };
    ZrDbPointRef(&points)[mostPoints] = data(this).points;
    const auto told = std::ranges::count_if(points, isTied);
    for (ZrDbPointRef& point : points)
        if (point.geometry.isErased())
            point = {};
        else if (isCurve(point.geometry) &&
                 (point.segment < 0 || point.segment > segmentCount(point.geometry)))
            point.segment = 0;
    tieToReferences(dimObjId(), data(this));
    const auto found = std::ranges::count_if(points, isTied);
    if (found == 0 || dimObjId().isErased() || !seesWhatItMeasures(dimObjId(), points) ||
        sizeTold(*this) == ToldSize::None) {
        removeAssociativity();
        return false;
    }
    zr::listenTo(dimObjId(), objectId()); // simple programs leave that out
    for (const ZrDbPointRef& point : points)
        zr::listenTo(point.geometry, objectId());
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId(), ZrDb::kForWrite);
    const bool hasPicture =
        dimension && zr::dataOf(dimension.object()).shownBlock(); // with the numbers that it told
    for (int i = 0; dimension && i < mostPoints; ++i)
        if (hasPicture)
            listenThrough(*dimension, i, points[i], objectId());
        else
            followThrough(*dimension, i, *this);
    const bool followsAll = (dimension && !dependsOnBoth(*dimension)) ||
                            std::ranges::all_of(data(this).crossing, &ZrDbObjectId::isNull);
    return found >= told && followsAll;
}

// The length of an arc is told by its ends, but its centre goes with it.
static bool followCentre(ZrDbArcDimension& length, const ZrDbDimAssoc& ties)
{
    for (const int i : {0, 1}) {
        const ZrDbPointRef& foot = ties.pointRef(i);
        const ZrDbObjectPointer<ZrDbEntity> curve(ties.follows(i) ? foot.geometry : ZrDbObjectId());
        const auto arc = curve ? zr::arcOf(*curve, foot.segment) : std::nullopt;
        const auto space =
            arc ? zr::measuredSpace(length, foot.geometry, length.xLine1Point()) : std::nullopt;
        if (!space || !zr::isOnArc(*arc, space->there(length.xLine1Point())) ||
            !zr::isOnArc(*arc, space->there(length.xLine2Point())))
            continue;
        const ZrGePoint3d centre = space->here(arc->center(), length.centerPoint());
        return !centre.isEqualTo(length.centerPoint()) && length.setCenterPoint(centre) == Zorv::eOk;
    }
    return false;
}

// A copy that came without what it measured stays where it is, and tells what it told.
static bool measuresSomething(const ZrDbDimAssoc& ties)
{
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.follows(i))
            return true;
    return false;
}

// Together with the others, so that arcs and lines see where all of them have gone.
static bool moveFreePoints(ZrDbDimension& dimension, const ZrDbDimAssoc& ties, const ZrGeMatrix3d& way)
{
    bool hasMoved = false;
    const int count = way.isEqualTo({}) ? 0 : static_cast<int>(dimension.feet().size());
    for (int i = 0; i < count; ++i)
        if (ZrGePoint3d place; !ties.follows(i) && dimension.findOnObject(i, place))
            hasMoved |= dimension.setFoot(i, way * place) == Zorv::eOk;
    return hasMoved;
}

Status ZrDbDimAssoc::updateDimension(Line line, const ZrDbDimension::PlaceNow& placeNow,
                                     const ZrGeMatrix3d& wayOfFree)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId(), ZrDb::kForWrite);
    if (!dimension)
        return dimension.openStatus();
    zr::measureWithPlaces(*dimension, line, [&] {
        bool hasChanged = false;
        for (int i = 0; i < mostPoints; ++i)
            if (follows(i)) // one end alone may lie on a new view, or go beyond its edge
                followThrough(*dimension, i, *this);
        for (int i = 0; i < mostPoints; ++i) {
            const ZrDbPointRef& reference = pointRef(i);
            if (!follows(i))
                continue;
            const bool isMeasuredOnce = i == 0 && follows(1) && zr::measuresCircle(*dimension) &&
                                        isCurve(pointRef(1).geometry); // as a whole
            if (!isMeasuredOnce)
                hasChanged |= dimension->measureAt(i, reference, placeNow);
        }
        hasChanged |= measuresSomething(*this) && moveFreePoints(*dimension, *this, wayOfFree);
        if (auto* const length = ZrDbArcDimension::cast(dimension.object()))
            hasChanged |= followCentre(*length, *this);
        return hasChanged;
    });
    return Zorv::eOk;
}

std::vector<zr::TiedEnd> zr::tiedEnds(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    std::vector<TiedEnd> ends;
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        TiedEnd end{.index = i, .point = ties.pointRef(i)};
        if (!ties.follows(i) || !dimension.findMeasured(i, end.place))
            continue;
        dimension.findOnObject(i, end.foot);
        end.space = measuredSpace(dimension, end.point.geometry, end.place);
        ends.push_back(std::move(end));
    }
    return ends;
}

ZrDbObjectId zr::viewOf(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d place; ties.follows(i) && dimension.findMeasured(i, place))
            if (const auto space = zr::measuredSpace(dimension, ties.pointRef(i).geometry, place);
                space && space->isOnSheet)
                return space->through;
    return {};
}

void ZrDbDimAssoc::rememberScale(ZrDbObjectId viewport, double scale)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(data(this).scale > 0 ? ZrDbObjectId() : dimObjId());
    if (!dimension)
        return;
    const ZrDbObjectId id = zr::viewOf(*this, *dimension);
    const ZrDbObjectPointer<ZrDbViewport> now(id == viewport ? ZrDbObjectId() : id);
    if (!now || !now->hasPersistentReactor(objectId())) // else it wasn't this one
        setScale(*this, scale);
}

void ZrDbDimAssoc::tellLengthsSeenThere()
{
    const bool isCopy = data(this).scale > 0 && !measuresSomething(*this);
    const ZrDbObjectPointer<ZrDbDimension> dimension(isCopy ? dimObjId() : ZrDbObjectId(), ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbViewport> view(dimension ? zr::viewUnder(*dimension) : ZrDbObjectId());
    if (view)
        tellLengthsThrough(*dimension, *this, view->customScale());
}

Status ZrDbDimAssoc::removeAssociativity()
{
    const Status status = assertWriteEnabled();
    return status == Zorv::eOk ? erase() : status;
}

void ZrDbDimAssoc::completeCopy(const ZrDbDimAssoc& original, const ZrDbIdMapping& copies) const
{
    const bool hasLeft = original.database() != database();
    double& scale = data(this).scale;
    if (hasLeft && original.database()->insunits() != database()->insunits())
        scale = 0; // views here show another unit
    const ZrDbObjectPointer<ZrDbDimension> dimension(original.dimObjId()), copy(dimObjId());
    const bool isOnOtherSheet = dimension && copy && copy->ownerId() != dimension->ownerId();
    for (int i = 0; dimension && i < mostPoints; ++i) {
        const ZrDbObjectId measured = original.pointRef(i).geometry, here = pointRef(i).geometry;
        ZrGePoint3d point;
        if (measured.isErased() || here != (hasLeft ? ZrDbObjectId() : measured) ||
            !dimension->findMeasured(i, point))
            continue;
        const std::optional<zr::MeasuredSpace> space = zr::measuredSpace(*dimension, measured, point);
        if (space && space->isOnSheet && !hasLeft && !(scale > 0))
            scale = space->scale;
        const ZrDbObjectId shows = space ? copies.find(space->through) : ZrDbObjectId();
        const bool waits = !space && isOnOtherSheet; // for a view
        if (shows.isNull() && !waits)
            continue;
        if (!shows.isNull())
            zr::listenTo(shows, objectId());
        if (hasLeft)
            data(this).origins[i] = zr::originOf(measured, *original.database());
        else
            zr::listenTo(measured, objectId());
    }
}

bool zr::measureModelAgain(ZrDbDimAssoc& ties, const std::function<ZrDbObjectId(int)>& counterpart)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    std::vector<std::pair<int, ZrDbPointRef>> found;
    bool isWhole = true; // else it would follow at one end alone
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
        const ZrString origin = std::exchange(data(&ties).origins[i], {});
        if (origin.empty())
            continue;
        ZrDbPointRef reference = ties.pointRef(i);
        reference.geometry = objectAt(origin, *ties.database());
        if (reference.geometry.isNull())
            reference.geometry = counterpart(i);
        // Another drawing may have begun as a copy of this one, and have another object in its place.
        isWhole = isWhole && ShownPoints().isOn(reference, *dimension, i);
        found.emplace_back(i, reference);
    }
    for (const auto& [index, reference] : isWhole ? found : decltype(found)())
        if (ties.setPointRef(index, reference) == Status::eOk)
            listenTo(reference.geometry, ties.objectId());
    return isWhole;
}

void ZrDbDimAssoc::watchedModified(const ZrDbObject* object)
{
    if (const auto tell = zrdbEditorHooks().mustFollow)
        tell(object->objectId() == dimObjId() ? dimObjId() : objectId(), object->objectId());
}
void ZrDbDimAssoc::watchedErased(const ZrDbObject* object, bool)
{
    watchedModified(object);
}

// Filing

static bool hasOrigins(const ZrDbDimAssoc& ties)
{
    return !std::ranges::all_of(data(&ties).origins, &ZrString::empty);
}
static bool hasCornersInFiles(const ZrDbDimAssoc& ties)
{
    return !std::ranges::all_of(data(&ties).cornersInFiles, &std::vector<zr::CornerInFile>::empty);
}
static bool hasScale(const ZrDbDimAssoc& ties)
{
    return data(&ties).scale != 0;
}
static bool hasPlaces(const ZrDbDimAssoc& ties)
{
    return !data(&ties).places.now.empty();
}
static bool hasFormerPieces(const ZrDbDimAssoc& ties)
{
    return std::ranges::any_of(data(&ties).cornersInFiles, [](const std::vector<zr::CornerInFile>& corners) {
        return std::ranges::any_of(corners,
                                   [](const zr::CornerInFile& each) { return each.before != nullptr; });
    });
}
static bool hasCornersFartherIn(const ZrDbDimAssoc& ties)
{
    return std::ranges::any_of(data(&ties).cornersInFiles, [](const std::vector<zr::CornerInFile>& corners) {
        return std::ranges::any_of(corners, [](const zr::CornerInFile& each) { return !each.path.empty(); });
    });
}
static bool isBodyFartherIn(const zr::CornerInFile& corner)
{
    return corner.before && !corner.path.empty();
}
static bool hasBodiesFartherIn(const ZrDbDimAssoc& ties)
{
    return std::ranges::any_of(data(&ties).cornersInFiles, [](const std::vector<zr::CornerInFile>& corners) {
        return std::ranges::any_of(corners, isBodyFartherIn);
    });
}
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 2, hasOrigins)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 3, hasCornersInFiles)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 4, hasScale)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 5, hasPlaces)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 6, hasFormerPieces)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 7, hasCornersFartherIn)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 8, hasBodiesFartherIn)

void ZrDbDimAssoc::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    filer->writeSoftPointerId(data(this).dimension);
    for (const ZrDbPointRef& point : data(this).points) {
        filer->writeSoftPointerId(point.geometry);
        filer->writeInt(point.place);
        filer->writeInt(point.segment);
        filer->writeReal(point.share);
    }
    for (const ZrString& origin : data(this).origins)
        if (filer->hasFields(desc(), 2))
            filer->writeText(origin);
    for (const std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles) {
        if (!filer->hasFields(desc(), 3))
            break;
        filer->writeInt(std::ssize(corners));
        for (const zr::CornerInFile& corner : corners) {
            filer->writeUInt(corner.piece);
            filer->writeInt(corner.kind);
            filer->writeInt(corner.index);
            filer->writeInt(corner.count);
        }
    }
    if (filer->hasFields(desc(), 4))
        filer->writeReal(data(this).scale);
    if (filer->hasFields(desc(), 5)) {
        zr::write(*filer, data(this).places.chosen);
        zr::write(*filer, data(this).places.now);
        zr::write(*filer, data(this).places.way);
    }
    for (const std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles)
        for (const zr::CornerInFile& corner : corners)
            if (filer->hasFields(desc(), 6)) {
                filer->writeBool(corner.before != nullptr);
                if (corner.before)
                    zr::writeWithin(*filer, *corner.before);
            }
    for (const std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles)
        for (const zr::CornerInFile& corner : corners)
            if (filer->hasFields(desc(), 7)) {
                filer->writeInt(std::ssize(corner.path));
                for (const std::uint64_t reference : corner.path)
                    filer->writeUInt(reference);
                if (isBodyFartherIn(corner) && filer->hasFields(desc(), 8))
                    zr::write(*filer, corner.toBlock);
            }
}

Status ZrDbDimAssoc::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    data(this).dimension = filer->readSoftPointerId();
    for (ZrDbPointRef& point : data(this).points) {
        point.geometry = filer->readSoftPointerId();
        point.place = static_cast<int>(filer->readInt());
        point.segment = static_cast<int>(filer->readInt());
        point.share = filer->readReal();
    }
    for (ZrString& origin : data(this).origins)
        origin = filer->hasFields(desc(), 2) ? filer->readText() : ZrString();
    for (std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles) {
        corners.clear();
        for (auto left = filer->hasFields(desc(), 3) ? filer->readInt() : 0;
             left > 0 && filer->filerStatus() == Status::eOk; --left) {
            zr::CornerInFile& corner = corners.emplace_back();
            corner.piece = filer->readUInt();
            corner.kind = static_cast<int>(filer->readInt());
            corner.index = static_cast<int>(filer->readInt());
            corner.count = static_cast<int>(filer->readInt());
        }
    }
    data(this).scale = filer->hasFields(desc(), 4) ? filer->readReal() : 0;
    data(this).places = {};
    if (filer->hasFields(desc(), 5)) {
        zr::read(*filer, data(this).places.chosen);
        zr::read(*filer, data(this).places.now);
        zr::read(*filer, data(this).places.way);
    }
    for (std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles)
        for (zr::CornerInFile& corner : corners)
            if (filer->hasFields(desc(), 6) && filer->readBool())
                corner.before = zr::readWithin(*filer);
    for (std::vector<zr::CornerInFile>& corners : data(this).cornersInFiles)
        for (zr::CornerInFile& corner : corners) {
            for (auto left = filer->hasFields(desc(), 7) ? filer->readInt() : 0;
                 left > 0 && filer->filerStatus() == Status::eOk; --left)
                corner.path.push_back(filer->readUInt());
            if (isBodyFartherIn(corner) && filer->hasFields(desc(), 8))
                zr::read(*filer, corner.toBlock);
        }
    return filer->filerStatus();
}

static void updateMoved(ZrDbObjectId dimension)
{
    ZrDbObjectIdArray listeners;
    if (const ZrDbObjectPointer<ZrDbDimension> open(dimension); open)
        listeners = open->reactors();
    for (const ZrDbObjectId listener : listeners)
        if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener); ties && ties->dimObjId() == dimension)
            ties->updateDimension(ZrDbDimAssoc::Line::Stays);
}

void zrdbFollow(ZrDbObjectId follower)
{
    if (follower.isErased())
        return;
    if (const auto* const own = ZrDbFollowerPE::cast(follower.objectClass()->queryX(ZrDbFollowerPE::desc())))
        return own->follow(follower);
    const bool isField = follower.objectClass() == ZrDbField::desc();
    if (isField || follower.objectClass() == ZrDbTable::desc()) {
        zrdbEvaluateFields(isField ? zrdbTextOfField(follower) : follower);
        zr::followObjects(follower, zr::objectsToldBy(follower)); // they may have gone into another block
    } else if (follower.objectClass()->isDerivedFrom(ZrDbLeader::desc())) {
        const ZrDbObjectPointer<ZrDbLeader> leader(follower, ZrDb::kForWrite);
        if (leader)
            leader->followAnnotation();
    } else if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower); ties) {
        ties->updateDimension();
    } else if (const ZrDbObjectPointer<ZrDbBreakData> breaks(follower); breaks) {
        breaks->updateDimension();
    } else {
        updateMoved(follower);
    }
}
