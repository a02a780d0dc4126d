/*
 * Draws and measures text and shapes as line segments, with a pen that keeps its place between
 * calls. shpset pushes a matrix for the text's place and sets the pen to zero. The drawing calls
 * then work in that frame, send their segments through the matrix to the editor's hook and move
 * the pen on by the advance, so one call goes on where the last one stopped.
 */
#include "database/editor_hooks.h"
#include "database/text/current_style.h"
#include "database/text/place.h"
#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/classic_transforms.h"

namespace
{

ZrGePoint2d pen; // in the frame that shpset pushed

void drawStroke(const ZrGePoint2d* points, int count)
{
    const auto take = zrdbEditorHooks().drawSegment;
    if (!take || count < 1)
        return;
    // The first point is transformed ahead of the loop and each end becomes the next start: three
    // points give two segments, a single one gives none.
    double from[3] = {points[0].x, points[0].y, 0}, to[3];
    vecxmat(from, from, mp, 1);
    for (int i = 1; i < count; ++i) {
        const double next[3] = {points[i].x, points[i].y, 0};
        vecxmat(to, next, mp, 1);
        take(from, to);
        std::copy(to, to + 3, from);
    }
}

bool drawGlyph(const zr::PenGlyph* glyph, bool draws)
{
    if (!glyph)
        return false;
    const zr::StrokeFont* const font = zr::currentFonts().strokes;
    // Dividing by above() makes that height 1: with 6 above, a point at y 6 comes to lie at 1.
    const double scale = font->isTextFont() ? 1 / font->above() : 1; // shapes have their own unit
    if (draws) {
        std::vector<ZrGePoint2d> points;
        for (const ZrGePoint2d& point : glyph->points)
            points.push_back({pen.x + point.x * scale, pen.y + point.y * scale});
        const ZrGePoint2d* next = points.data();
        // All points lie in one row: counts of 2 and 3 draw points 0 to 1 and 2 to 4, with no line
        // between them.
        for (const int count : glyph->counts) {
            drawStroke(next, count);
            next += count;
        }
    }
    // Moves also when nothing is drawn, so that measuring ends where drawing would.
    pen += glyph->advance * scale;
    return true;
}

bool isVertical()
{
    return zr::currentFonts().flags & ZrFontDescription::Vertical;
}

} // namespace

void shpset(double rotation, double size, In3 origin, double widthFactor, double obliquing, int generation,
            In3 normal, double, ZrGiWorldDraw*)
{
    const auto frame =
        zr::ClassicPlace{origin, normal, size, rotation, widthFactor, obliquing, generation}.frame();
    ZrGeMatrix3d matrix;
    matrix.setCoordSystem(frame.origin, frame.x, frame.y, normal);
    mp_push(toFlagmat(matrix));
    pen = {};
}

bool shtext(const wchar_t* text, bool draws, int length, bool raw)
{
    const zr::WrittenLine line = zr::lineOf(text, length, raw);
    const ZrFontDescription& fonts = zr::currentFonts();
    const double tracking = zr::currentTracking();
    // Kept before the pen moves: the line gives its points from its own beginning, and the lambda
    // shifts a copy of them to here.
    const ZrGeVector2d start(pen.x, pen.y);
    if (draws)
        line.draw(fonts, tracking, [&](const ZrGePoint2d* points, int count) {
            std::vector<ZrGePoint2d> moved(points, points + count);
            for (ZrGePoint2d& point : moved)
                point += start;
            drawStroke(moved.data(), count);
        });
    pen += line.measure(fonts, tracking, false).advance;
    return !line.letters().empty();
}

bool shdraw(int number, bool draws)
{
    const zr::StrokeFont* const font = zr::currentFonts().strokes;
    // Without a stroke font, or without a glyph of this number, the answer is false and the pen
    // stays.
    return font && drawGlyph(font->glyph(number, isVertical()), draws);
}

bool shfindUC(wchar_t letter, int)
{
    const ZrFontDescription& fonts = zr::currentFonts();
    return fonts.font ? fonts.font->hasGlyph(static_cast<char32_t>(letter))
                      : fonts.strokes->hasLetter(static_cast<char32_t>(letter));
}

bool shdrawUC(wchar_t letter, bool draws)
{
    const zr::StrokeFont* const font = zr::currentFonts().strokes;
    return font && drawGlyph(&font->letter(static_cast<char32_t>(letter), isVertical()), draws);
}

void getfontcurpos(Out3 place)
{
    const double here[3] = {pen.x, pen.y, 0};
    vecxmat(place, here, mp, 1);
}
