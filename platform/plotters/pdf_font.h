// The letters of a font that a document uses, as a font of its own: readers can search and copy what is
// written with it, and it looks the same everywhere.
#pragma once

#include <cstddef>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "plotters/pen_font.h"

class ZrFontHandle;

class PdfFont
{
public:
    explicit PdfFont(const ZrFontHandle& font) : m_font(font) {}

    int codeOf(char32_t letter); // from 1 on

    // After the last letter. Measures are thousandths of the em.
    std::string name() const;
    std::string program() const;   // compact font format
    std::string widths() const;    // of all codes, in their order
    std::string toUnicode() const; // a map of characters
    int ascent() const;
    int descent() const; // below 0
    int capitalHeight() const;

private:
    const ZrFontHandle& m_font;
    std::map<char32_t, int> m_codes;
    std::vector<char32_t> m_letters;
};

// Those of a document, in the order in which its pages first use them.
class PdfFonts
{
public:
    struct Used {
        std::size_t number;
        PdfFont& font;
    };
    Used use(const ZrFontHandle& font);

    const std::deque<PdfFont>& all() const { return m_fonts; }
    bool hasUnseenText = false;
    PdfPenFonts pen;

private:
    std::map<const ZrFontHandle*, std::size_t> m_numbers;
    std::deque<PdfFont> m_fonts;
};

// Of a font without letters: nobody sees what is written with it.
std::string emptyFontProgram(const std::string& name);
