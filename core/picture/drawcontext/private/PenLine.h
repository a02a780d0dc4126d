// A line of text in strokes that goes to viewports as its letters, where nothing cuts it.
#pragma once

#include <cstdint>
#include <vector>

#include "base/forward.h"
#include "regeneration/extents.h"

class ZrGiTextStyle;
namespace zr
{
class StrokeFont;
}

class PenLine
{
public:
    // Codes in the text mean nothing here. The frame is as large as the drawing's units.
    PenLine(const ZrGePoint3d& position, const ZrGeVector3d& along, const ZrGeVector3d& up,
            const wchar_t* text, int length, const ZrGiTextStyle& style);

    bool isWholeIn(const ZrViewport& viewport) const; // as a moved and turned picture of itself
    void drawIn(ZrViewport& viewport) const;
    const xtstruc& extents() const { return m_extents; } // in the world; empty: blanks alone

private:
    void measure();
    ZrGePoint3d inWorld(const ZrGePoint2d& place) const;

    const ZrGePoint3d m_position;
    const ZrGeVector3d m_along, m_up; // of one capital's height
    const zr::StrokeFont& m_font;
    const double m_scale, m_tracking; // capitals to a unit of the font
    const bool m_isVertical;
    std::vector<std::uint32_t> m_letters;
    xtstruc m_extents;
    int m_vectors = 0;
};
