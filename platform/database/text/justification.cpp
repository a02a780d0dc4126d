/*
 * Moves justified text to its alignment point: justify measures the line at height 1, runOf turns
 * the box into a run along the baseline or column, and the position is then stepped back from the
 * alignment point. Aligned and fitted text keeps its position instead and is turned and sized to
 * reach that point. Lengths stay in units of the text's height until the last step multiplies
 * them. attachmentOf and setAttachment translate the justification of paragraphs, and keepAligned
 * has the text realigned when its letters become others.
 */
#include "database/text/justification.h"

#include <cmath>
#include <numbers>

#include "database/text/written_line.h"
#include "database/ZrDbText.h"
#include "geometry/classic_vectors.h"

namespace zr
{

namespace
{

// Along its baseline, or down its column, in units of the text's height.
struct Run {
    double start, end;
    ZrGeVector3d way; // of growing numbers
};

Run runOf(const TextData& text, const WrittenLine::Box& box, bool isVertical)
{
    const TextPlace& place = text.place;
    if (isVertical) {
        const double way = place.isUpsideDown ? -1 : 1;
        return {box.high.y * way, box.low.y * way, place.up()};
    }
    const double stretch = place.isBackward ? -place.widthFactor : place.widthFactor;
    return {box.low.x * stretch, box.high.x * stretch, place.direction()};
}

void stretchBetween(TextData& text, const Run& run, bool isVertical)
{
    TextPlace& place = text.place;
    const ZrGeVector3d& normal = place.extrusion.normal();
    const ZrGeVector3d way = text.alignment - place.position;
    const ZrGeVector3d x = normal.perpVector(), y = normal.crossProduct(x);
    const double length = std::hypot(way.dotProduct(x), way.dotProduct(y));
    // Without a distance there is no direction to turn to, and a run that ends at 0 would divide
    // by zero below; the text stays as it was.
    if (length == 0 || run.end == 0)
        return;
    double rotation = std::atan2(way.dotProduct(y), way.dotProduct(x));
    // A column runs downwards, so its baseline lies a quarter turn ahead of the way to the
    // alignment point.
    if (isVertical)
        rotation += std::numbers::pi / 2;
    if (isVertical ? place.isUpsideDown : place.isBackward)
        rotation += std::numbers::pi;
    place.rotation = fixangle(rotation);
    const double fitting = length / std::fabs(run.end);
    // With a run of 4 heights over a distance of 10, fitting is 2.5: aligned text gets that
    // height, fitted text of height 2 keeps it and gets 1.25 times its width factor.
    if (text.horizontal == ZrDbText::kAligned)
        place.height = fitting;
    else
        place.widthFactor *= fitting / place.height;
}

// From the baseline up to where the alignment point lies.
double riseOf(const TextData& text, const WrittenLine::Box& box, const ZrFontDescription& fonts)
{
    if (text.horizontal == ZrDbText::kMiddle)
        return (box.low.y + box.high.y) / 2;
    switch (text.vertical) {
    case ZrDbText::kBottom: return -fonts.belowBaseline;
    case ZrDbText::kCentred: return 0.5;
    case ZrDbText::kTop: return 1;
    default: return 0;
    }
}

} // namespace

// Numbers go from 1 to 9, row by row from the top left: right and centred gives 1 + 2 + 3 = 6.
// Text on its baseline counts as bottom.
int attachmentOf(const TextData& text)
{
    const bool isMiddle = text.horizontal == ZrDbText::kMiddle;
    const int side = isMiddle || text.horizontal == ZrDbText::kCenter ? 1
                     : text.horizontal == ZrDbText::kRight            ? 2
                                                                      : 0;
    const int row = isMiddle || text.vertical == ZrDbText::kCentred ? 1
                    : text.vertical == ZrDbText::kTop               ? 0
                                                                    : 2;
    return 1 + side + 3 * row;
}

void setAttachment(TextData& text, int attachment)
{
    constexpr signed char sides[] = {ZrDbText::kLeft, ZrDbText::kCenter, ZrDbText::kRight};
    constexpr signed char rows[] = {ZrDbText::kTop, ZrDbText::kCentred, ZrDbText::kBottom};
    // Needs 1 to 9: 6 gives 5 % 3 = 2 and 5 / 3 = 1, right and centred again.
    text.horizontal = sides[(attachment - 1) % 3];
    text.vertical = rows[(attachment - 1) / 3];
}

void justify(TextData& text, const ZrFontDescription& fonts)
{
    if (text.horizontal == ZrDbText::kLeft && text.vertical == ZrDbText::kBase)
        return;
    if (text.showsParagraphs()) {
        text.place.position = text.alignment; // they are laid out from there
        return;
    }
    const bool isVertical = fonts.flags & ZrFontDescription::Vertical;
    const ZrString& shown = text.shownText();
    const WrittenLine line(shown, static_cast<int>(shown.size()), Codes::Resolve);
    const auto box = line.measure(fonts, 1, fonts.font || shown.ends_with(L" "));
    const Run run = runOf(text, box, isVertical);
    if (text.horizontal == ZrDbText::kAligned || text.horizontal == ZrDbText::kFit)
        return stretchBetween(text, run, isVertical);

    TextPlace& place = text.place;
    double along = 0;
    if (text.horizontal == ZrDbText::kRight)
        along = run.end;
    else if (text.horizontal != ZrDbText::kLeft)
        along = (run.start + run.end) / 2;
    // A centred run from 0 to 4 at height 2.5 goes back 2 * 2.5 = 5 from the alignment point.
    place.position = text.alignment - run.way * (along * place.height);
    if (!isVertical)
        place.position -=
            place.up() * (riseOf(text, box, fonts) * (place.isUpsideDown ? -place.height : place.height));
}

void keepAligned(ZrDbText& text, const ZrFontDescription& before)
{
    const ZrFontDescription& now = text.fonts();
    const bool hasSameLetters = now.font == before.font && now.strokes == before.strokes &&
                                now.bigFont == before.bigFont && now.flags == before.flags;
    if (!hasSameLetters && text.isJustified())
        text.realign();
}

} // namespace zr
