// Other programs show dimensions and tables by their blocks, and old ones notes with leaders. What has none
// gets it in the file, not in the drawing.
#pragma once

#include <map>
#include <unordered_map>
#include <utility>

#include "database/dimensions/arrowheads.h"

class ZrDbTable;

namespace zr
{

class ScalePatterns;

// Readers of such a block can do without it: who shows it knows itself how it looks.
inline constexpr std::string_view computedBlock = "*DZ";

class ComputedPictures
{
public:
    enum class Tables { AsBlocks, InPieces };
    // For a file of that release, in which some tables are tables (see findOriginal).
    ComputedPictures(ZrDbDatabase& database, Tables tables, std::string_view release = {},
                     const ScalePatterns* patterns = nullptr);

    struct Block {
        ZrString name;
        Pieces pieces;
    };
    const std::vector<Block>& blocks() const { return m_blocks; }
    int othersTables() const { return m_othersTables; } // which are no tables there any more
    std::uint64_t handleCount() const;                  // blocks and what is in them
    ZrString blockOf(const ZrDbEntity& entity) const;   // empty: it has none
    // Of a dimension, as it is at another of its annotation scales than the one that is shown now. Empty:
    // that with which it came still holds.
    ZrString blockAt(const ZrDbDimension& dimension, ZrDbObjectId scale) const;

private:
    void add(const ZrDbEntity& entity, Pieces pieces);
    void addScales(const ZrDbDimension& dimension, const ScalePatterns& patterns);
    void addTable(const ZrDbTable& table);

    const Tables m_tables;
    std::vector<Block> m_blocks;
    int m_othersTables = 0;
    std::unordered_map<const ZrDbStub*, std::size_t> m_places;
    std::map<std::pair<const ZrDbStub*, const ZrDbStub*>, std::size_t> m_placesAtScales;
};

} // namespace zr
