/*
 * Takes a multileader apart into the objects that make up its picture: leader lines with
 * arrowheads, landings, a frame, and the text or block. A Drawer lives for one call; it fetches
 * look, size and text once, collects pieces in m_pieces and at last passes them through
 * withBreaks(). Both public functions share this way and differ in the size of the arrowheads and
 * in whether the note is added.
 */
#include "database/multileaders/mleader_picture.h"

#include "database/dimensions/breaks.h"
#include "database/dimensions/leader_line.h"
#include "database/multileaders/mleader_data.h"
#include "database/ZrDbBlockReference.h"
#include "geometry/plane.h"

namespace zr
{
namespace
{

class Drawer
{
public:
    explicit Drawer(const ZrDbMLeader& leader)
        : m_leader(leader), m_data(dataOf(&leader)), m_look(leader.look()), m_size(leader.size()),
          m_text(leader.mtext()), m_pieces(leader)
    {
        if (m_text)
            m_text->getBoundingPoints(m_corners);
    }

    Pieces all()
    {
        // Lines have to come before the text: landings and frame ask m_text for its direction, and
        // the next step moves it out.
        addLines(m_size);
        if (m_text)
            m_pieces.add(std::move(m_text), {m_look.textColor});
        if (auto block = m_leader.blockReference())
            m_pieces.add(std::move(block), {m_look.blockColor});
        return broken();
    }

    Pieces lines()
    {
        // Size 0 shrinks the arrowheads to nothing, while landings and frame still use m_size.
        addLines(0);
        return broken();
    }

private:
    Pieces broken()
    {
        const ZrGePlane plane(m_data.leaders.empty() ? ZrGePoint3d() : m_data.leaders.front().end,
                              m_data.plane.normal());
        return withBreaks(m_leader, plane, m_pieces.take(), m_size);
    }

    void addLines(double sizeOfArrowheads)
    {
        for (const ZrDbMLeader::Leader& each : m_data.leaders)
            add(each, sizeOfArrowheads);
        if (m_look.hasFrame && !m_corners.isEmpty())
            addFrame();
    }

    static PieceLook lineLook(const ZrMLeaderLook& look)
    {
        return {look.lineColor, look.lineWeight, look.linetype};
    }

    void add(const ZrDbMLeader::Leader& leader, double sizeOfArrowheads)
    {
        // Declared outside the loop because the landing below takes the look of the last line. A
        // leader without lines leaves it at the look of the whole.
        ZrMLeaderLook look = m_look;
        for (std::size_t i = 0; i < leader.lines.size(); ++i) {
            look = leader.lookOf(i).in(m_look);
            if (look.lineKind == ZrMLeaderLook::NoLines)
                continue;
            LeaderLine drawn{leader.lines[i], look.lineKind == ZrMLeaderLook::Curved, m_data.plane.normal(),
                             look.arrowhead, look.arrowheadSize * sizeOfArrowheads};
            drawn.points.push_back(leader.end);
            addLeaderLine(m_pieces, std::move(drawn), lineLook(look));
        }
        const double landing = m_look.hasLanding ? m_look.landingLength * m_size : 0;
        if (look.lineKind != ZrMLeaderLook::NoLines)
            m_pieces.addLine(leader.end, leader.end + leader.toNote * (landing + lengthBelow(leader)),
                             lineLook(look));
    }

    // Of the text, where the landing runs on below it.
    double lengthBelow(const ZrDbMLeader::Leader& leader) const
    {
        if (m_corners.isEmpty())
            return 0;
        // Going towards the note in the reading direction means that the leader arrives at the
        // left side of the text.
        const bool comesFromLeft = leader.toNote.dotProduct(m_text->direction()) > 0;
        switch (comesFromLeft ? m_look.leftAttachment : m_look.rightAttachment) {
        case ZrMLeaderLook::UnderBottomLine:
        case ZrMLeaderLook::UnderTopLine:
        // The landing underlines the text: with a gap of 1.25, size 2 and a text 20 wide it runs
        // on by 2.5 + 20 = 22.5.
        case ZrMLeaderLook::UnderAllLines: return m_look.gap * m_size + m_corners[0].distanceTo(m_corners[1]);
        default: return 0;
        }
    }

    void addFrame()
    {
        const ZrGeVector3d x = m_text->direction() * (m_look.gap * m_size);
        const ZrGeVector3d y = m_data.plane.normal().crossProduct(x);
        // The signs need corners that go round the text, beginning where both directions are
        // lowest. Each is pushed outwards by the gap along both directions.
        const ZrGePoint3d corners[] = {m_corners[0] - x - y, m_corners[1] + x - y, m_corners[2] + x + y,
                                       m_corners[3] - x + y};
        for (std::size_t i = 0; i < std::size(corners); ++i)
            m_pieces.addLine(corners[i], corners[(i + 1) % std::size(corners)], lineLook(m_look));
    }

    const ZrDbMLeader& m_leader;
    const MLeaderData& m_data;
    const ZrMLeaderLook m_look;
    const double m_size;
    std::unique_ptr<ZrDbMText> m_text;
    ZrArray<ZrGePoint3d> m_corners; // of the text
    StyledPieces m_pieces;
};

} // namespace

Pieces piecesOf(const ZrDbMLeader& leader)
{
    return Drawer(leader).all();
}

Pieces linesOf(const ZrDbMLeader& leader)
{
    return Drawer(leader).lines();
}

} // namespace zr
