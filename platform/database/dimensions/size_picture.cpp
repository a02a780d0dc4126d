/*
 * Draws a dimension straight to a ZrGiWorldDraw from the DimensionFigure that getFigure() fills.
 * drawSize() sends the lines or the arc first, then the marks at both ends, then the text with its
 * frame. The order matters, as the text's colour is set on the shared traits and would also colour
 * what is drawn after it. extentsOfSize() walks the same forEachLine(), so an extension line that
 * is left out of the picture doesn't widen the box either.
 */
#include "database/dimensions/size_picture.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "database/dimensions/figure.h"
#include "database/dimensions/measured_text.h"
#include "database/unit_texts.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "gi/ZrGiTextStyle.h"
#include "gi/ZrGiWorldDraw.h"

namespace zr
{
namespace
{

// Without a style of its own the dimension takes that of the working drawing, and with no such
// drawing the style keeps its defaults. The size is set last, so that a height from the style
// record doesn't win over dimtxt().
ZrGiTextStyle textStyle(const ZrDbDimension& size)
{
    ZrGiTextStyle style;
    if (!size.dimtxsty().isNull())
        fromZrDbTextStyle(style, size.dimtxsty());
    else if (const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase())
        fromZrDbTextStyle(style, drawing->textstyle());
    style.setTextSize(size.dimtxt() * size.dimscale());
    return style;
}

void drawFrame(ZrGiGeometry& geometry, const ZrGePoint3d& corner, const ZrGeVector3d& width,
               const ZrGeVector3d& height)
{
    const ZrGePoint3d frame[] = {corner, corner + width, corner + width + height, corner + height, corner};
    geometry.polyline(static_cast<unsigned>(std::size(frame)), frame);
}

void drawEnd(ZrGiGeometry& geometry, const ZrGePoint3d& end, const ZrDbDimension& size)
{
    // The dot is half as wide as the arrow size: 2.5 at scale 1 gives a radius of 0.625. A block
    // is scaled evenly by the full size.
    const double width = size.dimasz() * size.dimscale();
    if (size.dimblk().isNull()) {
        geometry.circle(end, width / 4, size.normal());
        return;
    }
    ZrDbBlockReference mark(end, size.dimblk());
    mark.setNormal(size.normal());
    mark.setBlockScale(ZrGeScale3d(width));
    geometry.draw(&mark);
}

template <class Visit>
void forEachLine(const DimensionFigure& figure, const ZrDbDimension& size, const Visit& visit)
{
    if (!figure.isArc)
        visit(figure.ends[0], figure.ends[1]);
    const bool isLeftOut[] = {size.dimse1(), size.dimse2()};
    for (const int end : {0, 1})
        if (figure.origins[end] && !isLeftOut[end])
            visit(*figure.origins[end], figure.ends[end]);
}

// Shares of a line that are drawn; one that ends far outside of the window gets longer dashes. Such lines
// can't be taken for objects, and no linetype has to come into the drawing for them.
template <class Visit> void forEachDash(double length, const ZrDbDimension& size, const Visit& visit)
{
    constexpr double share = 0.1, most = 2000; // of the size's scale; on a line
    // A step is a dash and a gap of equal length. At scale 1 a line of length 10 has a step of
    // 0.02, so 50 dashes of 0.1. From length 200 on, the limit takes over: at 1000 the step is
    // 0.001, and the dashes are 0.5 long. The length must be above zero, as it divides.
    const double step = 2 * std::max(share * size.dimscale() / length, 1 / most);
    for (double at = 0; at < 1; at += step)
        visit(at, std::min(at + step / 2, 1.0));
}

} // namespace

ZrGeVector3d readable(const ZrGeVector3d& direction, const ZrGeVector3d& normal, double turned)
{
    const ZrGeVector3d x = normal.perpVector().rotateBy(turned, normal), y = normal.crossProduct(x);
    constexpr double nearlyUpright = 0.09; // 5 degrees: walls lean to either side, and are read from one
    const double along = direction.dotProduct(x);
    // Expects a direction of length 1. With x to the right, 180 degrees is turned round, and so is
    // 100, where along is -0.17. At 93 degrees along is only -0.05, so y decides and the direction
    // stays; 270 becomes 90.
    const bool isBackwards = along < -nearlyUpright || (along < nearlyUpright && direction.dotProduct(y) < 0);
    return isBackwards ? -direction : direction;
}

ZrString sizeText(const ZrDbDimension& size)
{
    return size.isAngular() ? drawnAngle(size.measurement(), {size.dimaunit(), size.dimadec()})
                            : distanceText(size.measurement(), {size.dimlunit(), size.dimdec()});
}

void drawSize(const ZrDbDimension& size, const ZrGeVector3d& textWay, ZrGiWorldDraw& draw)
{
    DimensionFigure figure;
    size.getFigure(figure);
    const ZrGeVector3d normal = size.normal();
    ZrGiGeometry& geometry = draw.geometry();
    const bool hasLinetype = !size.dimltype().isNull();
    if (hasLinetype)
        draw.subEntityTraits().setLineType(size.dimltype());
    const auto drawParts = [&](double length, const auto& drawPart) {
        // A linetype brings its own pattern, so the line goes out in one piece. So does one
        // without length, by which forEachDash() would divide.
        if (hasLinetype || !(length > 0))
            drawPart(0., 1.);
        else
            forEachDash(length, size, drawPart);
    };
    forEachLine(figure, size, [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        const ZrGeVector3d way = to - from;
        drawParts(way.length(), [&](double begin, double end) {
            const ZrGePoint3d line[] = {from + way * begin, from + way * end};
            geometry.polyline(2, line);
        });
    });
    if (figure.radius > 0)
        drawParts(figure.radius * std::abs(figure.sweep), [&](double begin, double end) {
            // The sweep keeps its sign here, and only the length above needs the absolute value.
            // With a sweep of -90 degrees, a dash from 0.5 on starts at -45 degrees.
            const ZrGeVector3d start = ZrGeVector3d(figure.arcStart).rotateBy(figure.sweep * begin, normal);
            geometry.circularArc(figure.centre, figure.radius, normal, start, figure.sweep * (end - begin));
        });
    for (const ZrGePoint3d& end : figure.ends)
        drawEnd(geometry, end, size);

    const ZrString text = size.shownText();
    // A single space stands for no text at all; the lines and ends are drawn by now, and the frame
    // is left out too.
    if (text == L" ")
        return;
    const ZrGiTextStyle style = textStyle(size);
    const double gap = std::abs(size.dimgap()) * size.dimscale();
    const ZrGePoint2d extents = style.extents(text, false, -1, false, &draw);
    const ZrGeVector3d along = readable(figure.direction, normal, size.horizontalRotation()),
                       up = normal.crossProduct(along);
    // The figure gives the middle of the text, but text() wants the corner where it begins: half
    // the width back and half the height down.
    const ZrGePoint3d start = figure.text + textWay - along * (extents.x / 2) - up * (style.textSize() / 2);
    if (const ZrCmColor colour = size.dimclrt(); !colour.isByBlock())
        draw.subEntityTraits().setTrueColor(colour.entityColor());
    geometry.text(start, normal, along, text, -1, false, style);
    // A negative gap asks for a frame; its amount is still the distance to the text, on all four
    // sides. Text of 10 by 2 with a gap of 0.5 gets a frame of 11 by 3.
    if (size.dimgap() < 0)
        drawFrame(geometry, start - (along + up) * gap, along * (extents.x + 2 * gap),
                  up * (style.textSize() + 2 * gap));
}

ZrDbExtents extentsOfSize(const ZrDbDimension& size, const ZrGeVector3d& textWay)
{
    DimensionFigure figure;
    size.getFigure(figure);
    ZrDbExtents extents;
    extents.grow(figure.text + textWay);
    forEachLine(figure, size, [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        extents.grow(from);
        extents.grow(to);
    });
    // An arc has no straight line between its ends, and extension lines may be left out, so the
    // ends have to be added by themselves.
    for (const ZrGePoint3d& end : figure.ends)
        extents.grow(end);
    return extents;
}

} // namespace zr
