// A paragraph broken into lines, and how each one is placed.
#pragma once

#include "database/text/paragraph_layout.h"

namespace zr
{

// What no line end parts: a word or a piece of it, the blanks between two, a tab, a fraction.
struct Part {
    enum Kind { Word, Gap, Tab } kind = Word;
    double width = 0;
    double tall = 0;          // of its letters
    double low = 0, high = 0; // of what it fills, without what hangs below the baseline
    int alignment = 0;
    bool isStack = false;
    ParagraphLayout::Box ink;
    std::vector<ParagraphLayout::Letters> letters;
    std::vector<ParagraphLayout::Bar> bars;
};

struct Line {
    const Paragraph* paragraph = nullptr;
    bool endsParagraph = false;
    double indent = 0, room = 0; // where it begins, and how much place it has; 0: any
    double width = 0;
    std::vector<Part> parts;
    std::size_t blanksAtEnd = 0; // that don't count

    double tall = 0, low = 0, high = 0;
};

std::vector<Line> brokenLines(const Paragraph& paragraph, const ParagraphFrame& frame);

double endOf(const Line& line, const ParagraphFrame& frame); // with the indent on its right
double stepTo(const Line& line, const Line& before, const ParagraphFrame& frame); // from baseline to baseline

// What the text fills: the width of its column, and where its upper left corner lies.
struct TextArea {
    double column = 0;
    ZrGeVector2d corner;

    TextArea() = default;
    TextArea(double widest, double height, const ParagraphFrame& frame);
};

// Adds the line. Its baseline is so far below the corner.
void placeLine(ParagraphLayout& layout, Line& line, std::size_t number, double baseline, const TextArea& area,
               const ParagraphFrame& frame, ParagraphLayout::Wants wants);

} // namespace zr
