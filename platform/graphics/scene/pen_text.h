// Lines of text with a pen, as lists hold them.
#pragma once

#include <algorithm>
#include <climits>
#include <span>
#include <vector>

#include "fonts/stroke_font.h"
#include "graphics/pen_text.h"
#include "graphics/scene/scene.h"

namespace zr
{

std::vector<std::uint32_t> penTextWords(const PenText& text, LogicalBox& box);
PenText readPenText(const std::uint32_t* words, std::uint32_t length);
void movePenText(std::uint32_t* words, const Affine& by);

// Brings the letters one after the other to whole logical units: x y ..., as words of a list.
class PenFrame
{
public:
    explicit PenFrame(const PenText& text) : m_text(text) {}
    void advance(const PenGlyph& letter) { m_at += letter.advance * m_text.tracking; }

    std::span<const std::uint32_t> corners(const PenGlyph& letter) // of the box round it
    {
        const ZrGePoint2d &low = letter.low, &high = letter.high;
        const ZrGePoint2d box[] = {low, {high.x, low.y}, high, {low.x, high.y}};
        return inUnits(box);
    }
    std::span<const std::uint32_t> points(const PenGlyph& letter) { return inUnits(letter.points); }

private:
    std::span<const std::uint32_t> inUnits(std::span<const ZrGePoint2d> points)
    {
        m_words.resize(2 * points.size());
        std::uint32_t* word = m_words.data();
        const double x = m_text.x + m_at.x * m_text.alongX + m_at.y * m_text.upX,
                     y = m_text.y + m_at.x * m_text.alongY + m_at.y * m_text.upY;
        for (const ZrGePoint2d& point : points) {
            *word++ = unit(x + point.x * m_text.alongX + point.y * m_text.upX);
            *word++ = unit(y + point.x * m_text.alongY + point.y * m_text.upY);
        }
        return m_words;
    }
    static std::uint32_t unit(double value)
    {
        constexpr double most = INT_MAX;
        return static_cast<std::uint32_t>(static_cast<int>(std::min(std::max(value, -most), most)));
    }

    const PenText& m_text;
    ZrGeVector2d m_at;
    std::vector<std::uint32_t> m_words; // room for one letter
};

// take(letter, frame) for each one that isn't blank.
template <class Take> void forEachPenLetter(const PenText& text, const Take& take)
{
    PenFrame frame(text);
    for (const std::uint32_t code : text.letters) {
        const PenGlyph& letter = text.font->letter(code, text.isVertical);
        if (!letter.points.empty())
            take(letter, frame);
        frame.advance(letter);
    }
}

// take(words, count) for each stroke of a letter. One point is a dot.
template <class Take> void forEachStrokeOf(const PenGlyph& letter, PenFrame& frame, const Take& take)
{
    constexpr std::uint32_t numbers = 2; // of a point
    const std::uint32_t* words = frame.points(letter).data();
    for (const int points : letter.counts) {
        const std::uint32_t dot[] = {words[0], words[1], words[0], words[1]};
        if (points == 1)
            take(dot, 2 * numbers);
        else
            take(words, static_cast<std::uint32_t>(points) * numbers);
        words += static_cast<std::uint32_t>(points) * numbers;
    }
}

} // namespace zr
