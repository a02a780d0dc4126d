/*
 * Turns entities of other programs into ones that this program has, and gives some of them back
 * unchanged when a drawing is written. makeStandIn chooses by the type name: filled polygons
 * become hatches, helixes become splines, solids and surfaces go to the modeler's reader, and
 * tables with all of their cells become real tables. Other tables, and dimensions, become
 * references to the block with their picture, and keepOriginal hangs their groups on these as
 * extended data. findOriginal reads that data again for dimensions, so both functions must agree
 * on its layout: the type name, then pairs of code and value.
 */
#include <algorithm>
#include <cmath>
#include <memory>

#include "database/classic_lists.h"
#include "database/exchange/foreign.h"
#include "database/group_lists.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "runtime/resbuf.h"

namespace zr
{

namespace
{

// Properties that every entity has, so the stand-in has them itself, and marks.
bool isCommon(int code)
{
    static constexpr int common[] = {5,   6,   8,   48,  60,  62,  67,  92,  100, 102,
                                     105, 160, 310, 330, 347, 360, 370, 380, 390, 410};
    // The binary search needs the list in ascending order, so new codes must go in at their place.
    return std::ranges::binary_search(common, code) || (code >= 420 && code < 450);
}

// Each group takes two items, its code in 1070 and then its value in an item that fits its kind:
// group 70 with the integer 33 becomes 1070 = 70 and 1071 = 33. The real code can't be the type of
// the item, as extended data has only its own codes from 1000 on.
void keepOriginal(ZrDbEntity& entity, const ObjectGroups& from, ObjectFinder& finder)
{
    finder.byName(SymbolKind::Application, originalProgram);
    resbuf* const list = zrutNewRb(1001);
    list->value.stringValue = strsave(originalProgram);
    resbuf* end = list;
    // Appends an item and returns the address of its value, which the caller has to fill at once.
    const auto next = [&](int code) {
        end->next = zrutNewRb(code);
        end = end->next;
        return &end->value;
    };
    next(1000)->stringValue = strsave(decoded(from.type()));
    for (const Group& group : from.fields()) {
        if (isCommon(group.code))
            continue;
        next(1070)->shortValue = static_cast<short>(group.code);
        switch (group.kind) {
        case GroupKind::Real: next(1040)->realValue = group.real; break;
        case GroupKind::Handle: next(1005)->stringValue = strsave(decoded(group.text)); break;
        case GroupKind::Text: next(1000)->stringValue = strsave(decoded(group.text)); break;
        default: next(1071)->longValue = static_cast<std::int32_t>(group.integer);
        }
    }
    entity.setXData(list);
    zrutRelRb(list);
}

// Dimensions are drawn in the world, tables from their insertion point on.
ZrDbEntity* makePicture(const FieldReader& f)
{
    if (!f.from.type().ends_with("DIMENSION") && !f.from.type().ends_with("_TABLE"))
        return nullptr;
    const ZrString block = f.valueOr(2, ZrString());
    ZrDbStub* const picture = block.empty() ? nullptr : f.finder.byName(SymbolKind::Block, block);
    // Without the block there is nothing to show, and no entity is made at all.
    if (!picture)
        return nullptr;
    auto* const reference = new ZrDbBlockReference;
    static_cast<ZrDbImpBlockReference&>(*reference->imp()).block = picture;
    // The reference stays at the origin, unturned and unscaled. findOriginal relies on this to see
    // whether somebody has moved it since.
    if (f.from.type().ends_with("DIMENSION"))
        return reference;
    reference->setPosition(f.valueOr(10, ZrGePoint3d()));
    // Only the direction counts, not its length: (0, 1, 0) gives a quarter turn.
    const ZrGeVector3d along = f.valueOr(11, ZrGeVector3d::kXAxis);
    reference->setRotation(std::atan2(along.y, along.x));
    return reference;
}

// Null: its cells aren't all there, but there may be a picture of it.
ZrDbEntity* makeTable(FieldReader& f)
{
    if (!f.from.type().ends_with("_TABLE"))
        return nullptr;
    constexpr int cellCode = 171;
    auto table = std::make_unique<ZrDbTable>();
    findExchangeClass(ZrDbTable::desc())->read(f, *table);
    table->setScale(1); // the group means a margin there
    const auto cells = std::ranges::count(f.from.fields(), cellCode, &Group::code);
    // Each cell brings one group 171, so a table of 3 rows and 4 columns needs 12 of them. The
    // product is made in 64 bits so that large counts can't overflow. If the numbers differ, the
    // table is deleted here and makeStandIn goes on to the picture.
    return cells > 0 && cells == std::int64_t{table->numRows()} * table->numColumns() ? table.release()
                                                                                      : nullptr;
}

// Filled polygons have the groups of hatches.
ZrDbEntity* makeFilled(FieldReader& f)
{
    auto hatch = std::make_unique<ZrDbHatch>();
    findExchangeClass(ZrDbHatch::desc())->read(f, *hatch);
    return hatch->numLoops() ? hatch.release() : nullptr;
}

// The groups of a spline come first, and the same codes mean other things behind them.
ZrDbEntity* makeHelix(const ObjectGroups& from, ObjectFinder& finder)
{
    // A copy, so that the end can move without changing the caller's groups. It moves back until
    // the last group 100 is the last one inside: with that at index 45 and bodyEnd at 60, bodyEnd
    // becomes 46. The spline's reader then never sees the helix's own groups.
    ObjectGroups curve = from;
    while (curve.bodyEnd > curve.body && curve.groups[curve.bodyEnd - 1].code != 100)
        --curve.bodyEnd;
    FieldReader f(curve, finder);
    auto spline = std::make_unique<ZrDbSpline>();
    findExchangeClass(ZrDbSpline::desc())->read(f, *spline);
    return spline->numControlPoints() ? spline.release() : nullptr;
}

// The comparisons are exact on purpose. After the smallest change the kept groups would describe a
// dimension at another place than the one shown.
bool isUnmoved(const ZrDbBlockReference& reference)
{
    const ZrGeScale3d scale = reference.blockScale();
    return reference.position() == ZrGePoint3d() && reference.rotation() == 0 && scale.sx == 1 &&
           scale.sy == 1 && scale.sz == 1 && reference.normal() == ZrGeVector3d::kZAxis;
}

} // namespace

// Group 10 starts a point with y and z at 0, and 20 and 30 fill in the last one. So 10 = 1, 20 =
// 2, 10 = 5 gives (1, 2, 0) and (5, 0, 0). A 20 or 30 before the first 10 is ignored, as are other
// codes.
void addCoordinate(ZrArray<ZrGePoint3d>& points, const Group& group)
{
    if (group.code == 10)
        points.append({group.real, 0, 0});
    else if (!points.isEmpty() && group.code == 20)
        points.last().y = group.real;
    else if (!points.isEmpty() && group.code == 30)
        points.last().z = group.real;
}

// When this returns false nothing has been written yet, so the caller can still write the
// reference itself.
bool findOriginal(const ZrDbEntity& entity, GroupWriter& groups)
{
    constexpr int blockCode = 2;
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    const ZrDbImpObject::Extras* const extras = reference ? entity.imp()->extras() : nullptr;
    if (!extras || extras->xdata.empty() || !isUnmoved(*reference))
        return false;
    const ValueList data(entity.xData(originalProgram));
    const resbuf* item = data ? data->next : nullptr;
    if (!item || item->restype != 1000 || !ZrString(item->value.stringValue).ends_with(L"DIMENSION"))
        return false;
    groups.text(0, ZrString(item->value.stringValue));
    // Goes on by two items, a code and its value; a last code without a value ends the loop.
    for (item = item->next; item && item->next; item = item->next->next) {
        const int code = item->value.shortValue;
        const resbuf& value = *item->next;
        if (code == blockCode) // it may have another name now
            FieldWriter(groups).putName(code, reference->blockTableRecord());
        else if (value.restype == 1040)
            groups.real(code, value.value.realValue);
        else if (value.restype == 1071)
            groups.integer(code, value.value.longValue);
        else if (value.restype == 1000)
            groups.text(code, ZrString(value.value.stringValue));
    }
    return true;
}

ZrDbEntity* makeStandIn(const ObjectGroups& from, ObjectFinder& finder)
{
    FieldReader f(from, finder);
    if (from.type() == "MPOLYGON")
        return makeFilled(f);
    if (from.type() == "HELIX")
        return makeHelix(from, finder);
    if (from.type() == "3DSOLID" || from.type() == "BODY" || from.type() == "REGION" ||
        from.type().ends_with("SURFACE"))
        return readModelerText(from).release();
    // A complete table needs no copy of its original groups, so it returns before keepOriginal.
    // Null at the end means that nothing could be made.
    if (ZrDbEntity* const table = makeTable(f))
        return table;
    ZrDbEntity* const made = makePicture(f);
    if (made)
        keepOriginal(*made, from, finder);
    return made;
}

} // namespace zr
