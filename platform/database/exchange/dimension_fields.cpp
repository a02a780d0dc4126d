/*
 * Puts a dimension into the groups of an exchange file and takes it out again. One table ties each
 * class to its number in group 70 and to the codes of its points, and both directions walk these
 * codes in step with the points in the dimension's data. The class must be settled before reading,
 * by dimensionClass, because the reader takes the kind from the object and not from the flags.
 * Both directions handle the plane first, since some points are in its coordinates.
 */
#include "database/exchange/dimension_fields.h"

#include <algorithm>

#include "database/dimensions/dimension_data.h"
#include "database/exchange/dimension_pictures.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"

namespace zr
{
namespace
{

// Kind in group 70, and the groups of its points.
struct Kind {
    const ZrRxClass* aClass;
    int number;
    std::vector<int> points;
};

// The place of a code in the list is the index of the point in the data: 10 is the third point of
// a rotated dimension, but the first of a radial one. Another order would mix up the points.
const std::vector<Kind>& kinds()
{
    static const std::vector<Kind> all{
        {ZrDbRotatedDimension::desc(), 0, {13, 14, 10}},
        {ZrDbAlignedDimension::desc(), 1, {13, 14, 10}},
        {ZrDb2LineAngularDimension::desc(), 2, {13, 14, 15, 10, 16}},
        {ZrDbDiametricDimension::desc(), 3, {10, 15}},
        {ZrDbRadialDimension::desc(), 4, {10, 15}},
        {ZrDb3PointAngularDimension::desc(), 5, {15, 13, 14, 10}},
        {ZrDbOrdinateDimension::desc(), 6, {10, 13, 14}},
        {ZrDbArcDimension::desc(), 8, {15, 13, 14, 10}},
    };
    return all;
}

// Classes are compared for identity, so one derived from a listed class doesn't match. Each class
// that comes here needs a row of its own.
const Kind& kindOf(const ZrDbDimension& dimension)
{
    return *std::ranges::find(kinds(), static_cast<const ZrRxClass*>(dimension.isA()), &Kind::aClass);
}

constexpr int kindMask = 15, ownsBlock = 32, isAlongX = 64, isTextPlaced = 128;
constexpr int definitionPoint = 10, textMiddle = 11, moved = 12, arcPoint = 16;

} // namespace

// The low four bits are the kind: 161 & 15 is 1, an aligned dimension. A number without a row,
// such as 7, gives a rotated one.
const ZrRxClass* dimensionClass(std::int64_t flags)
{
    const auto kind = std::ranges::find(kinds(), flags & kindMask, &Kind::number);
    return kind == kinds().end() ? ZrDbRotatedDimension::desc() : kind->aClass;
}

void fields(FieldWriter& f, ZrDbDimension& dimension)
{
    const DimensionData& data = dataOf(&dimension);
    const Kind& kind = kindOf(dimension);
    plane(f, dimension, &ZrDbDimension::normal, &ZrDbDimension::setNormal);
    // With pictures a dimension without a block still gets a name, that of the block made for the
    // file. Without them group 2 is left out.
    if (f.pictures)
        f.put(2, f.pictures->blockOf(dimension));
    else if (data.block)
        f.putName(2, data.block);
    int index = 0;
    for (const int code : kind.points) {
        const ZrGePoint3d& point = data.points[index++];
        // Only group 16 is in coordinates of the plane; the other points of the table are in those
        // of the world.
        f.put(code, code == arcPoint ? inPlane(f, point) : point);
    }
    f.put(textMiddle, inPlane(f, dimension.textPosition()));
    if (!data.blockWay.isZeroLength())
        f.put(moved, inPlane(f, ZrGePoint3d() + data.blockWay));
    // An aligned dimension with placed text gives 1 | 32 | 128 = 161.
    f.put(70,
          kind.number | ownsBlock | (data.isAlongX ? isAlongX : 0) | (data.isTextPlaced ? isTextPlaced : 0));
    f.put(1, data.text);
    f.put(42, dimension.measurement());
    const struct {
        int code;
        double angle;
    } angles[] = {{50, data.rotation}, {51, -data.horizontal}, {52, data.oblique}, {53, data.textRotation}};
    // Angles of zero are left out, except the rotation of a rotated dimension. Group 51 has the
    // opposite sign, which the reader turns back.
    for (const auto& each : angles)
        if (each.angle != 0 || (each.code == 50 && kind.number == 0))
            f.putAngle(each.code, each.angle);
    if (data.leaderLength != 0)
        f.put(40, data.leaderLength);
    if (data.hasLeader)
        f.put(71, 1);
    f.putName(3, data.usedStyle());
}

void fields(FieldReader& f, ZrDbDimension& dimension)
{
    DimensionData& data = dataOf(&dimension);
    const Kind& kind = kindOf(dimension);
    plane(f, dimension, &ZrDbDimension::normal, &ZrDbDimension::setNormal);
    data.style = f.getName(3, SymbolKind::DimStyle);
    // A missing or empty name gives the drawing's current style.
    if (!data.style && f.finder.drawing())
        data.style = f.finder.drawing()->dimstyle();
    int index = 0;
    for (const int code : kind.points) {
        ZrGePoint3d& point = data.points[index++];
        f.get(code, point);
        if (code == arcPoint)
            point = inWorld(f, point);
    }
    const ZrGePoint3d definition = f.valueOr(definitionPoint, ZrGePoint3d());
    // The height of the plane above the origin, along the normal that plane() has just set: with
    // the normal (0, 0, 1) and group 10 at (5, 2, 3) it is 3.
    data.elevation = dimension.normal().dotProduct(definition.asVector());
    const int flags = f.valueOr(70, 0);
    data.isAlongX = flags & isAlongX;
    ZrGePoint3d place;
    const bool hasPlace = f.get(textMiddle, place);
    data.textPlace = inWorld(f, place);
    // The flag counts only when the file also has the place.
    data.isTextPlaced = hasPlace && flags & isTextPlaced;
    data.text = f.valueOr(1, ZrString());
    data.rotation = f.angle(50);
    data.horizontal = -f.angle(51);
    data.oblique = f.angle(52);
    data.textRotation = f.angle(53);
    data.leaderLength = f.valueOr(40, 0.0);
    data.hasLeader = kind.aClass == ZrDbArcDimension::desc() && f.valueOr(71, 0);
    const Group* const block = f.from.find(2);
    // The name is tested before getName, which may make a missing block. A computed picture thus
    // leaves the block null.
    const bool hasBlock = block && !block->text.empty() && !block->text.starts_with(computedBlock);
    data.block = hasBlock ? static_cast<ZrDbStub*>(f.getName(2, SymbolKind::Block)) : nullptr;
    data.blockWay = inWorld(f, f.valueOr(moved, ZrGePoint3d())).asVector();
}

} // namespace zr
