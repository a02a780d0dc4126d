/*
 * Draws a picture for each dimension in the drawing's blocks that has no block, and gives it a
 * name for the file. The constructor does all the work; afterwards the writer asks for the blocks,
 * the handles they need and the name that belongs to a dimension. The drawing itself isn't
 * changed.
 */
#include "database/exchange/dimension_pictures.h"

#include "database/dimensions/picture.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbSpace.h"

namespace zr
{

DimensionPictures::DimensionPictures(ZrDbDatabase& database)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block));
    int number = 0;
    // The new names don't enter the block table, so only the running number keeps them apart. If
    // the drawing has "*DZ1", the first one is "*DZ2".
    const auto freeName = [&] {
        ZrString name;
        do
            name = ZrString::format(L"*DZ%d", ++number);
        while (blocks->has(name));
        return name;
    };
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbSpace* const space = zrdbSpaceOf(blocks->idAt(i));
        for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub;
             stub = ZrDbSpace::next(stub, true)) {
            // The class is checked by the id first, so that slowObject() is called only for
            // dimensions.
            if (!ZrDbObjectId(stub).objectClass()->isDerivedFrom(ZrDbDimension::desc()))
                continue;
            const auto* const dimension = ZrDbDimension::cast(stub->slowObject());
            if (dimension && dimension->dimBlockId().isNull())
                add(*dimension, freeName());
        }
    }
}

void DimensionPictures::add(const ZrDbDimension& dimension, const ZrString& name)
{
    // The index is taken before the block is added, and so is that of the new one. Indices stay
    // right when the vector grows.
    m_places[dimension.objectId()] = m_blocks.size();
    m_blocks.push_back({name, pictureOf(dimension).pieces});
}

std::uint64_t DimensionPictures::handleCount() const
{
    std::uint64_t count = 0;
    // One for the block and one for each piece: blocks of 3 and 5 pieces need 4 + 6 = 10.
    for (const Block& block : m_blocks)
        count += 1 + block.pieces.size();
    return count;
}

ZrString DimensionPictures::blockOf(const ZrDbDimension& dimension) const
{
    // A dimension that isn't among the pictures has a block of its own, whose name is used.
    const auto found = m_places.find(dimension.objectId());
    return found == m_places.end() ? ZrDbSymbolUtilities::getSymbolName(dimension.dimBlockId())
                                   : m_blocks[found->second].name;
}

} // namespace zr
