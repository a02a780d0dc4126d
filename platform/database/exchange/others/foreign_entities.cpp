#include <algorithm>
#include <cmath>
#include <memory>

#include "database/exchange/kinds/hatch_fields.h"
#include "database/exchange/others/foreign.h"
#include "database/exchange/others/jogged_radii.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"

namespace zr
{

namespace
{

// Dimensions are drawn in the world, tables from their insertion point on.
ZrDbEntity* makePicture(const FieldReader& f)
{
    if (!f.from.type().ends_with("DIMENSION") && !f.from.type().ends_with("_TABLE"))
        return nullptr;
    // Group 2 names the block. Without a name, or if there is no such block, there is no picture.
    const ZrString block = f.valueOr(2, ZrString());
    ZrDbStub* const picture = block.empty() ? nullptr : f.finder.byName(SymbolKind::Block, block);
    if (!picture)
        return nullptr;
    auto* const reference = new ZrDbBlockReference;
    // Set in the implementation, with the stub that the finder gave.
    static_cast<ZrDbImpBlockReference&>(*reference->imp()).block = picture;
    // Stays at the origin, as moving the reference would shift a picture that already lies in
    // place.
    if (f.from.type().ends_with("DIMENSION"))
        return reference;
    reference->setPosition(f.valueOr(10, ZrGePoint3d()));
    const ZrGeVector3d along = f.valueOr(11, ZrGeVector3d::kXAxis);
    // The direction (0, 1, 0) gives a quarter turn; if the group is missing, the X axis gives
    // none.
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
    // The reader for tables of this program does the work, as the groups are largely the same.
    findExchangeClass(ZrDbTable::desc())->read(f, *table);
    table->setScale(1); // the group means a margin there
    // Each cell begins with one such group, so 3 rows and 4 columns need 12 of them. The product
    // is taken in 64 bits, because damaged files may name huge numbers. With any other count the
    // table is dropped, and makeStandIn goes on to the picture.
    const auto cells = std::ranges::count(f.from.fields(), cellCode, &Group::code);
    return cells > 0 && cells == std::int64_t{table->numRows()} * table->numColumns() ? table.release()
                                                                                      : nullptr;
}

constexpr int versionOfPolygon = 70, polygonIsFilled = 71, colorOfFill = 63, patternLines = 78;
constexpr double deviation = 1e-3; // of outlines that aren't polylines, as those of polygons are

// Polygons of maps have the groups of hatches, but where these say that they are filled a version stands.
std::unique_ptr<ZrDbHatch> polygonIn(const ObjectGroups& from, ObjectFinder& finder)
{
    // A copy, since two groups change their meaning below and the caller's must stay as they are.
    ObjectGroups groups = from;
    const int isFilled = FieldReader(from, finder).valueOr(polygonIsFilled, 0);
    // A hatch reads 70 as solid fill and 71 as the tie to its boundary. So a polygon with version
    // 1 in 70 and 0 in 71 would wrongly come out filled; here 70 gets the 0, and the tie is
    // switched off.
    for (Group& group : groups.groups)
        if (group.code == versionOfPolygon || group.code == polygonIsFilled)
            group.integer = group.code == versionOfPolygon ? isFilled : 0;
    auto hatch = std::make_unique<ZrDbHatch>();
    FieldReader f(groups, finder);
    findExchangeClass(ZrDbHatch::desc())->read(f, *hatch);
    return hatch;
}

// Neither a solid fill nor lines of a pattern; missing groups count as 0. Must be asked with the
// original groups, as polygonIn puts 0 into the one for the fill.
bool isUnfilled(const FieldReader& f)
{
    return !f.valueOr(polygonIsFilled, 0) && !f.valueOr(patternLines, 0);
}

// Its own color is that of the border.
ZrDbEntity* makePolygon(const ObjectGroups& from, ObjectFinder& finder)
{
    const FieldReader f(from, finder);
    std::unique_ptr<ZrDbHatch> polygon = polygonIn(from, finder);
    if (!polygon->numLoops())
        return nullptr;
    // The first outline stands for the polygon and makeIslands hands out the rest. If no outline
    // can be made, the hatch itself is used.
    if (isUnfilled(f))
        if (auto outlines = outlinesOf(*polygon, deviation); !outlines.empty())
            return outlines.front().release();
    // The fill may have another color than the border, but an entity has only one. So the fill
    // becomes a gradient between two equal colors, which looks solid, and the entity's own color
    // is left for the border.
    if (const int color = f.valueOr(colorOfFill, 0);
        color > 0 && polygon->isSolidFill() && !polygon->isGradient()) {
        const ZrCmEntityColor shown = ZrCmEntityColor::fromIndex(static_cast<short>(color));
        const ZrCmColor both[] = {shown, shown};
        const float values[] = {0, 1};
        polygon->setHatchObjectType(ZrDbHatch::kGradientObject);
        polygon->setGradientColors(2, both, values);
    }
    polygon->impHatch()->hasBorder = true;
    return polygon.release();
}

// The groups of a spline come first, and the same codes mean other things behind them.
ZrDbEntity* makeHelix(const ObjectGroups& from, ObjectFinder& finder)
{
    ObjectGroups curve = from;
    // Walks back to the last marker of a subclass (100) and cuts off what follows it, which are
    // the helix's own groups. Without any marker nothing remains, the spline gets no points, and
    // the result is null.
    while (curve.bodyEnd > curve.body && curve.groups[curve.bodyEnd - 1].code != 100)
        --curve.bodyEnd;
    FieldReader f(curve, finder);
    auto spline = std::make_unique<ZrDbSpline>();
    findExchangeClass(ZrDbSpline::desc())->read(f, *spline);
    return spline->numControlPoints() ? spline.release() : nullptr;
}

} // namespace

// 10 = 1, 20 = 2, 10 = 5 gives (1, 2, 0) and (5, 0, 0). A 20 or 30 before the first 10 has no
// point to go to and is ignored.
void addCoordinate(ZrArray<ZrGePoint3d>& points, const Group& group)
{
    if (group.code == 10)
        points.append({group.real, 0, 0});
    else if (!points.isEmpty() && group.code == 20)
        points.last().y = group.real;
    else if (!points.isEmpty() && group.code == 30)
        points.last().z = group.real;
}

// For the types with a way of their own its answer is final, even null. Only tables have a second
// try: with their cells first, and then as a picture.
ZrDbEntity* makeStandIn(const ObjectGroups& from, ObjectFinder& finder)
{
    FieldReader f(from, finder);
    if (from.type() == typeOfPolygons)
        return makePolygon(from, finder);
    if (from.type() == "HELIX")
        return makeHelix(from, finder);
    if (from.type() == joggedRadius)
        return makeRadius(from, finder).release();
    if (from.type() == "3DSOLID" || from.type() == "BODY" || from.type() == "REGION" ||
        from.type().ends_with("SURFACE"))
        return readModelerText(from).release();
    if (ZrDbEntity* const table = makeTable(f))
        return table;
    return makePicture(f);
}

std::vector<ZrDbEntity*> makeIslands(const ObjectGroups& from, ObjectFinder& finder)
{
    std::vector<ZrDbEntity*> islands;
    if (from.type() == typeOfPolygons && isUnfilled(FieldReader(from, finder))) {
        // Made anew in the same way and with the same deviation as in makePolygon. If the two
        // differed, an outline could be missing or come twice.
        auto outlines = outlinesOf(*polygonIn(from, finder), deviation);
        for (std::size_t i = 1; i < outlines.size(); ++i)
            islands.push_back(outlines[i].release());
    }
    return islands;
}

} // namespace zr
