// Other programs show a dimension by its block. One that has none gets it in the file, not in the drawing.
#pragma once

#include <unordered_map>

#include "database/dimensions/arrowheads.h"

class ZrDbDimension;

namespace zr
{

// Readers of such a block can do without it: the dimension knows itself how it looks.
inline constexpr std::string_view computedBlock = "*DZ";

class DimensionPictures
{
public:
    explicit DimensionPictures(ZrDbDatabase& database);

    struct Block {
        ZrString name;
        Pieces pieces;
    };
    const std::vector<Block>& blocks() const { return m_blocks; }
    std::uint64_t handleCount() const; // blocks and what is in them
    ZrString blockOf(const ZrDbDimension& dimension) const;

private:
    void add(const ZrDbDimension& dimension, const ZrString& name);

    std::vector<Block> m_blocks;
    std::unordered_map<const ZrDbStub*, std::size_t> m_places;
};

} // namespace zr
