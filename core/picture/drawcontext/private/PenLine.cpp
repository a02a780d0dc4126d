/*
 * Holds a line of stroke text as letters and a frame, so that a viewport can take it in one piece.
 * Building it measures the extents and counts the vectors. isWholeIn() tests those extents against
 * one viewport, and drawIn() sends the letters there without cutting them, so it is for viewports
 * that passed the test. Both the measuring and the drawing use mp as it stands at that moment, so
 * it mustn't change in between.
 */
#include "drawcontext/private/PenLine.h"

#include <algorithm>
#include <cmath>
#include <cwchar>

#include "base/old_globals.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"
#include "geometry/classic_transforms.h"
#include "geometry/corners.h"
#include "gi/ZrGiTextStyle.h"
#include "graphics/pen_text.h"
#include "regeneration/takers.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// A negative length means text that ends in a zero. The font is kept by reference and must outlive
// the line. Its height is taken as 1 at least, so m_scale never divides by zero.
PenLine::PenLine(const ZrGePoint3d& position, const ZrGeVector3d& along, const ZrGeVector3d& up,
                 const wchar_t* text, int length, const ZrGiTextStyle& style)
    : m_position(position), m_along(along), m_up(up), m_font(*style.fonts()->strokes),
      m_scale(1 / std::max(m_font.above(), 1.0)), m_tracking(style.trackingPercent()),
      m_isVertical(style.fonts()->flags & ZrFontDescription::Vertical),
      m_letters(text, text + (length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length)))
{
    measure();
}

ZrGePoint3d PenLine::inWorld(const ZrGePoint2d& place) const
{
    constexpr int point = 1;
    const ZrGePoint3d here = m_position + m_along * place.x + m_up * place.y;
    ZrGePoint3d world = here;
    if (mp.flags & TransformFlag::Elements)
        vecxmat(world.data(), here.data(), mp, point);
    return world;
}

// Of upright letters the corners of their boxes are enough.
void PenLine::measure()
{
    const ZrGeVector3d along = inWorld({1, 0}) - inWorld({0, 0}), up = inWorld({0, 1}) - inWorld({0, 0});
    // Then x depends only on x and y only on y, so two opposite corners give the extremes. Turned
    // or slanted letters need every point.
    const bool isUpright = along.y == 0 && along.z == 0 && up.x == 0 && up.z == 0;
    ZrGeVector2d at;
    ZrGePoint2d low(HUGE_VAL, HUGE_VAL), high(-HUGE_VAL, -HUGE_VAL);
    for (const std::uint32_t code : m_letters) {
        const zr::PenGlyph& letter = m_font.letter(code, m_isVertical);
        const auto placed = [&](const ZrGePoint2d& point) {
            return ZrGePoint2d(point.x * m_scale, point.y * m_scale) + at;
        };
        if (isUpright && !letter.points.empty()) {
            const ZrGePoint2d first = placed(letter.low), last = placed(letter.high);
            low = {std::min(low.x, first.x), std::min(low.y, first.y)};
            high = {std::max(high.x, last.x), std::max(high.y, last.y)};
        } else
            for (const ZrGePoint2d& point : letter.points)
                m_extents.add(inWorld(placed(point)));
        // A stroke of n points has n - 1 vectors: strokes of 4 and 3 points give 7 - 2 = 5.
        m_vectors += static_cast<int>(letter.points.size() - letter.counts.size());
        at += letter.advance * m_scale * m_tracking;
    }
    // Still the wrong way round when no letter gave a box, as with blanks alone.
    if (low.x <= high.x) {
        m_extents.add(inWorld(low));
        m_extents.add(inWorld(high));
    }
}

bool PenLine::isWholeIn(const ZrViewport& viewport) const
{
    const RegenMarks& marks = const_cast<ZrViewport&>(viewport).regenMarks();
    if (viewport.projection().clipsDepth() || marks.faces || marks.type > RegenMarks::Vectors)
        return false;
    const DisplayRect& margin = viewport.scale().margin;
    // The box of turned text is larger than the text, so this may refuse a line that would fit.
    return std::ranges::all_of(zr::cornersOf(m_extents.min, m_extents.max), [&](const ZrGePoint3d& corner) {
        const ZrGePoint3d seen = viewport.projection().toDisplay(corner, false);
        return margin.contains({seen.x, seen.y, seen.x, seen.y});
    });
}

void PenLine::drawIn(ZrViewport& viewport) const
{
    const ViewProjection& projection = viewport.projection();
    const ViewScale& scale = viewport.scale();
    const ZrGePoint3d start = inWorld({0, 0}), from = projection.toDisplay(start, false);
    const auto seen = [&](const ZrGePoint2d& end) {
        // Per unit of the font, not per capital. With capitals of 20 font units, 0.5 high on the
        // display, and unitsPerDisplay at 100, the length is 0.5 / 20 * 100 = 2.5.
        return projection.toDisplay(inWorld(end) - start) * (m_scale * scale.unitsPerDisplay);
    };
    const ZrGeVector3d along = seen({1, 0}), up = seen({0, 1});
    const zr::PenText text{(from.x - scale.sheet.xMin) * scale.unitsPerDisplay,
                           (from.y - scale.sheet.yMin) * scale.unitsPerDisplay,
                           along.x,
                           along.y,
                           up.x,
                           up.y,
                           m_tracking,
                           &m_font,
                           m_isVertical,
                           m_letters};
    rfvtakePenText(text, m_vectors, viewport);
}
