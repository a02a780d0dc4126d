/*
 * Ties the points that a dimension measures to points of other objects, and moves the dimension
 * when these move. post() makes the told references exact, files the tie beside the dimension and
 * enters it as a reactor with what it must watch. A change there reaches watchedModified(), which
 * hands an id to the editor's hook; zrdbFollow() leads such an id on to updateDimension(), where
 * the followed points are measured again. After an object was reshaped, cut or replaced,
 * keepPoints() looks for its points anew. A tie is followed only while its reactor is there, so
 * new references need listenToAll() too.
 */
#include "database/ZrDbDimAssoc.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/following_places.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/own_values.h"
#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/fields/field_code.h"
#include "database/filer/field_values.h"
#include "database/filer/objects_within.h"
#include "database/needed_fields.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFollowerPE.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbPolyline.h"

ZR_RX_CLASS(ZrDbDimAssoc, L"ZrDbObject", zrrxInstantiateClass<ZrDbDimAssoc>, 0, L"DIMASSOC")
ZR_FIELD_VERSION(ZrDbDimAssoc, 8)
ZR_RX_CLASS(ZrDbFollowerPE, L"ZrRxObject", nullptr)

using Status = Zorv::ErrorStatus;
using Data = zr::DimensionTies;

// The cast holds because the constructor gives each tie a DimensionTies as its imp. The result can
// be written even through a const pointer, so const gives no warning where a write goes past
// zr::change.
Data& zr::dataOf(const ZrDbDimAssoc* ties)
{
    return static_cast<Data&>(*ties->imp());
}
static Data& data(const ZrDbDimAssoc* ties)
{
    return zr::dataOf(ties);
}

// Null for whatever isn't one of the three kinds of polyline, which is how meantPoint() tells
// whether an object has sides to choose from. The curve belongs to the caller.
std::unique_ptr<ZrGeCurve3d> zrdbSegmentsOf(const ZrDbObject* object)
{
    const bool isPolyline =
        ZrDbPolyline::cast(object) || ZrDb2dPolyline::cast(object) || ZrDb3dPolyline::cast(object);
    return std::unique_ptr<ZrGeCurve3d>(isPolyline ? ZrDbCurve::cast(object)->toGeCurve() : nullptr);
}

ZrDbDimAssoc::ZrDbDimAssoc() : ZrDbObject(new Data) {}

ZrDbObjectId ZrDbDimAssoc::dimObjId() const
{
    return data(this).dimension;
}
// Outside 0 to mostPoints - 1 this is an empty reference, so callers may test geometry without
// testing the index. Otherwise it refers into the tie's own data and changes with the next
// setPointRef().
const ZrDbPointRef& ZrDbDimAssoc::pointRef(int index) const
{
    static const ZrDbPointRef none;
    return index >= 0 && index < mostPoints ? data(this).points[index].point : none;
}
// Only the reference is given, so the number that the former point had is dropped with it. Nobody
// listens to the new object yet: until listenToAll() has run, follows() may say no for it.
Status ZrDbDimAssoc::setPointRef(int index, const ZrDbPointRef& reference)
{
    if (index < 0 || index >= mostPoints)
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] { data(this).points[index] = {reference}; });
}
// It isn't enough that a reference is set: the object must open, and this tie must be among its
// persistent reactors. A tie without its reactor is kept, but updateDimension() passes it over.
bool ZrDbDimAssoc::follows(int index) const
{
    const ZrDbObjectPointer<ZrDbEntity> entity(pointRef(index).geometry);
    return entity && entity->hasPersistentReactor(objectId());
}

void zr::listenTo(ZrDbObjectId object, ZrDbObjectId listener)
{
    followObjects(listener, {object});
}

// Which points are meant

static constexpr int pointKinds[] = {ZrDbPointRef::End,       ZrDbPointRef::Centre, ZrDbPointRef::Quadrant,
                                     ZrDbPointRef::Insertion, ZrDbPointRef::Node,   ZrDbPointRef::Middle};

// That which the object has where the dimension measures, if it can be of the kind that was told. An object
// in a block is in several places: then the reference is followed that shows it there.
static std::optional<zr::TiedPoint> meantPoint(const ZrDbDimension& dimension, int index,
                                               const ZrDbPointRef& told)
{
    const ZrDbObjectPointer<ZrDbEntity> object(told.geometry);
    // A polyline told without a segment leaves open which side is meant, so even a point that fits
    // isn't taken as it stands but goes through the search below. Other objects have no sides, and
    // there a reference that fits is complete.
    const bool namesSide = told.segment > 0 || !zrdbSegmentsOf(object.object());
    if (namesSide && zr::isThere(dimension, index, {told}))
        return zr::TiedPoint{told};
    // The told kind goes in front, though it stands among the fixed ones a second time: Middle
    // gives Middle, End, Centre, Quadrant, Insertion, Node, Middle. Nearest isn't among the fixed
    // ones, so a told Nearest is tried after all the sharper kinds.
    std::vector<int> kinds(std::begin(pointKinds), std::end(pointKinds));
    if (std::ranges::find(pointKinds, told.place) != std::end(pointKinds))
        kinds.insert(kinds.begin(), told.place);
    // Nearest fits anywhere on an object, so it has to come last. A Crossing doesn't get it: it
    // would turn into some point of one object and forget the other.
    if (told.place != ZrDbPointRef::Crossing)
        kinds.push_back(ZrDbPointRef::Nearest);
    if (auto found = zr::pointThere(dimension, index, told.geometry, kinds))
        return found;
    for (const ZrDbObjectId reference : zr::referencesThatShow(dimension, told.geometry))
        if (auto found = zr::pointThere(dimension, index, reference, kinds))
            return found;
    return {};
}

// Whoever ties both sides of an angle may leave out its tip, though one of their objects has that as well.
static void tieTip(const ZrDbDimension& dimension, zr::TiedPoint (&points)[ZrDbDimAssoc::mostPoints])
{
    // The tip is asked for again at each side, so the second side is tried only if the first had
    // no end there. If neither has one, the tip stays empty. A tip that was told is left alone.
    constexpr int tip = 2;
    constexpr int corner[] = {ZrDbPointRef::End};
    for (const int side : {0, 1})
        if (dimension.isKindOf(ZrDb3PointAngularDimension::desc()) && points[tip].point.geometry.isNull())
            points[tip] =
                zr::pointThere(dimension, tip, points[side].point.geometry, corner).value_or(zr::TiedPoint());
}

static void listenToAll(const ZrDbDimAssoc& ties)
{
    // The dimension is watched as well as what it measures, since it may be moved by itself. Ids
    // from another drawing are passed over, and so are empty ones, which points without a tie
    // have.
    zr::listenTo(ties.dimObjId(), ties.objectId());
    for (const zr::TiedPoint& each : data(&ties).points)
        for (const ZrDbObjectId id : {each.point.geometry, zr::pieceIn(each)})
            if (!id.isNull() && id.database() == ties.database())
                zr::listenTo(id, ties.objectId());
}

static Status putBeside(ZrDbObjectId dimension, const wchar_t* key, ZrDbObject& object)
{
    ZrDbObjectId dictionaryId, id;
    {
        // The inner block closes the dimension before its dictionary is opened; only the
        // dictionary's id is carried out. A dimension without an extension dictionary gets one
        // first. An id that doesn't open as a dimension ends here with eNotThatClass.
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

Status ZrDbDimAssoc::post(ZrDbObjectId id)
{
    // The id has to be set first, because listenToAll() and updateDimension() find the dimension
    // by it.
    data(this).dimension = id;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(id); dimension) {
        for (int i = 0; i < mostPoints; ++i) {
            zr::TiedPoint& point = data(this).points[i];
            if (point.point.geometry.isNull())
                continue;
            // A point found where the dimension measures replaces the told one, with whatever was
            // missing from it filled in. If nothing is found there but the object still has the
            // told point, that is kept, and updateDimension() below brings the dimension to it. If
            // the object has no such point, the tie is refused before it is filed or listens to
            // anything.
            if (auto found = meantPoint(*dimension, i, point.point))
                point = *found;
            else if (!zr::hasPoint(*dimension, point)) // what was measured may have changed since
                return Zorv::eNotApplicable;
        }
        tieTip(*dimension, data(this).points);
    }
    // Filing comes before listening: reactors are entered by objectId(), and the tie gets its id
    // when the dictionary takes it in.
    if (const Status status = putBeside(id, dictionaryKey, *this); status != Zorv::eOk)
        return status;
    listenToAll(*this);
    return updateDimension();
}

bool ZrDbDimAssoc::completeOthers()
{
    // Unlike post(), this gives up a point that isn't found where the dimension measures, even if
    // the object has it elsewhere. With three told and two found, the tie lives on with two and
    // the answer is false; with none found it is erased. A tip added by tieTip() isn't counted.
    int told = 0, found = 0;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId()); dimension) {
        for (int i = 0; i < mostPoints; ++i) {
            zr::TiedPoint& point = data(this).points[i];
            told += !point.point.geometry.isNull();
            point = meantPoint(*dimension, i, point.point).value_or(zr::TiedPoint());
            found += !point.point.geometry.isNull();
        }
        tieTip(*dimension, data(this).points);
    }
    if (found > 0)
        listenToAll(*this);
    else
        removeAssociativity();
    return found > 0 && found == told;
}

// Measuring

static constexpr const wchar_t* lengthFactor = L"DIMLFAC"; // below 0: on sheets alone

// On a sheet the lengths of the model are meant, and the view's scale is made up for. Whoever has given the
// dimension a factor of its own tells these already, and so does a style that has the scale's, as 50 for
// 1:50.
static void tellLengthsThrough(ZrDbDimension& dimension, ZrDbDimAssoc& ties, double scale)
{
    // With a viewport at 1:50 the scale is 0.02. A style's factor of 1 becomes -1 / 0.02 = -50; a
    // style's factor of 50 gives 50 * 0.02 = 1, has the scale in it already and becomes -50 too.
    // If the scale then changes to 0.01, the dimension's own -50 becomes -50 * 0.02 / 0.01 = -100.
    constexpr double rounding = 1e-6;
    // Both are read before setValue() puts the new scale in the place of the old. A former scale
    // of 0 means that no sheet was seen yet, so an own factor found then was given by someone else
    // and stays; a positive one stays in any case.
    const double before = data(&ties).scale, factor = std::get<double>(dimension.variable(lengthFactor));
    if (before == scale || zr::setValue(&ties, data(&ties).scale, scale) != Zorv::eOk)
        return;
    if (!zr::hasOwnValue(dimension, lengthFactor))
        dimension.setVariable(lengthFactor,
                              std::abs(factor * scale - 1) < rounding ? -factor : -factor / scale);
    else if (before > 0 && factor < 0)
        dimension.setVariable(lengthFactor, factor * before / scale);
}

// What a sheet or a block shows moves with its viewport or reference, too. Nothing: nobody sees it there.
static std::optional<zr::MeasuredSpace> spaceThrough(ZrDbDimension& dimension, int index, ZrDbDimAssoc& ties)
{
    ZrGePoint3d shown;
    // The point is asked for as it is shown, not as it is stored, because the space is looked for
    // at the place where the dimension is seen to measure.
    const auto space = dimension.findMeasured(index, shown)
                           ? zr::measuredSpace(dimension, ties.pointRef(index).geometry, shown)
                           : std::nullopt;
    // This is done at each measuring, so a viewport or reference that comes into play only later
    // is watched from then on.
    if (space && !space->through.isNull())
        zr::listenTo(space->through, ties.objectId());
    // The scale of a block reference doesn't touch the factor; only a sheet's does.
    if (space && space->isOnSheet)
        tellLengthsThrough(dimension, ties, space->scale);
    return space;
}

// True only if the dimension was really changed, which updateDimension() passes on to
// zr::measureWithPlaces().
static bool measure(ZrDbDimension& dimension, int index, ZrDbDimAssoc& ties)
{
    const auto space = spaceThrough(dimension, index, ties);
    const zr::TiedPoint& tied = data(&ties).points[index];
    if (!space)
        return false;
    // A radius or diameter has no single foot to move: it takes over the whole arc, brought into
    // its own space first, and measureArc() finds both points from that.
    if (zr::measuresCircle(dimension)) {
        auto arc = zr::arcAt(tied);
        return arc && dimension.measureArc(static_cast<ZrGeCircArc3d&>(arc->transformBy(space->toDimension)));
    }
    // The stored point is compared here, not the shown one, since setFoot() writes the stored one.
    // A foot that is already right isn't set again: setting it would throw away the block that the
    // dimension shows.
    ZrGePoint3d foot;
    const auto place = zr::placeOf(tied);
    if (!place || !dimension.findOnObject(index, foot))
        return false;
    const ZrGePoint3d now = space->here(*place, foot);
    return !now.isEqualTo(foot) && dimension.setFoot(index, now) == Zorv::eOk;
}

// The length of an arc is told by its ends, but its centre goes with it.
static bool followCentre(ZrDbDimension& dimension, ZrDbDimAssoc& ties)
{
    // The centre comes from the arc that the first end is tied to. If that tie isn't followed or
    // doesn't lie on an arc, the centre stays, even if the second end is followed.
    auto* const length = ZrDbArcDimension::cast(&dimension);
    const auto space = length && ties.follows(0) ? spaceThrough(dimension, 0, ties) : std::nullopt;
    const auto arc = space ? zr::arcAt(data(&ties).points[0]) : std::nullopt;
    if (!arc)
        return false;
    const ZrGePoint3d centre = space->here(arc->center(), length->centerPoint());
    return !centre.isEqualTo(length->centerPoint()) && length->setCenterPoint(centre) == Zorv::eOk;
}

Status ZrDbDimAssoc::updateDimension(Line line)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId(), ZrDb::kForWrite);
    if (!dimension)
        return dimension.openStatus();
    // The changes are made inside the call, so that zr::measureWithPlaces() has the dimension
    // before and after them. The single | is meant: with || the centre would be left behind as
    // soon as one of the ends had moved.
    zr::measureWithPlaces(*dimension, line, [&] {
        bool hasChanged = false;
        for (int i = 0; i < mostPoints; ++i)
            hasChanged |= follows(i) && measure(*dimension, i, *this);
        return hasChanged | followCentre(*dimension, *this);
    });
    return Zorv::eOk;
}

// Points that have lost their names

// Its own kind comes first. What was cut in its middle ends there.
static std::optional<zr::TiedPoint> pointAgain(const ZrDbDimension& dimension, int index,
                                               const zr::TiedPoint& before, ZrDbObjectId object,
                                               const ZrDbDimAssoc::PlaceNow& placeNow)
{
    // A lost Middle is looked for as Middle and then as End. Nearest is only looked for as
    // Nearest, here entered twice to fill the array, so that a loose point doesn't jump to an end.
    const int kind = before.point.place;
    const int kinds[] = {kind, kind == ZrDbPointRef::Nearest ? kind : int{ZrDbPointRef::End}};
    auto found = zr::pointThere(dimension, index, object, kinds, placeNow);
    // A point on another piece is refused as long as the piece that was tied still exists; only
    // when that is erased may a neighbour take over.
    const bool isOther =
        found && found->number.piece != before.number.piece && !zr::pieceIn(before).isErased();
    return isOther ? std::nullopt : found;
}

// What has become longer goes on beyond its former end.
static bool liesOn(const ZrDbDimension& dimension, int index, ZrDbObjectId object)
{
    // Nearest fits any point of the object, so this asks only whether the dimension still measures
    // somewhere on it.
    constexpr int anywhere[] = {ZrDbPointRef::Nearest};
    return zr::pointThere(dimension, index, object, anywhere).has_value();
}

// Looks again for the points tied to the object, on itself and on the heirs that took its place,
// and returns how many weren't found. Points tied to other objects aren't touched.
int ZrDbDimAssoc::keepPoints(ZrDbObjectId object, const ZrDbObjectIdArray& heirs, Names names,
                             const PlaceNow& placeNow)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
    // The object itself is tried first if it still exists, then the heirs in the order given.
    std::vector<ZrDbObjectId> candidates(heirs.begin(), heirs.end());
    if (!object.isErased() && !heirs.contains(object))
        candidates.insert(candidates.begin(), object);
    // Counts how many of the object's points a candidate has. If a side is cut so that one heir
    // has both measured ends and another meets it at one, they count 2 and 1, and the first is
    // tried first for both points. The sort is stable, so among equals the object stays ahead of
    // its heirs.
    const auto countOn = [&](ZrDbObjectId id) { // both ends of a side stay on it, though others meet it there
        int count = 0;
        for (int i = 0; dimension && i < mostPoints; ++i)
            count += pointRef(i).geometry == object &&
                     pointAgain(*dimension, i, data(this).points[i], id, placeNow);
        return count;
    };
    if (candidates.size() > 1)
        std::ranges::stable_sort(candidates, std::ranges::greater(), countOn);
    int lost = 0;
    for (int i = 0; dimension && i < mostPoints; ++i) {
        const zr::TiedPoint tied = data(this).points[i];
        if (tied.point.geometry != object || zr::waitsForFile(tied))
            continue;
        // A name is kept only if the object still has the point. Where names are gone it must also
        // be one that outlasts a new shape, and where something may be cut off the dimension must
        // still measure on the object.
        const bool keepsName = zr::hasPoint(*dimension, tied) &&
                               (names != Names::AreGone || zr::outlastsNewShape(tied)) &&
                               (names != Names::MayBeCutOff || liesOn(*dimension, i, object));
        // With Hold and AreGone a kept name settles it. Otherwise the search goes first, and the
        // old name is only fallen back on when nothing was found.
        if (keepsName && (names == Names::Hold || names == Names::AreGone))
            continue;
        std::optional<zr::TiedPoint> found;
        for (std::size_t each = 0; !found && each < candidates.size(); ++each)
            found = pointAgain(*dimension, i, tied, candidates[each], placeNow);
        if (!found && keepsName)
            continue;
        // An erased object without a fitting heir counts as lost, but its reference stays, so that
        // the tie holds again when the object returns. If the object still exists, the point is
        // emptied.
        lost += !found;
        if (found || !object.isErased()) // else it comes back with that
            zr::change(this, true, [&] { data(this).points[i] = found.value_or(zr::TiedPoint()); });
    }
    // Heirs don't know this tie yet, and without its reactor follows() would pass over the points
    // just given to them.
    listenToAll(*this);
    return lost;
}

// Gives up ties whose object still has the point while the dimension no longer measures there, as
// after its foot was pulled away. Points that the object doesn't have any longer are left to
// keepPoints(). Returns how many were given up.
int ZrDbDimAssoc::leaveMovedFeet()
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
    int left = 0;
    for (int i = 0; dimension && i < mostPoints; ++i) {
        const zr::TiedPoint& tied = data(this).points[i];
        left += follows(i) && zr::hasPoint(*dimension, tied) && !zr::isThere(*dimension, i, tied) &&
                removePointRef(i) == Zorv::eOk;
    }
    return left;
}

int ZrDbDimAssoc::leave(ZrDbObjectId object)
{
    int left = 0;
    // One object can hold several points, as a line does with both its ends, so the search goes on
    // after the first.
    for (int i = 0; i < mostPoints; ++i)
        left += pointRef(i).geometry == object && removePointRef(i) == Zorv::eOk;
    return left;
}

Status ZrDbDimAssoc::removeAssociativity()
{
    const Status status = assertWriteEnabled();
    return status == Zorv::eOk ? erase() : status;
}

void ZrDbDimAssoc::completeCopy(const ZrDbDimAssoc& original, const ZrDbIdMapping& copies) const
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(original.dimObjId());
    // This is the copy, and it matters when a dimension on a sheet was copied together with its
    // viewport, but not the object in the model. Both ties then name the same object, and the copy
    // must watch the copied viewport and that object by itself.
    for (int i = 0; dimension && original.database() == database() && i < mostPoints; ++i) {
        const ZrDbObjectId measured = original.pointRef(i).geometry;
        ZrGePoint3d shown;
        const auto space = measured == pointRef(i).geometry && dimension->findMeasured(i, shown)
                               ? zr::measuredSpace(*dimension, measured, shown)
                               : std::nullopt;
        const ZrDbObjectId view = space && space->isOnSheet ? copies.find(space->through) : ZrDbObjectId();
        if (view.isNull())
            continue;
        zr::listenTo(view, objectId());
        zr::listenTo(measured, objectId());
    }
}

void ZrDbDimAssoc::watchedModified(const ZrDbObject* object)
{
    // If the dimension itself was changed its own id is told, otherwise that of the tie. In
    // zrdbFollow() the first usually ends in updateMoved(), where the line stays, the second in
    // updateDimension(). Nothing is opened or measured here.
    if (const auto tell = zrdbEditorHooks().mustFollow)
        tell(object->objectId() == dimObjId() ? dimObjId() : objectId(), object->objectId());
}
void ZrDbDimAssoc::watchedErased(const ZrDbObject* object, bool)
{
    watchedModified(object);
}

// Filing. Earlier releases also kept where copies had come from, where lines had lain on paper, and how
// pieces in other drawings had looked: that is read and left.

template <class Has> static bool hasAny(const ZrDbDimAssoc& ties, const Has& has)
{
    return std::ranges::any_of(data(&ties).points,
                               [&](const zr::TiedPoint& each) { return has(each.number); });
}
static bool hasNumbers(const ZrDbDimAssoc& ties)
{
    return hasAny(ties, [](const zr::NumberedPoint& number) { return number.count > 0; });
}
static bool hasScale(const ZrDbDimAssoc& ties)
{
    // 0 until tellLengthsThrough() has stored the scale of a sheet, and also after reading a file
    // that has no such field.
    return data(&ties).scale != 0;
}
static bool hasPaths(const ZrDbDimAssoc& ties)
{
    return hasAny(ties, [](const zr::NumberedPoint& number) { return !number.path.empty(); });
}
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 3, hasNumbers)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 4, hasScale)
ZR_FIELDS_OF_SOME(ZrDbDimAssoc, 7, hasPaths)

void ZrDbDimAssoc::dwgOutFields(ZrDbDwgFiler* filer) const
{
    // The order here must be that of dwgInFields(). Fields that are no longer kept are still
    // written, as empty texts, empty lists and false, because later ones are found only by their
    // place behind them.
    ZrDbObject::dwgOutFields(filer);
    const Data& ties = data(this);
    filer->writeSoftPointerId(ties.dimension);
    for (const auto& [point, number] : ties.points) {
        filer->writeSoftPointerId(point.geometry);
        filer->writeInt(point.place);
        filer->writeInt(point.segment);
        filer->writeReal(point.share);
    }
    if (filer->hasFields(desc(), 2))
        for (int i = 0; i < mostPoints; ++i)
            filer->writeText({});
    if (filer->hasFields(desc(), 3))
        for (const auto& [point, number] : ties.points) {
            // The reader expects a count before the numbers of each point; here there is one
            // number for each.
            filer->writeInt(1);
            filer->writeUInt(number.piece);
            for (const int value : {number.kind, number.index, number.count})
                filer->writeInt(value);
        }
    if (filer->hasFields(desc(), 4))
        filer->writeReal(ties.scale);
    if (filer->hasFields(desc(), 5)) {
        zr::write(*filer, std::vector<ZrGePoint3d>());
        zr::write(*filer, std::vector<ZrGePoint3d>());
        zr::write(*filer, ZrGeMatrix3d());
    }
    // One flag for each number written above, saying that no look follows it. So the reader
    // expects no matrix behind the paths either.
    if (filer->hasFields(desc(), 6))
        for (int i = 0; i < mostPoints; ++i)
            filer->writeBool(false);
    if (filer->hasFields(desc(), 7))
        for (const auto& [point, number] : ties.points) {
            filer->writeInt(std::ssize(number.path));
            for (const std::uint64_t reference : number.path)
                filer->writeUInt(reference);
        }
}

Status ZrDbDimAssoc::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    Data& ties = data(this);
    ties.dimension = filer->readSoftPointerId();
    for (auto& [point, number] : ties.points) {
        point.geometry = filer->readSoftPointerId();
        point.place = static_cast<int>(filer->readInt());
        point.segment = static_cast<int>(filer->readInt());
        point.share = filer->readReal();
        // The tie may have held something before, and a file without numbers wouldn't overwrite
        // it.
        number = {};
    }
    for (int i = 0; i < mostPoints && filer->hasFields(desc(), 2); ++i)
        filer->readText();
    // All numbers are gathered first, since flags, looks and paths follow for each of them further
    // on. With 2, 0 and 1 numbers at three points, three flags are read.
    std::vector<zr::NumberedPoint> numbers[mostPoints]; // several may have been there
    for (int i = 0; i < mostPoints && filer->hasFields(desc(), 3); ++i)
        for (auto left = filer->readInt(); left > 0 && filer->filerStatus() == Status::eOk; --left) {
            // The loop also stops when the filer fails, so a damaged count doesn't keep it going.
            zr::NumberedPoint& number = numbers[i].emplace_back();
            number.piece = filer->readUInt();
            for (int* const value : {&number.kind, &number.index, &number.count})
                *value = static_cast<int>(filer->readInt());
        }
    ties.scale = filer->hasFields(desc(), 4) ? filer->readReal() : 0;
    // Read into places that are dropped at once, only to bring the filer to the next field.
    if (filer->hasFields(desc(), 5)) {
        std::vector<ZrGePoint3d> places;
        ZrGeMatrix3d way;
        zr::read(*filer, places);
        zr::read(*filer, places);
        zr::read(*filer, way);
    }
    std::vector<bool> hadLook;
    for (const std::vector<zr::NumberedPoint>& all : numbers)
        for (std::size_t i = 0; i < all.size(); ++i) {
            // An entry is added for each number even if the file has no flags, so that the second
            // walk below finds one for each.
            hadLook.push_back(filer->hasFields(desc(), 6) && filer->readBool());
            if (hadLook.back())
                zr::dropWithin(*filer);
        }
    auto look = hadLook.begin();
    for (std::vector<zr::NumberedPoint>& all : numbers)
        for (zr::NumberedPoint& number : all) {
            for (auto left = filer->hasFields(desc(), 7) ? filer->readInt() : 0;
                 left > 0 && filer->filerStatus() == Status::eOk; --left)
                number.path.push_back(filer->readUInt());
            // The iterator is stepped on in the first part of the condition, thus for each number
            // whether or not a matrix follows. A matrix is there only behind a look and a path
            // that isn't empty.
            if (ZrGeMatrix3d toBlock; *look++ && !number.path.empty() && filer->hasFields(desc(), 8))
                zr::read(*filer, toBlock);
        }
    for (int i = 0; i < mostPoints; ++i)
        if (!numbers[i].empty())
            ties.points[i].number = std::move(numbers[i].front());
    return filer->filerStatus();
}

// Who follows

static void updateMoved(ZrDbObjectId dimension)
{
    // The reactors are copied and the dimension is closed before the loop, because
    // updateDimension() opens it for writing. Other ties may be among them that only measure this
    // dimension, so dimObjId() is compared.
    ZrDbObjectIdArray listeners;
    if (const ZrDbObjectPointer<ZrDbDimension> open(dimension); open)
        listeners = open->reactors();
    for (const ZrDbObjectId listener : listeners)
        if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener, ZrDb::kForWrite);
            ties && ties->dimObjId() == dimension)
            ties->updateDimension(ZrDbDimAssoc::Line::Stays);
}

void zrdbFollow(ZrDbObjectId follower)
{
    if (follower.isErased())
        return;
    // A class that brings its own way to follow goes before the kinds known here. After that an id
    // is tried as leader, tie and break data; one that is none of these is taken for a dimension
    // that was moved itself.
    if (const auto* const own = ZrDbFollowerPE::cast(follower.objectClass()->queryX(ZrDbFollowerPE::desc())))
        return own->follow(follower);
    if (follower.objectClass()->isDerivedFrom(ZrDbLeader::desc())) {
        const ZrDbObjectPointer<ZrDbLeader> leader(follower, ZrDb::kForWrite);
        if (leader)
            leader->followAnnotation();
    } else if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite); ties) {
        ties->updateDimension();
    } else if (const ZrDbObjectPointer<ZrDbBreakData> breaks(follower); breaks) {
        breaks->updateDimension();
    } else {
        updateMoved(follower);
    }
}
