/*
 * Measures strings with the current text style and turns their codes into plain letters and rules.
 * A string becomes a WrittenLine, its box comes in units of the text height, and the callers'
 * height, slant, mirroring or place are applied to that. txtbox and get_extents can load a style
 * first; the other functions take whichever is current, so their callers have to set it before.
 */
#include <algorithm>
#include <cmath>

#include "database/text/current_style.h"
#include "database/text/place.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "fonts/stroke_font.h"
#include "geometry/classic_transforms.h"
#include "geometry/corners.h"

namespace
{

// Belongs to whoever called setTrackingData() and has to live until another pointer or null is
// set.
int* trackedLetters = nullptr;

// A negative style means the current one, and a style that is current already is not loaded again.
// One that is loaded stays current after the call.
bool load(int style)
{
    return style < 0 || style == ts_rec.index ||
           getts(style, zrdbHostApplicationServices()->workingDatabase()) > 0;
}

void reportRules(const zr::WrittenLine& line, const TextParams& params, TextRuleTaker taker, void* context)
{
    const ZrFontDescription& fonts = zr::currentFonts();
    // The place of a letter is the advance of all letters before it: a rule from 2 to 5 runs from
    // the width of the first 2 letters to that of the first 5. Codes are literal here because the
    // letters are resolved already and must not be read as codes again.
    const auto placeOf = [&](int letter) {
        return zr::WrittenLine(line.letters().c_str(), letter, zr::Codes::Literal)
            .measure(fonts, params.tracking, false)
            .advance.x;
    };
    for (const zr::WrittenLine::Rule& rule : line.rules()) {
        double ends[2][3] = {{placeOf(rule.from) * params.height, rule.height() * params.height, 0},
                             {placeOf(rule.to) * params.height, rule.height() * params.height, 0}};
        for (auto& end : ends)
            vecxmat(end, end, mp, 1);
        taker(ends[0], ends[1], context);
    }
}

} // namespace

bool txtbox(const wchar_t* text, double height, bool countsBlanks, int length, bool raw, int generation,
            int style, double widthFactor, double obliquing, double (&low)[2], double (&high)[2], int,
            ZrGiWorldDraw*)
{
    // Set before anything can fail, so a refused or empty text leaves a box of zeros.
    low[0] = low[1] = high[0] = high[1] = 0;
    if (!text || !load(style))
        return false;
    const auto box =
        zr::lineOf(text, length, raw).measure(zr::currentFonts(), zr::currentTracking(), countsBlanks);
    if (box.isEmpty)
        return false;
    const double lean = std::tan(obliquing);
    // The slant shifts top and bottom differently, and either may reach farther. With y from -0.2
    // to 1 and a tangent of 0.5 the shifts are -0.1 and 0.5, so the left takes the first and the
    // right the second. The width factor does not apply to them.
    low[0] = (box.low.x * widthFactor + std::min(box.low.y * lean, box.high.y * lean)) * height;
    high[0] = (box.high.x * widthFactor + std::max(box.low.y * lean, box.high.y * lean)) * height;
    low[1] = box.low.y * height;
    high[1] = box.high.y * height;
    // Swapping before the signs change keeps low below high: 1 to 4 becomes -4 to -1.
    const auto mirror = [&](int axis) {
        std::swap(low[axis], high[axis]);
        low[axis] = -low[axis];
        high[axis] = -high[axis];
    };
    if (generation & TextStyleRecord::Backward)
        mirror(0);
    if (generation & TextStyleRecord::UpsideDown)
        mirror(1);
    return true;
}

bool get_extents(double height, double rotation, double widthFactor, double obliquing, const wchar_t* text,
                 const ZrGePoint3d& position, const ZrGeVector3d& normal, int style, int generation,
                 ZrGePoint3d (&corners)[4])
{
    // If the text or style is refused, all four corners stay at the position.
    std::fill(corners, corners + 4, position);
    if (!text || !load(style))
        return false;
    const auto box = zr::lineOf(text, -1, false).measure(zr::currentFonts(), zr::currentTracking(), false);
    const auto frame =
        zr::ClassicPlace{position, normal, height, rotation, widthFactor, obliquing, generation}.frame();
    const ZrGePoint2d flat[4] = {box.low, {box.high.x, box.low.y}, box.high, {box.low.x, box.high.y}};
    std::transform(flat, flat + 4, corners, [&](ZrGePoint2d corner) { return frame.at(corner); });
    return !box.isEmpty;
}

bool uctxtbox(const wchar_t* text, int length, bool raw, double (&corners)[4][3])
{
    const auto box = zr::lineOf(text, length, raw).measure(zr::currentFonts(), zr::currentTracking(), true);
    zr::setCorners(corners, box.low.x, box.low.y, box.high.x, box.high.y);
    return !box.isEmpty;
}

bool qtxtbox(const wchar_t* text, int length, bool raw, double (&corners)[4][3])
{
    const bool isThere = uctxtbox(text, length, raw, corners);
    // For letters in a row the height is replaced by exactly 0 to 1, whatever the letters reach;
    // only left and right are measured. Vertical fonts keep their measured box.
    if (!(zr::currentFonts().flags & ZrFontDescription::Vertical))
        zr::setCorners(corners, corners[0][0], 0, corners[2][0], 1);
    return isThere;
}

void process_uc_string(wchar_t* text, int* length, const TextParams& params, int, TextRuleTaker taker,
                       void* context)
{
    const zr::WrittenLine line(text, *length, zr::Codes::Resolve);
    if (taker)
        reportRules(line, params, taker, context);
    // The resolved letters overwrite the caller's own buffer and no closing zero is written, so
    // *length alone tells where they end.
    std::copy(line.letters().begin(), line.letters().end(), text);
    *length = static_cast<int>(line.letters().size());
    if (trackedLetters && params.tracking != 1)
        *trackedLetters += *length;
}

void process_underoverline(const wchar_t* text, int length, const TextParams& params, TextRuleTaker taker,
                           void* context)
{
    if (!taker)
        return;
    // Codes stay ordinary letters here; the rules come from the flags instead, one for each flag
    // that is set.
    zr::WrittenLine line(text, length, zr::Codes::Literal);
    using Rule = zr::WrittenLine::Rule;
    for (const auto& [flag, kind] :
         {std::pair(TextParams::Underline, Rule::Under), std::pair(TextParams::Overline, Rule::Over),
          std::pair(TextParams::Strikethrough, Rule::Through)})
        if (params.flags & flag)
            line.addRule(kind);
    reportRules(line, params, taker, context);
}

void setTrackingData(int* tracked)
{
    trackedLetters = tracked;
}
