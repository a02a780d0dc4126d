// What texts that are drawn need from fonts.
#include <algorithm>
#include <cmath>

#include "database/text/current_style.h"
#include "database/text/style_fonts.h"
#include "database/text_drawing.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiTextStyle.h"
#include "runtime/start.h"

namespace
{

// Adds the lines that the style asks for to the line that zr::lineOf() reads from the text.
// extents() does without them, so they don't count in its measures.
zr::WrittenLine lineOf(const ZrGiTextStyle& style, const wchar_t* text, int length, bool raw)
{
    zr::WrittenLine line = zr::lineOf(text, length, raw);
    using Rule = zr::WrittenLine::Rule;
    if (style.isUnderlined())
        line.addRule(Rule::Under);
    if (style.isOverlined())
        line.addRule(Rule::Over);
    if (style.isStrikethrough())
        line.addRule(Rule::Through);
    return line;
}

int load(const ZrGiTextStyle& style, ZrDbDatabase* database)
{
    // Replaces the current fonts with those found for this style; the result is 1 in each case.
    zr::currentFonts() = zr::findFonts(style, database);
    return 1;
}

ZrGePoint2d extents(const ZrGiTextStyle& style, const wchar_t* text, bool countsBlanks, int length, bool raw)
{
    const auto box =
        zr::lineOf(text, length, raw).measure(zr::findFonts(style), style.trackingPercent(), countsBlanks);
    return {(box.high.x - box.low.x) * style.xScale() * style.textSize(),
            (box.high.y - box.low.y) * style.textSize()};
}

// The constant is there for its initializer, which arranges for the hooks to be set at the start.
[[maybe_unused]] const bool registered = zrrxOnStart([] { zrgiTextHooks() = {load, extents}; });

} // namespace

bool zrdbDrawTextAsStrokes(ZrGiGeometry& geometry, const ZrGePoint3d& position, const ZrGeVector3d& normal,
                           const ZrGeVector3d& direction, const wchar_t* text, int length, bool raw,
                           const ZrGiTextStyle& style)
{
    const double size = style.textSize();
    // x and y are the steps in space for one unit of a stroke along and across the line. Backward
    // text turns the first around, upside-down text the second. Both directions are normalized, so
    // the length of the given vector doesn't matter.
    const ZrGeVector3d along = direction.normal() * (style.isBackward() ? -size : size);
    const ZrGeVector3d x = along * style.xScale();
    // The slant moves a point sideways by its height times the tangent. It builds on along, not on
    // x, so xScale doesn't change it, but backward text slants the other way.
    const ZrGeVector3d y = normal.crossProduct(direction).normal() * (style.isUpsideDown() ? -size : size) +
                           along * std::tan(style.obliquingAngle());
    bool stops = false;
    // Kept outside the callback so that its memory serves stroke after stroke.
    std::vector<ZrGePoint3d> points;
    lineOf(style, text, length, raw)
        .draw(zr::findFonts(style), style.trackingPercent(), [&](const ZrGePoint2d* stroke, int count) {
            points.resize(static_cast<std::size_t>(count));
            std::transform(stroke, stroke + count, points.begin(),
                           [&](ZrGePoint2d p) { return position + x * p.x + y * p.y; });
            // Once polyline() returns true, stops stays true and the strokes that follow are no
            // longer handed over, although the callback still runs for them.
            stops = stops || geometry.polyline(static_cast<unsigned>(count), points.data(), &normal);
        });
    return stops;
}
