/*
 * Writes and reads the groups of entity groups, draw orders, block clips, materials and visual
 * styles. Each kind has a pair of functions that have to agree on codes and on order. Where a code
 * comes repeatedly, reading walks the groups as they stand in the file and tells them apart by
 * their place; single values are fetched by code, with a fallback if absent. Visual styles mostly
 * go through tables that tie a code or a bit to a member, so one row serves both directions.
 */
#include "database/exchange/kinds/object_fields.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "database/annotation_scales.h"
#include "database/exchange/others/others_forms.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbVisualStyle.h"

namespace zr
{

// Groups and scales

void fields(FieldWriter& f, ZrDbGroup& group)
{
    f.put(300, group.description());
    f.put(70, group.isAnonymous());
    f.put(71, group.isSelectable());
    ZrDbObjectIdArray members;
    group.allEntityIds(members);
    for (const ZrDbObjectId member : members)
        f.put(340, member);
}

// Members are gathered in file order and appended at once. Whether the group is anonymous is
// written but not taken back here; a missing 71 means selectable.
void fields(FieldReader& f, ZrDbGroup& group)
{
    group.setDescription(f.valueOr(300, ZrString()));
    group.setSelectable(f.valueOr(71, 1) != 0);
    ZrDbObjectIdArray members;
    for (const Group& each : f.from.fields())
        if (each.code == 340)
            members.append(f.finder.byHandle(static_cast<std::uint64_t>(each.integer)));
    group.append(members);
}

// Draw orders: entities, and the handles after which they are sorted in place of their own

namespace
{
constexpr int sortedEntity = 331, sortedAs = 5;
}

void fields(FieldWriter& f, ZrDbSortentsTable& table)
{
    std::vector<std::pair<const ZrDbStub*, std::uint64_t>> rows;
    // Erased entities are left out, so the file has no row that points to one.
    for (const auto& row : table.listedKeys())
        if (!row.first->isErased())
            rows.push_back(row);
    // Sorting by handle makes the rows independent of the order in which the table lists them.
    std::ranges::sort(rows, {}, [](const auto& row) { return row.first->handle; });
    f.put(330, table.blockId());
    for (const auto& [entity, key] : rows) {
        f.out.handle(sortedEntity, entity->handle);
        f.out.handle(sortedAs, key);
    }
}

void fields(FieldReader& f, ZrDbSortentsTable& table)
{
    table.setBlockId(f.valueOr(330, ZrDbObjectId()));
    ZrDbObjectId entity;
    for (const Group& group : f.from.fields()) {
        const auto handle = static_cast<std::uint64_t>(group.integer);
        // Each 5 applies to the 331 before it, so the pairs must not be split. Only the entity is
        // looked up; the key stays a bare number, as it is a place in the order and need not be
        // resolved to an object.
        if (group.code == sortedEntity)
            entity = f.finder.byHandle(handle);
        else if (group.code == sortedAs)
            table.sortAs(entity, handle);
    }
}

// Clips of blocks: the outline, its plane, and two transforms of three rows each

namespace
{

using MatrixRows = std::array<double, 12>;

// Row by row, four numbers each, the last being the shift. The fourth row is not written.
void putMatrix(FieldWriter& f, const ZrGeMatrix3d& matrix)
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            f.put(40, matrix(row, column));
}

// Needs at least 12 numbers, which the caller checks; any beyond are ignored. Number 7 goes to row
// 1, column 3.
ZrGeMatrix3d matrixOf(std::span<const double> numbers)
{
    ZrGeMatrix3d matrix;
    for (int i = 0; i < 12; ++i)
        matrix(i / 4, i % 4) = numbers[static_cast<std::size_t>(i)];
    // A matrix that flattens space has no inverse, and writing a clip inverts toPlane, so a
    // default one takes its place.
    return std::abs(matrix.det()) > 0 ? matrix : ZrGeMatrix3d();
}

} // namespace

void fields(FieldWriter& f, ZrDbSpatialFilter& filter)
{
    const ZrGiClipBoundary& clip = filter.boundary();
    const ZrGeMatrix3d toWorld = clip.toPlane.inverse();
    f.put(70, clip.points.size());
    for (const ZrGePoint2d& point : clip.points)
        f.put(10, point);
    // Normal and origin follow from toPlane and are written for other readers; reading here relies
    // on the matrix alone.
    f.put(210, toWorld * ZrGeVector3d::kZAxis);
    f.put(11, toWorld * ZrGePoint3d());
    f.put(71, filter.isEnabled());
    f.put(72, clip.hasFront);
    // Code 40 is also that of the matrix numbers. The front distance must therefore come before
    // them, and only when 72 announces it, or reading would shift both matrices by one.
    if (clip.hasFront)
        f.put(40, clip.front);
    f.put(73, clip.hasBack);
    if (clip.hasBack)
        f.put(41, clip.back);
    putMatrix(f, clip.toBlock);
    putMatrix(f, clip.toPlane);
    if (clip.isInverted)
        f.put(290, true);
}

void fields(FieldReader& f, ZrDbSpatialFilter& filter)
{
    ZrGiClipBoundary clip;
    std::vector<double> numbers;
    for (const Group& group : f.from.fields())
        if (group.code == 10)
            clip.points.push_back({group.real, 0});
        else if (group.code == 20 && !clip.points.empty())
            clip.points.back().y = group.real;
        else if (group.code == 40)
            numbers.push_back(group.real);
    clip.hasFront = f.valueOr(72, 0) != 0;
    clip.hasBack = f.valueOr(73, 0) != 0;
    clip.back = f.valueOr(41, 0.0);
    clip.isInverted = f.valueOr(290, false);
    constexpr std::size_t ofMatrix = 12;
    const std::size_t first = clip.hasFront ? 1 : 0;
    // With a front distance 25 numbers are needed: 0 is the distance, 1 to 12 are toBlock, 13 to
    // 24 toPlane. Without one, 24 do. If there are fewer, the distance and both matrices keep
    // their defaults rather than being filled in part.
    if (numbers.size() >= first + 2 * ofMatrix) {
        clip.front = first ? numbers[0] : 0;
        clip.toBlock = matrixOf(std::span(numbers).subspan(first));
        clip.toPlane = matrixOf(std::span(numbers).subspan(first + ofMatrix));
    }
    filter.setBoundary(clip);
    filter.setIsEnabled(f.valueOr(71, 1) != 0);
}

// Visual styles. What is kept for later, a negative amount here, is there with its bit off.

namespace
{

// Codes of four numbers that each hold several switches as bits; the tables below name one of them
// and the bit in it.
constexpr int faceBits = 90, edgeKinds = 91, edgeBits = 92, displayBits = 93;

// Members that go into the file as they are.
struct StyleNumber {
    int code;
    int ZrGiVisualStyle::*field;
};
constexpr StyleNumber styleNumbers[] = {{74, &ZrGiVisualStyle::edges},
                                        {75, &ZrGiVisualStyle::obscuredLinetype},
                                        {175, &ZrGiVisualStyle::intersectionLinetype},
                                        {79, &ZrGiVisualStyle::silhouetteWidth},
                                        {170, &ZrGiVisualStyle::haloGap},
                                        {290, &ZrGiVisualStyle::hidePrecision},
                                        {173, &ZrGiVisualStyle::shadows}};

// Files have other numbers for these: that of each value from 0 on.
struct StyleChoice {
    int code;
    int ZrGiVisualStyle::*field;
    std::array<int, 4> inFiles;
};
// The place in a row is the value here, the number there is the file's: faceStyle 1 is written as
// 2. Where the last number is repeated, reading finds the first of them, so a faceStyle of 3 comes
// back as 2.
constexpr StyleChoice styleChoices[] = {{71, &ZrGiVisualStyle::faceStyle, {0, 2, 3, 3}},
                                        {72, &ZrGiVisualStyle::lightingQuality, {1, 2, 3, 3}},
                                        {73, &ZrGiVisualStyle::faceColorMode, {1, 4, 5, 6}}};

// An amount whose sign is its switch. An edgeWidth of -3 is written as 3 with bit 4 of code 92
// off, and read back as -3.
struct StyleAmount {
    int code, bits, bit;
    int ZrGiVisualStyle::*field;
};
constexpr StyleAmount styleAmounts[] = {{76, edgeBits, 4, &ZrGiVisualStyle::edgeWidth},
                                        {77, edgeBits, 1, &ZrGiVisualStyle::edgeOverhang},
                                        {78, edgeBits, 2, &ZrGiVisualStyle::edgeJitter}};
// Percentages here, fractions in files: a faceOpacity of 60 is written as 0.6.
constexpr StyleAmount styleShares[] = {{40, faceBits, 1, &ZrGiVisualStyle::faceOpacity},
                                       {41, faceBits, 2, &ZrGiVisualStyle::faceHighlight}};

struct StyleSwitch {
    int bits, bit;
    int ZrGiVisualStyle::*field;
};
constexpr StyleSwitch styleSwitches[] = {{edgeKinds, 2, &ZrGiVisualStyle::silhouetteEdges},
                                         {edgeKinds, 4, &ZrGiVisualStyle::obscuredEdges},
                                         {edgeKinds, 8, &ZrGiVisualStyle::intersectionEdges},
                                         {edgeBits, 0x40, &ZrGiVisualStyle::isolinesOnTop},
                                         {displayBits, 1, &ZrGiVisualStyle::backgrounds}};
// Both belong to materialMode, which has three states and so doesn't fit the table of switches: 1
// sets the first bit, 2 sets both, which makes 12.
constexpr int materialBit = 4, textureBit = 8;

struct StyleColor {
    int further;
    ZrCmColor ZrGiVisualStyle::*field;
};
// Writing and reading both pass the number of the row along with the color, so changing one
// changes it for both.
constexpr StyleColor styleColors[] = {{1, &ZrGiVisualStyle::monoColor},
                                      {2, &ZrGiVisualStyle::intersectionColor},
                                      {3, &ZrGiVisualStyle::obscuredColor},
                                      {4, &ZrGiVisualStyle::edgeColor},
                                      {5, &ZrGiVisualStyle::silhouetteColor}};

// Empty if the owner can't be opened as a dictionary.
ZrString nameInDictionary(const ZrDbObject& object)
{
    ZrString name;
    if (const ZrDbObjectPointer<ZrDbDictionary> owner(object.ownerId()); owner)
        owner->nameAt(object.objectId(), name);
    return name;
}

// Gathers one of the four numbers from all tables. With edgeWidth 3, edgeJitter 1, edgeOverhang -2
// and isolinesOnTop off, code 92 gets 4 + 2 = 6. An amount of 0 leaves its bit off too.
int bitsOf(const ZrGiVisualStyle& look, int code)
{
    int bits = code == displayBits
                   ? (look.materialMode > 0 ? materialBit : 0) | (look.materialMode > 1 ? textureBit : 0)
                   : 0;
    for (const StyleSwitch& each : styleSwitches)
        bits |= each.bits == code && look.*each.field ? each.bit : 0;
    // The two tables differ in length and thus in type; as spans they can share one loop.
    for (const std::span<const StyleAmount> amounts :
         {std::span<const StyleAmount>(styleAmounts), std::span<const StyleAmount>(styleShares)})
        for (const StyleAmount& each : amounts)
            bits |= each.bits == code && look.*each.field > 0 ? each.bit : 0;
    return bits;
}

} // namespace

static void writeMaterial(FieldWriter& f, const ZrDbMaterial& material)
{
    f.put(1, nameInDictionary(material));
    f.put(2, material.description());
}

void fields(FieldWriter& f, ZrDbMaterial& material)
{
    if (f.out.names())
        writeInForm(f, "material", material, writeMaterial);
    else
        writeMaterial(f, material);
}

// The name under code 1 is not taken: it is that of the entry in the owning dictionary, not
// something the material holds.
void fields(FieldReader& f, ZrDbMaterial& material)
{
    material.setDescription(f.valueOr(2, ZrString()));
}

void fields(FieldWriter& f, ZrDbVisualStyle& style)
{
    const ZrGiVisualStyle& look = style.look();
    constexpr int ownKind = 10;
    f.put(2, style.description());
    f.put(70, ownKind);
    // The clamp keeps the index within the four numbers of a row, whatever the member holds.
    for (const StyleChoice& each : styleChoices)
        f.put(each.code, each.inFiles[static_cast<std::size_t>(std::clamp(look.*each.field, 0, 3))]);
    for (const StyleNumber& each : styleNumbers)
        f.put(each.code, look.*each.field);
    for (const int code : {faceBits, edgeKinds, edgeBits, displayBits})
        f.put(code, bitsOf(look, code));
    // The sign is already told by the bits above, so only the size is written.
    for (const StyleAmount& each : styleAmounts)
        f.put(each.code, std::abs(look.*each.field));
    for (const StyleAmount& each : styleShares)
        f.put(each.code, std::abs(look.*each.field) / 100.0);
    f.put(42, static_cast<double>(look.edgeSmooth));
    for (const StyleColor& each : styleColors)
        writeColor(f.out, look.*each.field, each.further);
    constexpr int isInternal = 291; // strict readers miss it
    f.put(isInternal, false);
}

void fields(FieldReader& f, ZrDbVisualStyle& style)
{
    constexpr int listOfProperties = 177;                  // another form, in which codes mean other things
    const ZrString description = f.valueOr(2, ZrString()); // usually the name
    // The usual look for this description is the starting point, so a choice the file lacks or
    // gives an unknown number keeps its usual value. Switches and amounts don't: without their
    // codes they are turned off.
    ZrGiVisualStyle look = usualVisualStyle(description);
    style.setDescription(description);
    // Reading the codes of that form as below would fill the look with unrelated values, so the
    // usual one is set as it is.
    if (f.from.find(listOfProperties)) {
        style.setLook(look);
        return;
    }
    // The fallback of -1 is in no row, so a missing code is treated like an unknown number.
    for (const StyleChoice& each : styleChoices)
        if (const auto* const at = std::ranges::find(each.inFiles, f.valueOr(each.code, -1));
            at != each.inFiles.end())
            look.*each.field = static_cast<int>(at - each.inFiles.begin());
    for (const StyleNumber& each : styleNumbers)
        f.get(each.code, look.*each.field);
    const auto has = [&](int bits, int bit) { return (f.valueOr(bits, 0) & bit) != 0; };
    for (const StyleSwitch& each : styleSwitches)
        look.*each.field = has(each.bits, each.bit);
    // The texture bit alone is enough for 2, even if the material bit is missing.
    look.materialMode = has(displayBits, textureBit) ? 2 : has(displayBits, materialBit) ? 1 : 0;
    // A missing amount counts as 1, so a later switch-on has something to show; with its bit
    // missing as well it becomes -1.
    for (const StyleAmount& each : styleAmounts)
        look.*each.field = f.valueOr(each.code, 1) * (has(each.bits, each.bit) ? 1 : -1);
    // Rounding matters because a fraction times 100 may fall just short: 0.29 gives 28.999…, which
    // a plain cast would make 28. The clamp keeps the size within 0 to 100 before the sign is put
    // on.
    for (const StyleAmount& each : styleShares)
        look.*each.field =
            static_cast<int>(std::lround(std::clamp(f.valueOr(each.code, 1.0), 0.0, 1.0) * 100)) *
            (has(each.bits, each.bit) ? 1 : -1);
    // Limited to 0 to 180 before the cast, which drops any fraction: 12.7 becomes 12.
    look.edgeSmooth = static_cast<int>(std::clamp(f.valueOr(42, 1.0), 0.0, 180.0));
    for (const StyleColor& each : styleColors)
        look.*each.field = readColor(f, look.*each.field, each.further);
    style.setLook(look);
}

} // namespace zr
