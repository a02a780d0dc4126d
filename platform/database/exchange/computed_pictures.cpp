#include "database/exchange/computed_pictures.h"

#include <algorithm>

#include "database/annotative/annotation_data.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/picture.h"
#include "database/entity/parts.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/scales/written_scales.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/text/fonts_of_pieces.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "geometry/matrices.h"

namespace zr
{

namespace
{

Pieces piecesOf(const ZrDbEntity& entity)
{
    ZrArray<void*> exploded;
    entity.explode(exploded);
    Pieces pieces;
    for (void* const piece : exploded)
        pieces.emplace_back(static_cast<ZrDbEntity*>(piece));
    return pieces;
}

// Simple programs know no paragraphs. Only these name a font that no style has; release 12 gets styles for
// it.
Pieces withPlainTexts(Pieces pieces, ComputedPictures::Tables tables)
{
    Pieces plain;
    for (std::unique_ptr<ZrDbEntity>& piece : pieces) {
        Pieces lines = ZrDbMText::cast(piece.get()) ? piecesOf(*piece) : Pieces();
        const bool hasFonts = std::ranges::any_of(lines, [](const auto& line) { return ownFontsOf(*line); });
        if (hasFonts && tables == ComputedPictures::Tables::AsBlocks)
            lines.clear();
        if (lines.empty())
            lines.push_back(std::move(piece));
        std::ranges::move(lines, std::back_inserter(plain));
    }
    return plain;
}

} // namespace

ComputedPictures::ComputedPictures(ZrDbDatabase& database, Tables tables, std::string_view release,
                                   const ScalePatterns* patterns)
    : m_tables(tables)
{
    const auto isWrittenAsItCame = [&](const ZrDbObject& object) {
        GroupWriter groups(true, 16);
        return findOriginal(object, release, groups);
    };
    constexpr std::string_view firstWithNotes = "1021"; // behind the letters of the program
    const bool knowsNotes =
        release.empty() || release.substr(release.size() - firstWithNotes.size()) >= firstWithNotes;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbSpace* const space = zrdbSpaceOf(blocks->idAt(i));
        for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub;
             stub = ZrDbSpace::next(stub, true)) {
            const ZrRxClass* const aClass = ZrDbObjectId(stub).objectClass();
            if (aClass->isDerivedFrom(ZrDbDimension::desc())) {
                const auto* const dimension = ZrDbDimension::cast(stub->slowObject());
                if (dimension && dimension->dimBlockId().isNull())
                    add(*dimension, pictureOf(*dimension).pieces);
                if (dimension && patterns && patterns->find(*dimension))
                    addScales(*dimension, *patterns);
            } else if (tables == Tables::AsBlocks && aClass == ZrDbTable::desc()) {
                if (const auto* const table = ZrDbTable::cast(stub->slowObject());
                    table && !isWrittenAsItCame(*table))
                    addTable(*table);
            } else if (!knowsNotes && aClass == ZrDbMLeader::desc()) {
                if (const auto* const note = ZrDbMLeader::cast(stub->slowObject()); note)
                    add(*note, piecesOf(*note));
            }
        }
    }
    // Release 12 knows few settings of dimensions: whoever reads it needs to be shown how they were.
    const wchar_t* const name = tables == Tables::AsBlocks ? L"*DZ%d" : L"*D%d";
    int number = 0;
    for (Block& block : m_blocks)
        do
            block.name = ZrString::format(name, ++number);
        while (blocks->has(block.name));
}

void ComputedPictures::add(const ZrDbEntity& entity, Pieces pieces)
{
    m_places[entity.objectId()] = m_blocks.size();
    m_blocks.push_back({{}, withPlainTexts(std::move(pieces), m_tables)});
}

void ComputedPictures::addScales(const ZrDbDimension& dimension, const ScalePatterns& patterns)
{
    const AnnotationData& data = annotationOf(dimension);
    for (const ZrDbObjectContextData& each : data.contexts) {
        const std::unique_ptr<ZrDbEntity> copy =
            each.scale == data.shown || patterns.hasPictureAt(dimension, each.scale)
                ? nullptr
                : zrdbCopyAtScale(dimension, each.scale);
        if (!copy)
            continue;
        m_placesAtScales[{dimension.objectId(), each.scale}] = m_blocks.size();
        m_blocks.push_back(
            {{}, withPlainTexts(pictureOf(static_cast<const ZrDbDimension&>(*copy)).pieces, m_tables)});
    }
}

// The block begins at the table's own point. References to it have no turned planes.
void ComputedPictures::addTable(const ZrDbTable& table)
{
    if (table.normal() != ZrGeVector3d::kZAxis)
        return;
    Pieces pieces = piecesOf(table);
    const ZrGeMatrix3d toBlock = ZrGeMatrix3d::translation(ZrGePoint3d() - table.position());
    std::erase_if(pieces, [&](const std::unique_ptr<ZrDbEntity>& piece) {
        return piece->transformBy(toBlock) != Zorv::eOk;
    });
    if (pieces.empty())
        return;
    m_othersTables += hasOriginal(table);
    add(table, std::move(pieces));
}

std::uint64_t ComputedPictures::handleCount() const
{
    std::uint64_t count = 0;
    for (const Block& block : m_blocks) {
        count += 1 + block.pieces.size();
        for (const auto& piece : block.pieces)
            if (const Parts* const parts = piece->impEntity()->parts())
                count += parts->count() + 1; // and their end
    }
    return count;
}

ZrString ComputedPictures::blockOf(const ZrDbEntity& entity) const
{
    if (const auto found = m_places.find(entity.objectId()); found != m_places.end())
        return m_blocks[found->second].name;
    const auto* const dimension = ZrDbDimension::cast(&entity);
    return dimension ? ZrDbSymbolUtilities::getSymbolName(dimension->dimBlockId()) : ZrString();
}

ZrString ComputedPictures::blockAt(const ZrDbDimension& dimension, ZrDbObjectId scale) const
{
    const auto found = m_placesAtScales.find({dimension.objectId(), scale});
    return found == m_placesAtScales.end() ? ZrString() : m_blocks[found->second].name;
}

} // namespace zr
