/*
 * Draws and measures paragraphs that have an origin and a direction in space. takeLook() sets the
 * look with which layout() reads the contents; draw(), middle() and appendCorners() work on such a
 * layout in flat coordinates and bring its points into the drawing through at().
 */
#include "database/text/placed_paragraphs.h"

#include "database/text/style_fonts.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"

namespace zr
{

void PlacedParagraphs::takeLook(ZrDbStub* style, double height)
{
    look.height = height;
    look.fonts = &usedFonts(style, drawing);
    const ZrDbTextStyleTableRecord* const used = usedStyle(style, drawing);
    // Without a style the width factor and the obliquing keep the values they had.
    if (!used)
        return;
    look.widthFactor = used->xScale();
    look.obliquing = used->obliquingAngle();
    if (look.fonts->flags & ZrFontDescription::Vertical) {
        ZrGiTextStyle lying;
        fromZrDbTextStyle(lying, *used);
        lying.setVertical(false);
        // findFonts() returns the fonts that a style already holds, so these must go for the
        // search to heed the change to lying letters.
        lying.setFonts(nullptr);
        look.fonts = &findFonts(lying, drawing);
    }
}

// True: the context asks to stop.
bool PlacedParagraphs::draw(ZrGiWorldDraw& draw, const ParagraphLayout& placed, ZrGeVector2d moved) const
{
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    // Kept from before the first letters, since each setColor() overwrites it and letters without
    // a colour of their own need it.
    const ZrCmEntityColor own = traits.trueColor();
    const auto setColor = [&](const ZrCmEntityColor& color) {
        traits.setTrueColor(color.isNone() ? own : color);
    };
    for (const ParagraphLayout::Letters& letters : placed.letters) {
        const LetterLook& look = letters.look;
        ZrGiTextStyle style;
        style.setFonts(look.fonts);
        style.setTextSize(look.height);
        style.setXScale(look.widthFactor);
        style.setObliquingAngle(look.obliquing);
        style.setTrackingPercent(look.tracking);
        style.setUnderlined(look.isUnderlined);
        style.setOverlined(look.isOverlined);
        style.setStrikethrough(look.isStruckThrough);
        setColor(look.color);
        if (draw.geometry().text(at(letters.start + moved), normal, x, letters.text.c_str(),
                                 static_cast<int>(letters.text.size()), true, style))
            return true;
    }
    // Bars are drawn as solid lines, whatever linetype was set; without a drawing there is none to
    // take.
    if (!placed.bars.empty() && drawing)
        traits.setLineType(drawing->continuousLinetype());
    for (const ParagraphLayout::Bar& bar : placed.bars) {
        const ZrGePoint3d ends[] = {at(bar.from + moved), at(bar.to + moved)};
        setColor(bar.color);
        draw.geometry().polyline(2, ends);
    }
    traits.setTrueColor(own); // for the next lines
    return false;
}

static ParagraphLayout::Box inkOf(const ParagraphLayout& placed)
{
    ParagraphLayout::Box ink;
    for (const ParagraphLayout::Box& line : placed.lines)
        ink.grow(line, {});
    return ink;
}

ZrGePoint3d PlacedParagraphs::middle() const
{
    const ParagraphLayout placed = layout();
    const ParagraphLayout::Box ink = inkOf(placed);
    // Attachments count from 1 in rows of three: 8 gives row 2 and side 1, the middle of the
    // bottom row.
    const int row = (frame.attachment - 1) / 3, side = (frame.attachment - 1) % 3;
    // Row 0 gives minus half the height, row 1 gives 0 and row 2 plus half. On side 1 the origin
    // already lies in the middle along the lines.
    return at({side == 1 ? 0 : (ink.low.x + ink.high.x) / 2, placed.height * (row - 1) / 2});
}

void PlacedParagraphs::appendCorners(Boxes boxes, ZrArray<ZrGePoint3d>& corners) const
{
    const ParagraphLayout placed = layout();
    // Without lines there is nothing to merge, and the empty list then yields no corners.
    const std::vector<ParagraphLayout::Box> ink =
        boxes == Boxes::OfAll && !placed.lines.empty() ? std::vector{inkOf(placed)} : placed.lines;
    for (const ParagraphLayout::Box& box : ink)
        for (const ZrGePoint2d corner :
             {box.low, ZrGePoint2d(box.high.x, box.low.y), box.high, ZrGePoint2d(box.low.x, box.high.y)})
            corners.append(at(corner));
}

} // namespace zr
