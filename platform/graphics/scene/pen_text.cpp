/*
 * Packs a line of pen text into the words of a list and unpacks it again. The words are a Head,
 * copied as bytes, followed by one word per letter; the strokes aren't stored but come from the
 * font by its pointer. Moving the text therefore changes just the placement at the front.
 */
#include "graphics/scene/pen_text.h"

#include <cmath>
#include <cstring>

namespace zr
{

namespace
{
// toLogical has to stay first, since movePenText takes the start of the words for a placement.
struct Head {
    Affine toLogical; // from units of the font
    double tracking;
    const StrokeFont* font; // lives as long as the program
    std::uint64_t isVertical;
};
constexpr std::uint32_t headWords = sizeof(Head) / sizeof(std::uint32_t);
} // namespace

std::vector<std::uint32_t> penTextWords(const PenText& text, LogicalBox& box)
{
    const Head head{{text.alongX, text.upX, text.x, text.alongY, text.upY, text.y},
                    text.tracking,
                    text.font,
                    text.isVertical};
    if (!head.toLogical.isFinite() || !std::isfinite(text.tracking))
        return {};
    PenGlyph all; // round all letters
    ZrGeVector2d at;
    bool isBlank = true;
    for (const std::uint32_t code : text.letters) {
        const PenGlyph& letter = text.font->letter(code, text.isVertical);
        const ZrGePoint2d low = letter.low + at, high = letter.high + at;
        // Blank letters advance as well, but don't widen the box.
        at += letter.advance * text.tracking;
        if (letter.points.empty())
            continue;
        all.low = isBlank ? low : ZrGePoint2d(std::min(all.low.x, low.x), std::min(all.low.y, low.y));
        all.high = isBlank ? high : ZrGePoint2d(std::max(all.high.x, high.x), std::max(all.high.y, high.y));
        isBlank = false;
    }
    // Without visible strokes there is no entry, and the caller's box stays untouched.
    if (isBlank)
        return {};
    PenFrame frame(text);
    const std::span<const std::uint32_t> corners = frame.corners(all);
    for (std::size_t i = 0; i < corners.size(); i += 2)
        box.add(static_cast<int>(corners[i]), static_cast<int>(corners[i + 1]));
    std::vector<std::uint32_t> words(headWords + text.letters.size());
    std::memcpy(words.data(), &head, sizeof head);
    std::copy(text.letters.begin(), text.letters.end(), words.begin() + headWords);
    return words;
}

// The length must be at least headWords, or the unsigned difference wraps round to a huge count.
PenText readPenText(const std::uint32_t* words, std::uint32_t length)
{
    Head head;
    std::memcpy(static_cast<void*>(&head), words, sizeof head);
    const Affine& map = head.toLogical;
    return {map.x0,
            map.y0,
            map.xx,
            map.yx,
            map.xy,
            map.yy,
            head.tracking,
            head.font,
            head.isVertical != 0,
            {words + headWords, length - headWords}};
}

void movePenText(std::uint32_t* words, const Affine& by)
{
    writePlacement(by.after(readPlacement(words)), words); // its head begins with it
}

} // namespace zr
