// A paragraph broken into lines, and how each one is placed.
#pragma once

#include <span>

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

// Where lines begin, seen from the upper left corner of the text: below one another, and in columns.
struct LineFlow {
    LineFlow() = default;
    LineFlow(std::span<const Line* const> lines, const ParagraphFrame& frame);

    std::vector<ZrGeVector2d> starts; // of their column, on their baseline
    std::vector<std::size_t> columns; // where each one begins, as a number of lines
    double widest = 0;                // of the lines; words may be longer than their column
    double width = 0, height = 0;     // of all columns; of the highest one
};

// What the text fills: the width of each column, and where its upper left corner lies.
struct TextArea {
    double column = 0, width = 0;
    ZrGeVector2d corner;

    TextArea() = default;
    TextArea(const LineFlow& flow, const ParagraphFrame& frame);
};

// Adds the line, which stands in a column that begins there.
void placeLine(ParagraphLayout& layout, Line& line, std::size_t number, ZrGeVector2d start, double column,
               const ParagraphFrame& frame, ParagraphLayout::Wants wants);

} // namespace zr
