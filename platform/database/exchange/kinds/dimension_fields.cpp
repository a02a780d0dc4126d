/*
 * Translates dimensions, leaders, tolerances, ties and gaps between the drawing's objects and
 * exchange groups. A table gives each class of dimension its number in group 70 and the codes of
 * its points; writer, reader and dimensionClass() all work from it, so a new kind begins there.
 * Dimensions handle their plane before their points, because some points are stored in the world
 * but written in the plane. Ties and gaps are lists whose entries are told apart by repeated
 * codes, so the order of writing is part of the format.
 */
#include "database/exchange/kinds/dimension_fields.h"

#include <algorithm>
#include <cmath>

#include "database/dimensions/breaks.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/leader_data.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/others/foreign.h"
#include "database/exchange/others/parts_of_arcs.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMText.h"

namespace zr
{
namespace
{

// Kind in group 70, and the groups of its points.
struct Kind {
    const ZrRxClass* aClass;
    int number;
    // The position of a code in this list is the index of its point in DimensionData::points, for
    // writing and reading alike.
    std::vector<int> points;
};

// Built at the first call. A radial dimension has {10, 15}, so points[0] goes to group 10 and
// points[1] to group 15; changing the order here would swap the points.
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

// Looks for the exact class, not for a base class. The result is used without a test for the end,
// so each class that gets here must stand in the table.
const Kind& kindOf(const ZrDbDimension& dimension)
{
    return *std::ranges::find(kinds(), static_cast<const ZrRxClass*>(dimension.isA()), &Kind::aClass);
}

// Behind the mark of its own class: before that, others tell with the same code where the text lies.
bool hasLeaderIn(const ObjectGroups& arcLength)
{
    constexpr int className = 100, leaderCode = 71;
    bool hasLeader = false;
    // Each class name sets the answer back to false, so only a 71 behind the last name counts.
    // With 71 = 5, then 100, then 71 = 1 there is a leader; with 71 = 5 and then 100 alone there
    // is none.
    for (const Group& group : arcLength.fields())
        if (group.code == className || group.code == leaderCode)
            hasLeader = group.code == leaderCode && group.integer != 0;
    return hasLeader;
}

constexpr int kindMask = 15, ownsBlock = 32, isAlongX = 64, isTextPlaced = 128;
constexpr int definitionPoint = 10, textMiddle = 11, moved = 12, arcPoint = 16;

} // namespace

// The low four bits hold the kind: 160 is 128 + 32 + 0 and means a rotated dimension, 38 is 32 + 6
// and means an ordinate one. A number that is not in the table, such as 7, also gives a rotated
// one.
const ZrRxClass* dimensionClass(std::int64_t flags)
{
    const auto kind = std::ranges::find(kinds(), flags & kindMask, &Kind::number);
    return kind == kinds().end() ? ZrDbRotatedDimension::desc() : kind->aClass;
}

void fields(FieldWriter& f, ZrDbDimension& dimension)
{
    const DimensionData& data = dataOf(&dimension);
    const Kind& kind = kindOf(dimension);
    constexpr int rotationCode = 50;
    const bool isRotated = kind.aClass == ZrDbRotatedDimension::desc();
    constexpr int versionCode = 280, firstWithVersion = 29;
    if (f.out.release() >= firstWithVersion)
        f.put(versionCode, 0);
    plane(f, dimension, &ZrDbDimension::normal, &ZrDbDimension::setNormal);
    // A picture computed for this file goes before the block that the dimension has itself.
    if (f.pictures)
        f.put(2, f.pictures->blockOf(dimension));
    else if (data.block)
        f.putName(2, data.block);
    // Called twice: with true it puts only the point of group 10, with false only the others,
    // which belong behind the mark of the class. The index moves on before a point is skipped, so
    // that codes and points stay in step.
    const auto putPoints = [&](bool ofAllKinds) {
        int index = 0;
        for (const int code : kind.points) {
            const ZrGePoint3d& point = data.points[index++];
            if ((code == definitionPoint) != ofAllKinds)
                continue;
            if (ofAllKinds)
                f.put(code, data.shownAt(point)); // tells how high all of it lies
            else
                f.put(code, code == arcPoint ? inPlane(f, point) : point);
        }
    };
    putPoints(true);
    f.put(textMiddle, inPlane(f, dimension.textPosition()));
    if (data.block && !data.blockWay.isZeroLength()) // a computed picture lies where it belongs
        f.put(moved, inPlane(f, ZrGePoint3d() + data.blockWay));
    // An ordinate dimension along x whose text has not been moved by hand gives 6 + 32 + 64 = 102.
    f.put(70,
          kind.number | ownsBlock | (data.isAlongX ? isAlongX : 0) | (data.isTextPlaced ? isTextPlaced : 0));
    constexpr int textAnchor = 71, middle = 5;
    if (f.out.names())
        f.put(textAnchor, middle);
    f.put(1, data.text);
    f.put(42, dimension.measurement());
    const auto putAngle = [&](int code, double angle) {
        constexpr double rounding = 1e-12; // what is left of a whole turn in parts
        // Angles that are zero but for rounding are left out, except the rotation of a rotated
        // dimension, which is written even when it is 0.
        if (std::abs(angle) > rounding || (code == rotationCode && isRotated))
            f.putAngle(code, angle);
    };
    // The sign is turned here and turned back by the reader.
    putAngle(51, -data.horizontal);
    putAngle(53, data.textRotation);
    f.putName(3, dimension.dimensionStyle());
    // A rotated dimension puts its points and angles under the aligned class, and only then, at
    // the end, the mark of its own class.
    f.begin(isRotated ? ZrDbAlignedDimension::desc() : dimension.isA());
    putPoints(false);
    putAngle(rotationCode, data.rotation);
    putAngle(52, data.oblique);
    if (data.leaderLength != 0)
        f.put(40, data.leaderLength);
    if (f.out.names() && kind.aClass == ZrDbArcDimension::desc())
        writePartOfArc(f, dimension);
    if (data.hasLeader)
        f.put(71, 1);
    if (isRotated)
        f.begin(dimension.isA());
}

void fields(FieldReader& f, ZrDbDimension& dimension)
{
    DimensionData& data = dataOf(&dimension);
    const Kind& kind = kindOf(dimension);
    // Has to be asked before data.block is set below, since it tells whether the object had a
    // picture before this reading.
    const bool isChanged = data.block; // by a list program: the old picture holds no longer
    plane(f, dimension, &ZrDbDimension::normal, &ZrDbDimension::setNormal);
    data.style = f.getName(3, SymbolKind::DimStyle);
    if (!data.style && f.finder.drawing())
        data.style = f.finder.drawing()->dimstyle();
    int index = 0;
    for (const int code : kind.points) {
        ZrGePoint3d& point = data.points[index++];
        f.get(code, point);
        // The writer put this point in the plane, unlike the others of the list.
        if (code == arcPoint)
            point = inWorld(f, point);
    }
    const ZrGePoint3d definition = f.valueOr(definitionPoint, ZrGePoint3d());
    // The height of the plane along the normal: with normal (0, 0, 1) and point (3, 4, 5) it is 5.
    // The normal must have been read before.
    data.elevation = dimension.normal().dotProduct(definition.asVector());
    const int flags = f.valueOr(70, 0);
    data.isAlongX = flags & isAlongX;
    ZrGePoint3d place;
    const bool hasPlace = f.get(textMiddle, place);
    data.textPlace = inWorld(f, place);
    // Takes both the point and the flag; a point alone is only where the text happened to lie.
    data.isTextPlaced = hasPlace && flags & isTextPlaced;
    data.text = f.valueOr(1, ZrString());
    data.rotation = f.angle(50);
    data.horizontal = -f.angle(51);
    data.oblique = f.angle(52);
    data.textRotation = f.angle(53);
    data.leaderLength = f.valueOr(40, 0.0);
    data.hasLeader = kind.aClass == ZrDbArcDimension::desc() && hasLeaderIn(f.from);
    const Group* const block = f.from.find(2);
    // Blocks whose name begins like a computed one are not taken over, as their picture can be
    // computed again.
    const bool hasBlock = block && !block->text.empty() && !block->text.starts_with(computedBlock);
    data.block = hasBlock && !isChanged ? static_cast<ZrDbStub*>(f.getName(2, SymbolKind::Block)) : nullptr;
    // The way is carried as a point, so it goes through the same turn from plane to world and
    // becomes a vector again.
    data.blockWay = inWorld(f, f.valueOr(moved, ZrGePoint3d())).asVector();
}

// Leaders and tolerances. Their points are in the world.

void fields(FieldWriter& f, ZrDbLeader& leader)
{
    const LeaderData& data = dataOf(&leader);
    // Others underline it with the leader's end.
    const ZrDbObjectPointer<ZrDbMText> note(f.out.names() ? leader.annotationObjId() : ZrDbObjectId());
    f.putName(3, leader.dimensionStyle());
    f.put(71, data.hasArrowhead);
    f.put(72, data.isSplined);
    f.put(73, data.annotationKind);
    // Needs a note and at least one vertex, as the last vertex is compared with the note.
    if (note && !data.vertices.empty())
        f.put(74, liesBehind(*note, data.vertices.back()));
    f.put(75, data.hasHook);
    if (note) {
        f.put(40, note->actualHeight());
        f.put(41, note->actualWidth());
    }
    f.put(76, data.vertices.size());
    for (const ZrGePoint3d& vertex : data.vertices)
        f.put(10, vertex);
    if (f.out.names())
        f.put(77, leader.colorIndex()); // which others take when its style says by block
    f.put(340, leader.annotationObjId());
    f.put(210, leader.normal());
    if (note)
        f.put(211, note->direction());
    // Turned round here; the reader turns it back.
    f.put(213, -data.toAnnotation);
}

void fields(FieldReader& f, ZrDbLeader& leader)
{
    LeaderData& data = dataOf(&leader);
    data.style = f.getName(3, SymbolKind::DimStyle);
    data.hasArrowhead = f.valueOr(71, 1) != 0;
    data.isSplined = f.valueOr(72, 0) == 1;
    data.annotationKind = f.valueOr(73, int{LeaderData::None});
    data.hasHook = f.valueOr(75, 0) == 1;
    ZrArray<ZrGePoint3d> points;
    // The vertices are put together from their coordinates in file order. The count in group 76 is
    // not asked.
    for (const Group& group : f.from.fields())
        addCoordinate(points, group);
    data.vertices.assign(points.begin(), points.end());
    data.annotation = f.valueOr(340, ZrDbObjectId());
    data.toAnnotation = -f.valueOr(213, ZrGeVector3d());
    leader.setNormal(f.valueOr(210, ZrGeVector3d::kZAxis));
}

void fields(FieldWriter& f, ZrDbFcf& tolerance)
{
    f.putName(3, tolerance.dimensionStyle());
    f.put(10, tolerance.location());
    f.put(1, tolerance.text());
    f.put(210, tolerance.normal());
    f.put(11, tolerance.direction());
}

void fields(FieldReader& f, ZrDbFcf& tolerance)
{
    dataOf(&tolerance).style = f.getName(3, SymbolKind::DimStyle);
    tolerance.setLocation(f.valueOr(10, ZrGePoint3d()));
    tolerance.setText(f.valueOr(1, ZrString()));
    tolerance.setOrientation(f.valueOr(210, ZrGeVector3d::kZAxis), f.valueOr(11, ZrGeVector3d::kXAxis));
}

// Ties: a bit for each of the points that there are, and then for each of these its own groups.

void fields(FieldWriter& f, ZrDbDimAssoc& ties)
{
    f.put(330, ties.dimObjId());
    int present = 0;
    // Bit i stands for point i: with points 0 and 2 present the sum is 1 + 4 = 5.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        present |= ties.pointRef(i).geometry.isErased() ? 0 : 1 << i;
    f.put(90, present);
    const bool isForOthers = f.out.names().has_value();
    if (isForOthers) {
        f.put(70, 0);
        f.put(71, 0);
    }
    // For our own files this opens nothing, so the groups 10 and 75 below are left out.
    const ZrDbObjectPointer<ZrDbDimension> dimension(isForOthers ? ties.dimObjId() : ZrDbObjectId());
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        const ZrDbPointRef& point = ties.pointRef(i);
        if (point.geometry.isErased())
            continue;
        const std::string_view kind = "ZrDbOsnapPointRef";
        // Group 1 opens each point; the reader moves to its next point at this code.
        f.out.text(1, isForOthers ? f.out.names()->theirs(100, kind) : std::string(kind));
        f.put(72, point.place);
        f.put(331, point.geometry);
        f.put(73, point.segment > 0 ? 2 : 0);
        f.put(91, point.segment);
        f.put(40, point.share);
        if (ZrGePoint3d place; dimension && dimension->findOnObject(i, place)) {
            f.put(10, place);
            f.put(75, 0);
        }
    }
    if (const double scale = dataOf(&ties).scale; scale > 0)
        f.put(41, scale);
}

void fields(FieldReader& f, ZrDbDimAssoc& ties)
{
    DimensionTies& data = dataOf(&ties);
    data.dimension = f.valueOr(330, ZrDbObjectId());
    data.scale = std::max(f.valueOr(41, 0.0), 0.0);
    const int present = f.valueOr(90, 0);
    int index = -1;
    for (const Group& group : f.from.fields()) {
        // Goes on to the next bit that is set. With 5 the first group 1 leads to point 0 and the
        // second past point 1 to point 2. A third one runs past the end, and its groups are
        // dropped.
        if (group.code == 1)
            do
                ++index;
            while (index < ZrDbDimAssoc::mostPoints && !(present >> index & 1));
        // Also skips what stands before the first group 1.
        if (index < 0 || index >= ZrDbDimAssoc::mostPoints)
            continue;
        ZrDbPointRef& point = data.points[index].point;
        switch (group.code) {
        case 72: point.place = static_cast<int>(group.integer); break;
        case 331: point.geometry = f.finder.byHandle(static_cast<std::uint64_t>(group.integer)); break;
        // A second object turns the place into a crossing, whatever 72 said before.
        case 332: point.place = ZrDbPointRef::Crossing; break;
        case 91: point.segment = static_cast<int>(group.integer); break;
        case 40: point.share = group.real; break;
        default: break;
        }
    }
}

// Gaps: their size, and the objects that cross the dimension.

void fields(FieldWriter& f, ZrDbBreakData& breaks)
{
    f.put(330, breaks.dimObjId());
    f.put(40, breaks.size());
    f.put(90, breaks.objects().length());
    for (const ZrDbObjectId object : breaks.objects())
        f.put(331, object);
}

void fields(FieldReader& f, ZrDbBreakData& breaks)
{
    BreakData& data = dataOf(&breaks);
    data.dimension = f.valueOr(330, ZrDbObjectId());
    // A size that is zero, negative or not finite leaves the one that the object has; without the
    // group it is the usual size.
    if (const double size = f.valueOr(40, BreakData::usualSize); size > 0 && std::isfinite(size))
        data.size = size;
    // The object may hold a list from before, to which the loop would only add.
    data.objects = {};
    for (const Group& group : f.from.fields())
        if (group.code == 331)
            data.objects.append(f.finder.byHandle(static_cast<std::uint64_t>(group.integer)));
}

} // namespace zr
