// Letters that a pen draws, as fonts of a document: each letter is there once, and readers can search and
// copy what is written with it.
#pragma once

#include <array>
#include <cstddef>
#include <deque>
#include <map>
#include <string>

#include "graphics/words.h"

namespace zr
{
class StrokeFont;
}

// Lengths are thousandths of the height of capitals.
struct PenLook {
    const zr::StrokeFont* font;
    int slant, height; // where a unit upwards leads, as thousandths of one along the line
    double penWidth;
    LineEnd ends;
    LineJoin joins;

    auto operator<=>(const PenLook&) const = default;
};

class PdfPenFont // for letters of one block of Unicode
{
public:
    static constexpr std::uint32_t lettersOfBlock = 128;

    PdfPenFont(const PenLook& look, std::uint32_t block) : m_look(look), m_block(block) {}

    double advanceOf(std::uint32_t letter); // from now on it belongs to the font

    struct Letter {
        int code = 0;
        double advance = 0;
        std::string drawing;
    };
    std::deque<Letter> letters() const; // after the last one
    std::string toUnicode() const;
    static int codeOf(std::uint32_t letter) { return static_cast<int>(letter % lettersOfBlock) + 1; }

private:
    std::string drawingOf(std::uint32_t letter) const;

    PenLook m_look;
    std::uint32_t m_block;
    std::array<double, lettersOfBlock> m_advances{};
    std::array<bool, lettersOfBlock> m_isUsed{};
};

class PdfPenFonts
{
public:
    struct Used {
        std::size_t number;
        PdfPenFont* font; // null: there are too many already
    };
    Used use(const PenLook& look, std::uint32_t letter);
    double advanceOf(std::size_t font, std::uint32_t letter) { return m_fonts[font].advanceOf(letter); }
    const std::deque<PdfPenFont>& all() const { return m_fonts; }

private:
    std::map<std::pair<PenLook, std::uint32_t>, std::size_t> m_numbers;
    std::deque<PdfPenFont> m_fonts;
};
