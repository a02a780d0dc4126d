// Where the letters of a paragraph text stand: broken into lines, aligned, with their fractions. Its frame
// begins at the point that holds the text, x along the lines.
#pragma once

#include "database/text/paragraph_codes.h"
#include "database/text_columns.h"
#include "geometry/points.h"

namespace zr
{

struct ParagraphFrame {
    double height = 1, width = 0; // of the text, and of its column; 0: lines end with their paragraph
    int attachment = 1;           // as ZrDbMText has it
    double spacing = 1;           // from line to line, times the usual
    bool isExact = false;         // also when a line has higher letters
    TextColumns columns = {};     // that are as wide as this one
    double columnHeight = 0;      // of those that have no height of their own; 0: what the text needs

    bool operator==(const ParagraphFrame&) const = default;
};

struct ParagraphLayout {
    struct Letters {
        std::wstring text;
        LetterLook look;
        ZrGePoint2d start;
        double width;
    };
    struct Bar { // of a fraction
        ZrGePoint2d from, to;
        ZrCmEntityColor color;
    };
    struct Box { // of ink
        ZrGePoint2d low, high;
        bool isEmpty = true;

        void grow(ZrGePoint2d point);
        void grow(const Box& other, ZrGeVector2d moved);
    };

    using Place = LetterPlace;

    enum class Wants { Picture, Places };
    ParagraphLayout() = default;
    ParagraphLayout(const std::vector<Paragraph>& paragraphs, const ParagraphFrame& frame,
                    Wants wants = Wants::Picture);

    std::vector<Letters> letters;
    std::vector<Bar> bars;
    std::vector<Box> lines;       // of those with ink
    std::vector<Place> places;    // in the order of the text, when they are wanted
    std::vector<double> columns;  // how high each one is
    double width = 0, height = 0; // from the first line's top to the last baseline
};

std::vector<ParagraphLayout::Letters> oneByOne(const ParagraphLayout::Letters& letters);

} // namespace zr
