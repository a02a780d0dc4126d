// Pieces of something that a dimension style describes. A property that the style leaves open is that of the
// whole.
#pragma once

#include "database/dimensions/arrowheads.h"

namespace zr
{

struct PieceLook {
    const ZrCmColor& color;
    int weight = ZrDb::kWidthByBlock;
    ZrDbObjectId linetype = {};
};

class StyledPieces
{
public:
    explicit StyledPieces(const ZrDbEntity& whole) : m_whole(whole) {}

    void add(std::unique_ptr<ZrDbEntity> piece, const PieceLook& look);
    void addLine(const ZrGePoint3d& from, const ZrGePoint3d& to, const PieceLook& look); // nothing: no length
    void addArrowhead(ZrDbObjectId block, const ArrowheadPlace& place, const PieceLook& look);
    Pieces take() { return std::move(m_pieces); }

private:
    const ZrDbEntity& m_whole;
    Pieces m_pieces;
};

} // namespace zr
