// Paragraphs in their place in the drawing, for the objects that keep some: texts of their own, and
// attributes.
#pragma once

#include "database/text/paragraph_layout.h"
#include "runtime/ZrArray.h"

class ZrGiWorldDraw;
struct ZrGePoint3d;

namespace zr
{

struct PlacedParagraphs {
    ZrString contents;
    LetterLook look;
    ParagraphFrame frame;
    ZrGePoint3d origin;
    ZrGeVector3d normal, x; // the latter along the lines, 1 long
    ZrDbDatabase* drawing = nullptr;

    // Letters as the style has them, in lines even where it lets them stand below one another.
    void takeLook(ZrDbStub* style, double height);

    ZrGeVector3d y() const { return normal.crossProduct(x); }
    ZrGePoint3d at(ZrGePoint2d p) const { return origin + x * p.x + y() * p.y; }
    ParagraphLayout layout(ParagraphLayout::Wants wants = ParagraphLayout::Wants::Picture) const
    {
        return {readParagraphs(contents, look, drawing), frame, wants};
    }

    bool draw(ZrGiWorldDraw& draw) const { return this->draw(draw, layout(), {}); }
    bool draw(ZrGiWorldDraw& draw, const ParagraphLayout& placed, ZrGeVector2d moved) const;
    // Four for each box of ink: low start, low end, high end, high start.
    enum class Boxes { OfAll, OfLines };
    void appendCorners(Boxes boxes, ZrArray<ZrGePoint3d>& corners) const;

    // Between the first line's top and the last baseline: where the origin holds their middle, else in that
    // of the ink along the lines.
    ZrGePoint3d middle() const;
};

} // namespace zr
