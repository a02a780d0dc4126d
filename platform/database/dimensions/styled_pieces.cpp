/*
 * Gathers pieces in the order they are added; take() hands them over.
 */
#include "database/dimensions/styled_pieces.h"

#include "database/ZrDbLine.h"

namespace zr
{

void StyledPieces::add(std::unique_ptr<ZrDbEntity> piece, const PieceLook& look)
{
    // Has to come first, as it sets all properties; those that the style names then replace the
    // whole's.
    piece->setPropertiesFrom(&m_whole);
    if (!look.color.isByBlock())
        piece->setColor(look.color);
    if (look.weight != ZrDb::kWidthByBlock)
        piece->setLineWeight(static_cast<ZrDb::LineWeight>(look.weight));
    if (!look.linetype.isNull())
        piece->setLinetype(look.linetype);
    m_pieces.push_back(std::move(piece));
}

void StyledPieces::addLine(const ZrGePoint3d& from, const ZrGePoint3d& to, const PieceLook& look)
{
    if (!from.isEqualTo(to))
        add(std::make_unique<ZrDbLine>(from, to), look);
}

void StyledPieces::addArrowhead(ZrDbObjectId block, const ArrowheadPlace& place, const PieceLook& look)
{
    Pieces head;
    appendArrowhead(block, place, head);
    // Arrowheads get colour and weight only, so their linetype stays that of the whole.
    for (auto& each : head)
        add(std::move(each), {look.color, look.weight});
}

} // namespace zr
