/*
 * Draws the ends of dimension lines from a built-in table of strokes, or from the contents of a
 * block that the table doesn't know. The name of the block, without the prefix of a reference and
 * regardless of case, decides which of the two it is. Both are made one unit long at the origin
 * and brought to their place by the same matrix. The last function goes the other way: it turns an
 * entry of the table into a block of the drawing, unless there already is one of that name.
 */
#include "database/dimensions/arrowheads.h"

#include <algorithm>
#include <cmath>

#include "database/arrowhead_blocks.h"
#include "database/dimensions/strokes.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

namespace zr
{
namespace
{

enum LineBehind : bool { Stops, RunsOn };
struct Arrowhead {
    const wchar_t* name;
    double covers;
    bool mayRunOn;
    std::vector<Stroke> parts;
};

const std::vector<Arrowhead>& arrowheads()
{
    using enum Stroke::Kind;
    static const std::vector<Arrowhead> all{
#define ZR_ARROWHEAD(name, covers, line, ...) {name, covers, line, {__VA_ARGS__}},
#include "database/dimensions/arrowheads.inc"
#undef ZR_ARROWHEAD
    };
    return all;
}

// The pointer leads into the static table: it stays valid and nobody may delete it.
const Arrowhead* findArrowhead(const ZrString& name)
{
    const auto found = std::ranges::find_if(
        arrowheads(), [&](const Arrowhead& each) { return name.equalsNoCase(each.name); });
    return found == arrowheads().end() ? nullptr : &*found;
}

// Those of references have their name before it: "plan|_Dot", and "plan$0$_Dot" once they are bound.
ZrString ownName(const ZrString& name)
{
    // In "plan$0$_Dot" the last sign is at 6, so the name starts at 7: "_Dot".
    return name.substr(name.find_last_of(L"|$") + 1);
}

const Arrowhead* findArrowhead(ZrDbObjectId block)
{
    return findArrowhead(block.isNull() ? ZrString() : ownName(ZrDbSymbolUtilities::getSymbolName(block)));
}

// The x axis runs along the way, y across it in the plane, and each is as long as the size. With a
// size of 0.18, what lies at -1 on x comes to lie 0.18 behind the tip.
ZrGeMatrix3d matrixOf(const ArrowheadPlace& place)
{
    ZrGeMatrix3d matrix;
    const ZrGeVector3d x = place.way * place.size;
    return matrix.setCoordSystem(place.tip, x, place.normal.crossProduct(x), place.normal * place.size);
}

} // namespace

void appendArrowhead(ZrDbObjectId block, const ArrowheadPlace& place, Pieces& pieces)
{
    // Written this way round, the test turns away NaN as well as 0 and negative sizes.
    if (!(place.size > 0))
        return;
    const ZrGeMatrix3d matrix = matrixOf(place);
    if (const Arrowhead* const known = findArrowhead(block)) {
        for (const Stroke& part : known->parts)
            if (std::unique_ptr<ZrDbEntity> piece = strokeEntity(part);
                piece->transformBy(matrix) == Zorv::eOk)
                pieces.push_back(std::move(piece));
        return;
    }
    ZrDbBlockReference reference({}, block);
    ZrArray<void*> parts;
    // The exploded parts are new entities without an owner, so the loop below must take each of
    // them over. If the transform fails, there are none and nothing is drawn.
    if (reference.transformBy(matrix) == Zorv::eOk)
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
    // "Dot" isn't in the table under that name, but is found as "_Dot" in the second try. An empty
    // name skips the first try.
    const zr::Arrowhead* known = *name ? zr::findArrowhead(ZrString(name)) : nullptr;
    if (!known)
        known = zr::findArrowhead(L"_" + ZrString(name));
    if (!known)
        return {};
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block), ZrDb::kForWrite);
    ZrDbObjectId id;
    // A block that is already there is returned as it is, never filled again.
    if (!blocks || blocks->getAt(known->name, id) == Zorv::eOk)
        return id;
    auto block = std::make_unique<ZrDbBlockTableRecord>();
    if (block->setName(known->name) != Zorv::eOk || blocks->add(id, block.get()) != Zorv::eOk)
        return {};
    for (const zr::Stroke& part : known->parts) {
        std::unique_ptr<ZrDbEntity> entity(zr::strokeEntity(part));
        // Layer zero and the colour by block let the parts take on those of the reference that
        // shows them.
        entity->impEntity()->layer = drawing.imp()->layerZero;
        entity->setColorIndex(ZrCm::indexByBlock);
        // Once appended, the entity belongs to the drawing and must be closed, not deleted. One
        // that is refused is deleted by its pointer.
        if (block->appendZrDbEntity(entity.get()) == Zorv::eOk)
            entity.release()->close();
    }
    block.release()->close();
    return id;
}
