#include "regeneration/joined_lines.h"

#include <algorithm>
#include <utility>

#include "base/ZrScopeGuard.h"
#include "regeneration/private/output_state.h"
#include "regeneration/takers.h"

JoinedLines::JoinedLines() : m_before(std::exchange(outputState().joined, this)) {}

JoinedLines::~JoinedLines()
{
    ZrRfSubsData& state = outputState();
    state.joined = m_before;
    const ZrScopeGuard putBack([&, colour = state.colour, width = state.borderWidth,
                                isOfStyle = state.isInColourOfStyle, isPlain = state.isPlainBorder,
                                isUndashed = state.isUndashedPath, ends = state.ends] {
        state.colour = colour;
        state.borderWidth = width;
        state.isInColourOfStyle = isOfStyle;
        state.isPlainBorder = isPlain;
        state.isUndashedPath = isUndashed;
        state.ends = ends;
    });
    constexpr std::size_t onePiece = 4;
    for (const Line& each : m_lines) {
        state.colour = each.colour;
        state.borderWidth = each.borderWidth;
        state.isInColourOfStyle = each.isInColourOfStyle;
        state.isPlainBorder = each.isPlainBorder;
        state.isUndashedPath = each.isUndashedPath;
        state.ends = each.ends;
        if (each.xy.size() > onePiece)
            rfvtakePath(each.xy, *each.viewport);
        else
            rfvtakeVec({each.xy[0], each.xy[1], each.xy[2], each.xy[3]}, *each.viewport);
    }
}

void JoinedLines::take(const spoint& piece, ZrViewport& viewport)
{
    const ZrRfSubsData& state = outputState();
    if (state.joined)
        state.joined->add({&viewport,
                           state.colour,
                           state.borderWidth,
                           state.isInColourOfStyle,
                           state.isPlainBorder,
                           state.isUndashedPath,
                           state.ends,
                           {piece.x1, piece.y1, piece.x2, piece.y2}});
    else
        rfvtakeVec(piece, viewport);
}

bool JoinedLines::Line::goesOnAs(const Line& piece) const
{
    return std::equal(xy.end() - 2, xy.end(), piece.xy.begin()) && viewport == piece.viewport &&
           colour == piece.colour && borderWidth == piece.borderWidth &&
           isInColourOfStyle == piece.isInColourOfStyle && isPlainBorder == piece.isPlainBorder &&
           isUndashedPath == piece.isUndashedPath && ends == piece.ends;
}

// Of an object with thickness several lines grow side by side.
void JoinedLines::add(Line piece)
{
    constexpr std::ptrdiff_t growing = 4;
    const auto first = m_lines.end() - std::min(growing, std::ssize(m_lines));
    const auto found =
        std::find_if(first, m_lines.end(), [&](const Line& each) { return each.goesOnAs(piece); });
    if (found == m_lines.end())
        return m_lines.push_back(std::move(piece));
    found->xy.insert(found->xy.end(), piece.xy.end() - 2, piece.xy.end());
    std::rotate(found, found + 1, m_lines.end());
}
