/*
 * Holds what the kinds of dimensions share: points, plane, text, style and the answers they give
 * as entities. The values lie in a DimensionData, and the picture is normally worked out from them
 * by zr::pictureOf() whenever it is drawn, measured, exploded or snapped to. A block that came
 * with the dimension is shown instead while it has contents; setters that change the shape drop it
 * through forgetBlock(). Dimensions for which isSize() holds go ways of their own: they keep their
 * variables themselves, are drawn by zr::drawSize() and can't be exploded.
 */
#include "database/ZrDbDimension.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "database/blocks/block_contents.h"
#include "database/curves/snap_points.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/figure.h"
#include "database/dimensions/following_places.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_text.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/picture.h"
#include "database/dimensions/size_picture.h"
#include "database/dimensions/snapped_lines.h"
#include "database/entity/common_answers.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbDimension, L"ZrDbEntity", nullptr)

using Status = Zorv::ErrorStatus;
using Data = zr::DimensionData;

// As with the ties, a const pointer gives data that can be written. Setters therefore go through
// zr::change or setShape(), while the methods for grips, stretching and transforming write
// directly.
Data& zr::dataOf(const ZrDbDimension* dimension)
{
    return static_cast<Data&>(*dimension->imp());
}

// An erased block or one without contents counts as none, so the dimension is then drawn from its
// values and not left blank. Whoever wants to know what is seen must ask this, not the member
// block.
ZrDbStub* Data::shownBlock() const
{
    const ZrDbSpace* const space = block && !block->isErased() ? zrdbSpaceOf(block) : nullptr;
    return space && space->first(true) ? block : nullptr;
}

static Data& data(const ZrDbDimension* dimension)
{
    return zr::dataOf(dimension);
}

// What it showed in another program doesn't hold any longer.
static void forgetBlock(const ZrDbDimension* dimension)
{
    // The shift belongs to that one block; if it were left, the next block would be shown out of
    // place.
    data(dimension).block = nullptr;
    data(dimension).blockWay = {};
}

// A value that isn't finite is refused before anything is written. The block is dropped within the
// same change, so that value and picture belong together.
template <class T> static Status setShape(ZrDbDimension* dimension, T& field, const T& value)
{
    return zr::change(dimension, zr::isFinite(value), [&] {
        field = value;
        forgetBlock(dimension);
    });
}
static Status setShape(ZrDbDimension* dimension, bool& field, bool value)
{
    return zr::change(dimension, true, [&] {
        field = value;
        forgetBlock(dimension);
    });
}

ZrDbDimension::ZrDbDimension(int pointCount) : ZrDbEntity(new Data(pointCount)) {}

int ZrDbDimension::pointCount() const
{
    return data(this).pointCount;
}

// Numbers must be finite; ids, strings and other types have nothing to test here.
template <class T> static bool isPossible(const T& value)
{
    if constexpr (std::is_arithmetic_v<T>)
        return zr::isFinite(static_cast<double>(value));
    else
        return true;
}

// Makes a getter and a setter from each entry of the list included below. A size reads and writes
// its own member. Any other dimension reads the look that zr::lookOf() puts together and writes
// through setVariable(), under the getter's name as text, so dimlfac would go in as L"dimlfac".
// The value is first cast to the type that the header's getter returns, since the variable is kept
// by type.
#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial)                                                 \
    type ZrDbDimension::getter() const                                                                       \
    {                                                                                                        \
        return data(this).isSize() ? data(this).getter : static_cast<type>(zr::lookOf(*this).getter());      \
    }                                                                                                        \
    Status ZrDbDimension::setter(type value)                                                                 \
    {                                                                                                        \
        if (!data(this).isSize())                                                                            \
            return setVariable(L## #getter, std::remove_cvref_t<decltype(ZrDbHeader().getter())>(value));    \
        return zr::change(this, isPossible(value), [&] { data(this).getter = value; });                      \
    }
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE

// Text

const ZrString& ZrDbDimension::dimensionText() const
{
    return data(this).text;
}
bool ZrDbDimension::hasTypedValue() const
{
    // True if the text has neither mark, so that nothing measured is seen in it: "about 5" counts
    // as typed, an empty text doesn't, because that stands for the measurement.
    const ZrString& text = dimensionText();
    return !text.empty() && text.find(valueMark) == text.npos && text.find(alternateMark) == text.npos;
}
Status ZrDbDimension::setDimensionText(const wchar_t* text)
{
    return zr::change(this, true, [&] {
        data(this).text = text;
        forgetBlock(this);
    });
}

ZrString ZrDbDimension::formatMeasurement() const
{
    return data(this).isSize() ? zr::sizeText(*this) : zr::MeasuredText(*this, zr::lookOf(*this)).value();
}

ZrString ZrDbDimension::shownText() const
{
    if (!data(this).isSize())
        return zr::MeasuredText(*this, zr::lookOf(*this)).contents();
    // An empty text shows the measurement alone; otherwise it takes the place of each valueMark.
    // For a size only this mark is filled in here.
    return dimensionText().empty() ? formatMeasurement()
                                   : ZrString(dimensionText()).replaceAll(valueMark, formatMeasurement());
}

ZrString ZrDbDimension::shownFor(const ZrString& mark) const
{
    return zr::MeasuredText(*this, zr::lookOf(*this)).shownFor(mark);
}

std::unique_ptr<ZrDbMText> ZrDbDimension::textObject() const
{
    zr::DimensionPicture picture = zr::pictureOf(*this);
    // The first text in the picture is released to the caller, and the other pieces go with the
    // picture. The cast has proved the kind, so the static one after release() holds.
    for (auto& piece : picture.pieces)
        if (ZrDbMText::cast(piece.get()))
            return std::unique_ptr<ZrDbMText>(static_cast<ZrDbMText*>(piece.release()));
    // Without a text in the picture the caller still gets an object, empty but with the
    // dimension's look and at the place where its text would be.
    std::unique_ptr<ZrDbMText> empty = zr::emptyText(*this, zr::lookOf(*this));
    empty->setLocation(picture.text);
    return empty;
}

ZrGePoint3d ZrDbDimension::textPosition() const
{
    // The stored place counts if someone has set it or if a block is shown, since what is in a
    // block can't be worked out from the values. Otherwise the place follows from the picture, or
    // for a size from its figure and the way its text was moved.
    const Data& dimension = data(this);
    if (dimension.isTextPlaced || dimension.shownBlock())
        return dimension.textPlace;
    if (!dimension.isSize())
        return zr::pictureOf(*this).text;
    zr::DimensionFigure figure;
    getFigure(figure);
    return figure.text + dimension.textWay;
}
Status ZrDbDimension::setTextPosition(const ZrGePoint3d& position)
{
    return zr::change(this, zr::isFinite(position), [&] {
        data(this).textPlace = position;
        // Without the flag the new place would be stored but not asked for.
        data(this).isTextPlaced = true;
        forgetBlock(this);
    });
}
bool ZrDbDimension::usingDefaultTextPosition() const
{
    return !data(this).isTextPlaced;
}
Status ZrDbDimension::useDefaultTextPosition()
{
    // Only the flag is cleared. The stored place remains, but with the block dropped as well
    // textPosition() works it out anew.
    return setShape(this, data(this).isTextPlaced, false);
}
double ZrDbDimension::textRotation() const
{
    return data(this).textRotation;
}
Status ZrDbDimension::setTextRotation(double angle)
{
    return setShape(this, data(this).textRotation, angle);
}
double ZrDbDimension::horizontalRotation() const
{
    return data(this).horizontal;
}
Status ZrDbDimension::setHorizontalRotation(double angle)
{
    return setShape(this, data(this).horizontal, angle);
}
// Counts for sizes: textPosition() adds this way, and drawing and extents are given it. It is
// written directly, without a recorded change.
void ZrDbDimension::moveText(const ZrGeVector3d& way)
{
    data(this).textWay = way;
}

// Plane and points

ZrGeVector3d ZrDbDimension::normal() const
{
    return data(this).plane.normal();
}
Status ZrDbDimension::setNormal(const ZrGeVector3d& normal)
{
    // A normal that is refused leaves plane and block as they were.
    const Status status = zr::setNormal(this, data(this).plane, normal);
    if (status == Zorv::eOk)
        forgetBlock(this);
    return status;
}
double ZrDbDimension::elevation() const
{
    return data(this).elevation;
}
Status ZrDbDimension::setElevation(double elevation)
{
    return setShape(this, data(this).elevation, elevation);
}

ZrGePoint3d ZrDbDimension::point(int index) const
{
    // Given as shown, which may differ from what setPoint() stored. Whoever compares with stored
    // points must take findOnObject().
    return data(this).shownAt(data(this).points[index]);
}
Status ZrDbDimension::setPoint(int index, const ZrGePoint3d& point)
{
    // The index counts the dimension's own points, from 0 to pointCount() - 1. Whoever has an
    // index of a tie goes through setFoot().
    return setShape(this, data(this).points[index], point);
}

bool zr::hasPictureInPlace(const ZrDbDimension& dimension)
{
    // A block that was shifted since it was made still shows the right picture, but not where its
    // objects lie.
    return data(&dimension).shownBlock() && data(&dimension).blockWay.isZeroLength();
}

// With more than two points the last one tells where the line runs: index 2 of three, 3 of four.
// With two points both are measured, and the answer, 2, lies beyond the last, so test it against
// pointCount() before use.
int zr::linePointOf(const ZrDbDimension& dimension)
{
    constexpr int allMeasured = 2;
    const int count = dimension.pointCount();
    return count > allMeasured ? count - 1 : count;
}

int zr::tiedPoint(const ZrDbDimension& dimension, int index)
{
    // Ties count the measured points first. In an angle by three points or an arc, ties 0 and 1
    // are the own points 1 and 2, and tie 2, the tip or centre, is own point 0. An ordinate has
    // its first two exchanged. The index must be 0 to 3, as the tables are read without a test.
    constexpr int ofThreePoints[] = {1, 2, 0, 3}, ofOrdinate[] = {1, 0, 2, 2};
    if (dimension.isKindOf(ZrDb3PointAngularDimension::desc()) ||
        dimension.isKindOf(ZrDbArcDimension::desc()))
        return ofThreePoints[index];
    return dimension.isKindOf(ZrDbOrdinateDimension::desc()) ? ofOrdinate[index] : index;
}

bool ZrDbDimension::findMeasured(int index, ZrGePoint3d& found) const
{
    // False, with found left as it was, if the dimension has no such point. The point is given as
    // it is shown.
    const int own = zr::tiedPoint(*this, index);
    if (own < pointCount())
        found = point(own);
    return own < pointCount();
}

bool ZrDbDimension::findOnObject(int index, ZrGePoint3d& found) const
{
    // The same point as in findMeasured(), but as stored. ZrDbDimAssoc compares this one with the
    // object, since it is what setFoot() overwrites.
    const int own = zr::tiedPoint(*this, index);
    if (own < pointCount())
        found = data(this).points[own];
    return own < pointCount();
}

std::vector<ZrGePoint3d> ZrDbDimension::feet() const
{
    std::vector<ZrGePoint3d> feet;
    // Radius and diameter measure a whole circle and have no feet. For the others the last point
    // is left out, and the order is that of the ties: an arc with four points gives its own points
    // 1, 2 and 0.
    if (isKindOf(ZrDbRadialDimension::desc()) || isKindOf(ZrDbDiametricDimension::desc()))
        return feet;
    const int count = std::min(pointCount() - 1, ZrDbDimAssoc::mostPoints);
    for (int i = 0; i < count; ++i)
        findMeasured(i, feet.emplace_back());
    return feet;
}

Status ZrDbDimension::setFoot(int index, const ZrGePoint3d& place)
{
    return setPoint(zr::tiedPoint(*this, index), place);
}

// It points where it did, but doesn't leave the arc of an outline.
bool ZrDbDimension::measureArc(const ZrGeCircArc3d& arc)
{
    const ZrGePoint3d centre = arc.center();
    // The direction is taken from the old points before they are set. With the old centre at 0,0
    // and the end at 3,4, a new radius of 10 gives the spoke 6,8. The end then lies at 6,8 from
    // the new centre, and a diameter starts at -6,-8. If the old points fall together, any
    // direction in the plane will do.
    const ZrGeVector3d way = point(1) - zr::centreOfMeasured(*this);
    ZrGeVector3d spoke = (way.isZeroLength() ? normal().perpVector() : way.normal()) * arc.radius();
    // On an arc that doesn't reach that far, the spoke goes to the middle of the arc.
    if (!zr::isOnArc(arc, centre + spoke))
        spoke = arc.evalPoint((arc.startAng() + arc.endAng()) / 2) - centre;
    const ZrGePoint3d start = isKindOf(ZrDbRadialDimension::desc()) ? centre : centre - spoke,
                      end = centre + spoke;
    // If nothing moves, nothing is set; otherwise setPoint() would drop the shown block for no
    // reason.
    if (start.isEqualTo(data(this).points[0]) && end.isEqualTo(data(this).points[1]))
        return false;
    return setPoint(0, start) == Zorv::eOk && setPoint(1, end) == Zorv::eOk;
}

double ZrDbLinearDimension::oblique() const
{
    return data(this).oblique;
}
Status ZrDbLinearDimension::setOblique(double angle)
{
    return setShape(this, data(this).oblique, angle);
}
double ZrDbRotatedDimension::rotation() const
{
    return data(this).rotation;
}
Status ZrDbRotatedDimension::setRotation(double angle)
{
    return setShape(this, data(this).rotation, angle);
}
bool ZrDbOrdinateDimension::isUsingXAxis() const
{
    return data(this).isAlongX;
}
Status ZrDbOrdinateDimension::useXAxis(bool isAlongX)
{
    return setShape(this, data(this).isAlongX, isAlongX);
}
bool ZrDbArcDimension::hasLeader() const
{
    return data(this).hasLeader;
}
Status ZrDbArcDimension::setHasLeader(bool has)
{
    return setShape(this, data(this).hasLeader, has);
}

// Look

ZrDbObjectId ZrDbDimension::dimensionStyle() const
{
    return zr::usedDimensionStyle(*this, data(this).style);
}
Status ZrDbDimension::setDimensionStyle(ZrDbObjectId style)
{
    return zr::change(this, zr::isDimensionStyle(style), [&] {
        data(this).style = style;
        forgetBlock(this);
    });
}
ZrDbObjectId ZrDbDimension::dimBlockId() const
{
    return data(this).shownBlock();
}
Status ZrDbDimension::setDimBlockId(ZrDbObjectId block)
{
    // A null id is allowed and takes the block away.
    if (!block.isNull() && !block.objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
        return Zorv::eWrongKind;
    return zr::change(this, true, [&] {
        // The place must be asked for before the block is set, because textPosition() answers with
        // the stored place as soon as a block is shown. forgetBlock() also sets the shift to zero,
        // so the new block is shown where its objects lie.
        data(this).textPlace = textPosition();
        forgetBlock(this);
        data(this).block = block;
    });
}
Status ZrDbDimension::recomputeDimBlock(bool force)
{
    // Without force there is nothing to do: a dimension without a block works out its picture at
    // each request, and one with a block keeps it.
    return force ? zr::change(this, true, [&] { forgetBlock(this); }) : Zorv::eOk;
}
bool ZrDbDimension::isDynamicDimension() const
{
    return data(this).isDynamic;
}
void ZrDbDimension::setDynamicDimension(bool on)
{
    data(this).isDynamic = on;
}

// Filing

void zr::DimensionData::fields(Fields& f)
{
    // The order is part of what is filed. Only the points that this kind has are handed on.
    // textWay and isDynamic aren't listed here.
    ZrDbImpEntity::fields(f);
    f(0, plane);
    f(0, style);
    f(0, block);
    f(0, blockWay);
    for (int i = 0; i < pointCount; ++i)
        f(0, points[i]);
    for (double* const value : {&elevation, &rotation, &oblique, &textRotation, &horizontal, &leaderLength})
        f(0, *value);
    for (bool* const flag : {&isAlongX, &hasLeader, &isTextPlaced})
        f(0, *flag);
    f(0, textPlace);
    f(0, text);
}

void ZrDbDimension::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    zr::writeOwnRecords(*filer, *this);
}

Status ZrDbDimension::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    zr::readOwnRecords(*filer, *this);
    return filer->filerStatus();
}

// As an entity

unsigned ZrDbDimension::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Dimension |
           (data(this).isSize() ? 0 : ZrGiAttribute::Nests | ZrGiAttribute::Compound);
}

static bool drawBlock(const Data& dimension, ZrGiWorldDraw& draw)
{
    // False tells the caller to draw the picture from the values instead, also when blocks are
    // nested too deeply.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(dimension.shownBlock());
    if (!block || zr::BlockDepth::isTooDeep())
        return false;
    // Counts one level for as long as it lives, so it must stay until the block is drawn; this
    // ends a block that shows itself through a dimension.
    const zr::BlockDepth deeper;
    draw.geometry().pushModelTransform(ZrGeMatrix3d::translation(dimension.blockWay));
    draw.geometry().draw(block.object());
    draw.geometry().popModelTransform();
    return true;
}

bool ZrDbDimension::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (data(this).isSize()) {
        zr::drawSize(*this, data(this).textWay, *draw);
        return true;
    }
    if (!drawBlock(data(this), *draw))
        for (const auto& piece : zr::pictureOf(*this).pieces)
            draw->geometry().draw(piece.get());
    return true;
}

Status ZrDbDimension::subGetGeomExtents(ZrDbExtents& extents) const
{
    const Data& dimension = data(this);
    extents = {};
    if (dimension.isSize()) {
        extents = zr::extentsOfSize(*this, dimension.textWay);
        return Zorv::eOk;
    }
    if (ZrDbStub* const block = dimension.shownBlock()) {
        extents = zr::extentsOfBlock(block);
        extents.transformBy(ZrGeMatrix3d::translation(dimension.blockWay));
    }
    // Also reached when the block is there but has no extents. Pieces that can't tell theirs are
    // passed over, and only if none can does the whole answer eNoExtents.
    if (!extents.isValid())
        for (const auto& piece : zr::pictureOf(*this).pieces)
            if (ZrDbExtents part; piece->getGeomExtents(part) == Zorv::eOk)
                extents.grow(part);
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}

ZrDbExtents zr::extentsOf(const ZrDbDimension& dimension, const ZrGeMatrix3d& turn)
{
    const Data& own = data(&dimension);
    ZrDbExtents all;
    // The shift is applied first, then the turn. Each part is measured in the turned directions,
    // which gives a closer box than turning the finished one.
    if (ZrDbStub* const block = own.shownBlock())
        all = extentsOfBlock(block, turn * ZrGeMatrix3d::translation(own.blockWay));
    if (!all.isValid())
        for (const auto& piece : pictureOf(dimension).pieces)
            all.grow(extentsOf(*piece, turn));
    return all;
}

Status ZrDbDimension::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(point(0), normal()), plane, planarity);
}

void ZrDbDimension::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

static bool onlyMoves(const ZrGeMatrix3d& matrix)
{
    // Compares with a matrix made of its own shift alone, so any turn, scale or mirroring makes it
    // false.
    return matrix == ZrGeMatrix3d::translation(matrix.translation());
}

Status ZrDbDimension::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& dimension = data(this);
    // Axes and a point of the old plane are taken before transformFront() changes the plane,
    // because normal() reads from it.
    const ZrGeVector3d oldX = normal().perpVector(), oldY = normal().crossProduct(oldX);
    const ZrGePoint3d inPlane = matrix * (ZrGePoint3d() + normal() * elevation());
    bool isMirrored = false;
    if (!zr::transformFront(dimension.plane, matrix, isMirrored))
        return Zorv::eSingular;
    const ZrGeVector3d x = normal().perpVector(), y = normal().crossProduct(x);
    // Angles count from the plane's own x axis, which may change with the normal. So each is made
    // a direction in the old axes, transformed and measured in the new ones. With the normal along
    // z and a quarter turn about it, the axes stay and 0 becomes a quarter turn.
    const auto turned = [&](double angle) {
        const ZrGeVector3d way = matrix * (oldX * std::cos(angle) + oldY * std::sin(angle));
        return std::atan2(way.dotProduct(y), way.dotProduct(x));
    };
    // The height of the moved point along the new normal: with the normal along z, elevation 2 and
    // a move of 3 upwards, this gives 5.
    dimension.elevation = normal().dotProduct(inPlane.asVector());
    dimension.rotation = turned(dimension.rotation);
    // 0 stands for lines that aren't slanted. Turned like the others it would become an angle and
    // slant them.
    if (dimension.oblique != 0)
        dimension.oblique = turned(dimension.oblique);
    if (isKindOf(ZrDbOrdinateDimension::desc()))
        dimension.horizontal = turned(dimension.horizontal);
    for (ZrGePoint3d& point : dimension.points)
        point = matrix * point;
    dimension.textPlace = matrix * dimension.textPlace;
    // A block is drawn only with a shift, so a mere move can keep it by adding to that. After any
    // other transformation the picture is made from the values.
    if (onlyMoves(matrix))
        dimension.blockWay += matrix.translation();
    else
        forgetBlock(this);
    return Zorv::eOk;
}

// What is seen of it, as objects of their own.
static Status appendPieces(const ZrDbDimension& dimension, ZrArray<void*>& pieces)
{
    // The caller owns what is appended: copies of what the block has, at their shifted place, or
    // the pieces of a fresh picture. Points in the block, which mark where it measures, are left
    // out. If the block yields nothing, the picture isn't taken in its place, and the answer is
    // eNotApplicable.
    const Data& from = data(&dimension);
    const ZrDbSpace* const space = from.shownBlock() ? zrdbSpaceOf(from.block) : nullptr;
    for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        ZrDbEntity* copy = nullptr;
        if (const auto* const entity = ZrDbEntity::cast(stub->slowObject());
            entity && !entity->isKindOf(ZrDbPoint::desc()) &&
            entity->getTransformedCopy(ZrGeMatrix3d::translation(from.blockWay), copy) == Zorv::eOk)
            pieces.append(copy);
    }
    if (!space)
        for (auto& piece : zr::pictureOf(dimension).pieces)
            pieces.append(piece.release());
    return pieces.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

Status ZrDbDimension::subExplode(ZrArray<void*>& pieces) const
{
    return data(this).isSize() ? Zorv::eNotApplicable : appendPieces(*this, pieces);
}

// Grips, stretching, snapping

Status ZrDbDimension::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The text comes right behind the points, and subMoveGripPointsAt() relies on its index being
    // pointCount().
    for (int i = 0; i < pointCount(); ++i)
        points.append(point(i));
    points.append(textPosition());
    return Zorv::eOk;
}

Status ZrDbDimension::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The text goes first: while it isn't placed its position follows from the points, and once
    // they were moved the offset would be added to a place that had moved already. From here on it
    // counts as placed.
    if (indices.contains(pointCount()))
        setTextPosition(textPosition() + offset);
    for (const int index : indices)
        if (index >= 0 && index < pointCount())
            data(this).points[index] += offset;
    forgetBlock(this);
    return Zorv::eOk;
}

// The dimension line is taken where it ends: the point that says how far away it runs may lie anywhere on it.
static void takeEndOfLine(const ZrDbLinearDimension& dimension, ZrGePoint3d& point)
{
    zr::DimensionFigure figure;
    dimension.getFigure(figure);
    // A figure with fewer than two ends leaves the stored point in the list.
    if (figure.ends.size() > 1)
        point = figure.ends[1];
}

Status ZrDbLinearDimension::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                             ZrArray<int>& geometryIds) const
{
    // The list may have had entries already, so the index of the line counts from where this
    // dimension's own begin.
    const int before = points.length();
    const Status status = ZrDbDimension::subGetGripPoints(points, snapModes, geometryIds);
    takeEndOfLine(*this, points[before + placeOfLine]);
    return status;
}

Status ZrDbLinearDimension::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    const int before = points.length();
    const Status status = ZrDbDimension::subGetStretchPoints(points);
    takeEndOfLine(*this, points[before + placeOfLine]);
    return status;
}

// A text that was placed goes with its dimension line, and the line with it.
Status ZrDbLinearDimension::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    constexpr int line = placeOfLine, text = 3;
    // Only the part of the offset across the line counts. With the line along x and an offset of
    // 3,4, aside is 0,4. It is worked out before the points move.
    const ZrGeVector3d across = normal().crossProduct(direction());
    const ZrGeVector3d aside = across * across.dotProduct(offset);
    const Status status = ZrDbDimension::subMoveGripPointsAt(indices, offset);
    // If both were gripped, each has had the whole offset already, and adding aside would move one
    // of them twice.
    if (indices.contains(text) && !indices.contains(line))
        data(this).points[line] += aside;
    else if (indices.contains(line) && !indices.contains(text))
        data(this).textPlace += aside;
    return status;
}

Status ZrDbDimension::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (int i = 0; i < pointCount(); ++i)
        points.append(point(i));
    // A text that isn't placed has no point to stretch, as it follows the others by itself. So the
    // index pointCount() exists only for a placed one.
    if (data(this).isTextPlaced)
        points.append(data(this).textPlace);
    return Zorv::eOk;
}

Status ZrDbDimension::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // If everything is caught, this is a mere move, and subTransformBy() can keep the block by
    // shifting it.
    if (indices.length() >= pointCount() + (data(this).isTextPlaced ? 1 : 0))
        return subTransformBy(ZrGeMatrix3d::translation(offset));
    zr::movePoints(*this, [&] {
        for (const int index : indices)
            (index < pointCount() ? data(this).points[index] : data(this).textPlace) += offset;
    });
    // With nothing caught the dimension is unchanged, and the block must stay.
    if (!indices.isEmpty())
        forgetBlock(this);
    return Zorv::eOk;
}

Status ZrDbDimension::subGetOsnapPoints(int mode, long long, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                        const ZrGeMatrix3d& view, ZrArray<ZrGePoint3d>& points,
                                        ZrArray<int>& geometryIds, const ZrGeMatrix3d& insertion) const
{
    if (data(this).isSize())
        return Zorv::eNotHandled;
    // Lines answer the other modes alone; only nodes and insertions are looked for in the pieces
    // further down.
    if (mode != zr::SnapNode && mode != zr::SnapInsertion) {
        for (const auto& line : zr::snappedLines(*this, mode))
            line->getOsnapPoints(mode, 0, pick, last, view, points, geometryIds, insertion);
        return Zorv::eOk;
    }
    if (mode == zr::SnapNode)
        for (int i = 0; i < pointCount(); ++i)
            points.append(point(i));
    ZrArray<void*> pieces;
    // The status isn't needed: without pieces the loop has nothing to do. The pieces are copies
    // that belong to this method, and each is deleted once it has answered.
    appendPieces(*this, pieces);
    for (void* const each : pieces) {
        const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(each));
        piece->getOsnapPoints(mode, 0, pick, last, view, points, geometryIds, insertion);
    }
    return Zorv::eOk;
}
