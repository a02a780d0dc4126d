#include "database/dimensions/arrowheads.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/arrowhead_blocks.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "geometry/matrices.h"

namespace zr
{
namespace
{

// Line: two points. Area: three. Circle and disc: centre and radius. Thick: two points and a width. Arc: a
// circle and two angles in degrees.
enum Stroke { Line, Area, Circle, Disc, Thick, Arc };
struct Part {
    Stroke stroke;
    double n[6];
};
enum LineBehind : bool { Stops, RunsOn };
struct Arrowhead {
    const wchar_t* name;
    double covers;
    bool mayRunOn;
    std::vector<Part> parts;
};

const std::vector<Arrowhead>& arrowheads()
{
    static const std::vector<Arrowhead> all{
#define ZR_ARROWHEAD(name, covers, line, ...) {name, covers, line, {__VA_ARGS__}},
#include "database/dimensions/arrowheads.inc"
#undef ZR_ARROWHEAD
    };
    return all;
}

const Arrowhead* findArrowhead(const ZrString& name)
{
    const auto found = std::ranges::find_if(
        arrowheads(), [&](const Arrowhead& each) { return name.equalsNoCase(each.name); });
    return found == arrowheads().end() ? nullptr : &*found;
}

const Arrowhead* findArrowhead(ZrDbObjectId block)
{
    return findArrowhead(block.isNull() ? ZrString() : ZrDbSymbolUtilities::getSymbolName(block));
}

ZrDbEntity* thickLine(ZrGePoint2d from, ZrGePoint2d to, double width)
{
    auto* const line = new ZrDbPolyline;
    line->addVertexAt(0, from);
    line->addVertexAt(1, to);
    line->setConstantWidth(width);
    return line;
}

// A ring as wide as its hole is small: none.
ZrDbEntity* disc(ZrGePoint2d centre, double radius)
{
    auto* const ring = new ZrDbPolyline;
    ring->addVertexAt(0, {centre.x - radius / 2, centre.y}, 1);
    ring->addVertexAt(1, {centre.x + radius / 2, centre.y}, 1);
    ring->setClosed(true);
    ring->setConstantWidth(radius);
    return ring;
}

ZrDbEntity* made(const Part& part)
{
    constexpr double degree = std::numbers::pi / 180;
    const double(&n)[6] = part.n;
    const ZrGePoint3d first(n[0], n[1], 0), second(n[2], n[3], 0), third(n[4], n[5], 0);
    switch (part.stroke) {
    case Line: return new ZrDbLine(first, second);
    case Area: return new ZrDbSolid(first, second, third, third);
    case Circle: return new ZrDbCircle(first, ZrGeVector3d::kZAxis, n[2]);
    case Disc: return disc({n[0], n[1]}, n[2]);
    case Thick: return thickLine({n[0], n[1]}, {n[2], n[3]}, n[4]);
    case Arc: return new ZrDbArc(first, n[2], n[3] * degree, n[4] * degree);
    }
    return nullptr;
}

ZrGeMatrix3d matrixOf(const ArrowheadPlace& place)
{
    ZrGeMatrix3d matrix;
    const ZrGeVector3d x = place.way * place.size;
    return matrix.setCoordSystem(place.tip, x, place.normal.crossProduct(x), place.normal * place.size);
}

} // namespace

void appendArrowhead(ZrDbObjectId block, const ArrowheadPlace& place, Pieces& pieces)
{
    if (!(place.size > 0))
        return;
    const ZrGeMatrix3d matrix = matrixOf(place);
    if (const Arrowhead* const known = findArrowhead(block)) {
        for (const Part& part : known->parts) {
            pieces.emplace_back(made(part));
            pieces.back()->transformBy(matrix);
        }
        return;
    }
    ZrDbBlockReference reference({}, block);
    reference.transformBy(matrix);
    ZrArray<void*> parts;
    reference.explode(parts);
    for (void* const part : parts)
        pieces.emplace_back(static_cast<ZrDbEntity*>(part));
}

double coveredByArrowhead(ZrDbObjectId block)
{
    const Arrowhead* const known = findArrowhead(block);
    return known ? known->covers : 1;
}

bool isTick(ZrDbObjectId block)
{
    const Arrowhead* const known = findArrowhead(block);
    return known && known->mayRunOn;
}

} // namespace zr

ZrDbObjectId zrdbArrowheadBlock(ZrDbDatabase& drawing, const wchar_t* name)
{
    const zr::Arrowhead* known = *name ? zr::findArrowhead(ZrString(name)) : nullptr;
    if (!known)
        known = zr::findArrowhead(L"_" + ZrString(name));
    if (!known)
        return {};
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block), ZrDb::kForWrite);
    ZrDbObjectId id;
    if (!blocks || blocks->getAt(known->name, id) == Zorv::eOk)
        return id;
    auto block = std::make_unique<ZrDbBlockTableRecord>();
    if (block->setName(known->name) != Zorv::eOk || blocks->add(id, block.get()) != Zorv::eOk)
        return {};
    for (const zr::Part& part : known->parts) {
        std::unique_ptr<ZrDbEntity> entity(zr::made(part));
        entity->impEntity()->layer = drawing.imp()->layerZero;
        entity->setColorIndex(ZrCm::indexByBlock);
        if (block->appendZrDbEntity(entity.get()) == Zorv::eOk)
            entity.release()->close();
    }
    block.release()->close();
    return id;
}
