/*
 * Draws a text in the cheapest way that still looks right: as a mere box, in letters that the
 * output takes, with a pen line, or stroke by stroke. text() chooses by the font, the thickness,
 * the plot settings and by whether the output takes letters whole or as faces. Outline fonts go
 * through drawLetters() with the text's frame pushed onto mp, and are sent whole, letter by letter
 * where a clip boundary cuts them, or as filled outlines. Stroke fonts may get the letters of an
 * outline font in a plot, in place of their strokes or unseen beside them.
 */
#include <array>
#include <cmath>
#include <numeric>

#include "application/ZrDocGlobals.h"
#include "database/classic_text.h"
#include "database/text_drawing.h"
#include "database/ZrDbDatabase.h"
#include "display/ZrDisplay.h"
#include "drawcontext/private/PenLine.h"
#include "drawcontext/private/Primitive.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/edge_records.h"
#include "gi/ZrGiTextStyle.h"
#include "graphics/records.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/missing_fonts.h"
#include "regeneration/missing_letters.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/PlotState.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
using Corners = std::array<ZrGePoint3d, 4>;

constexpr double italicSlant = 0.2094397320484771; // of upright letters that stand in for italic ones

// The text's own frame: from the start of its baseline, in the drawing's units.
ZrGeMatrix3d frameOf(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
                     const ZrGiTextStyle& style)
{
    // The font is null for stroke fonts. The slant is 12 degrees in radians; its tangent is about
    // 0.21, so a letter 10 high leans over by about 2.1.
    const ZrFontHandle* const font = style.fonts()->font;
    const double slant = font && font->flags() & ZrFontHandle::needsSlant ? italicSlant : 0;
    const ZrGeVector3d along = direction.normal() * (style.isBackward() ? -1.0 : 1.0);
    // Made from the direction as given, not from the reversed one: backward text is mirrored,
    // where a reversed up as well would only turn it round.
    const ZrGeVector3d up = normal.crossProduct(direction).normal() * (style.isUpsideDown() ? -1.0 : 1.0);
    ZrGeMatrix3d frame;
    // The width factor stretches the baseline axis alone, so the lean does not grow with it. The
    // text height is not in the frame; callers bring it in with the coordinates.
    frame.setCoordSystem(position, along * style.xScale(),
                         up + along * std::tan(style.obliquingAngle() + slant), normal);
    return frame;
}

// With QTEXTMODE a text is only the box that it fills.
Corners quickBox(const ZrGeMatrix3d& frame, const wchar_t* text, int length, bool raw, double size)
{
    double box[4][3];
    qtxtbox(text, length, raw, box);
    Corners corners;
    // The box comes for a height of 1 and is scaled here. The corners are still in model
    // coordinates, and polyline() applies the model transform to them.
    for (std::size_t i = 0; i < corners.size(); ++i)
        corners[i] = frame * ZrGePoint3d(box[i][0] * size, box[i][1] * size, 0);
    return corners;
}

TextParams paramsOf(const ZrGiTextStyle& style)
{
    TextParams params;
    params.height = style.textSize();
    params.tracking = style.trackingPercent();
    params.flags = static_cast<short>((style.isUnderlined() ? TextParams::Underline : 0) |
                                      (style.isOverlined() ? TextParams::Overline : 0) |
                                      (style.isStrikethrough() ? TextParams::Strikethrough : 0));
    return params;
}

void drawRule(const double from[3], const double to[3], void*)
{
    drawEdgeInWorld({{from[0], from[1], from[2]}, {to[0], to[1], to[2]}});
}

// False: all of it lies beyond one border.
bool isInSheet(const DisplayRect& sheet, const Corners& seen)
{
    const auto all = [&](auto isOutside) { return std::all_of(seen.begin(), seen.end(), isOutside); };
    return !all([&](const ZrGePoint3d& p) { return p.x < sheet.xMin; }) &&
           !all([&](const ZrGePoint3d& p) { return p.x > sheet.xMax; }) &&
           !all([&](const ZrGePoint3d& p) { return p.y < sheet.yMin; }) &&
           !all([&](const ZrGePoint3d& p) { return p.y > sheet.yMax; });
}

void sendText(TextInfo& info, const Corners& world)
{
    for (ZrViewport* const each : generationList()) {
        const auto isBehindEye = [&](const ZrGePoint3d& p) { return each->projection().isBehindEye(p); };
        // One corner behind the eye is enough to leave the text out of this viewport, since its
        // projection would have no meaning.
        if (!outputState().isSeenIn(*each) || std::any_of(world.begin(), world.end(), isBehindEye))
            continue;
        const ViewScale& scale = each->scale();
        Corners seen;
        for (std::size_t i = 0; i < seen.size(); ++i) {
            seen[i] = each->cvwtd(world[i]);
            // Display units from the low corner of the sheet: with xMin 2 and 10 units, a corner
            // at 5 becomes 30. The corners in info are overwritten for each viewport, so they hold
            // only until the next one.
            info.corners[i][0] = (seen[i].x - scale.sheet.xMin) * scale.unitsPerDisplay;
            info.corners[i][1] = (seen[i].y - scale.sheet.yMin) * scale.unitsPerDisplay;
        }
        if (isInSheet(scale.sheet, seen))
            rfvtakeText(info, *each);
    }
}

enum class Clip { Inside, Cut, Outside };

Clip clipOf(const Corners& box)
{
    if (regenBoundaryList().empty())
        return Clip::Inside;
    // The area is tried first: a box around the whole boundary has edges that are all clipped
    // away, and yet it is cut and not outside.
    if (clippedPolygon({box.begin(), box.end()}).empty())
        return Clip::Outside;
    // The box is untouched only if each of its four edges comes back as one piece with the very
    // same ends. The remainder joins the last corner to the first.
    for (std::size_t i = 0; i < box.size(); ++i) {
        const glineseg edge{box[i], box[(i + 1) % box.size()]};
        const std::vector<glineseg> kept = clippedLine(edge);
        if (kept.size() != 1 || kept[0].from != edge.from || kept[0].to != edge.to)
            return Clip::Cut;
    }
    return Clip::Inside;
}

void drawWhole(TextInfo& info, const Corners& world)
{
    // Two calls with two corners each take in all four. The extents grow even if no viewport shows
    // the text.
    growObjectExtents(world[0], world[1]);
    growObjectExtents(world[2], world[3]);
    sendText(info, world);
}

// A letter that a boundary goes through, or that lies among faces.
void drawPieces(const TextInfo& letter, const TextParams& params, const ZrFontDescription& fonts, double x)
{
    constexpr int filled = 1, fine = 2500, coarse = 125; // letters among faces are many
    const int quality = isTakenWhole() ? fine : coarse;
    // The outline of a single letter would begin at the start of the text; this moves it along the
    // baseline to its own place.
    const double start[3] = {x, 0, 0};
    const auto fill = [](int corners, double(*points)[3]) {
        constexpr int point = 1;
        std::vector<ZrGePoint3d> world(static_cast<std::size_t>(corners));
        // The outline comes in the text's frame, so mp must contain that frame, as text() arranges
        // before drawLetters().
        for (ZrGePoint3d& corner : world)
            vecxmat(corner.data(), *points++, mp, point);
        fillPolygon(world);
    };
    ZrDisplay::curDisplay()->GetTextOutline(fonts.font, letter.text, letter.length, params.height,
                                            params.tracking, fonts.firstMetric, fonts.secondMetric,
                                            letter.widths, fill, nullptr, nullptr, quality, filled, start);
}

// Letter by letter: only those on a boundary have to be cut. `length` is that of the text in its own frame.
void drawCut(const TextInfo& text, const Corners& world, const TextParams& params,
             const ZrFontDescription& fonts, double length)
{
    // Each letter gets its share of the box by its width. Widths 2, 3 and 5 add up to 10, so the
    // second letter goes from 0.2 to 0.5 of the box; with a length of 40 its outline starts at 8.
    const double all = std::accumulate(text.widths, text.widths + text.length, 0.0);
    const ZrGeVector3d low = world[1] - world[0], high = world[2] - world[3];
    TextInfo letter = text;
    letter.length = 1;
    double from = 0;
    // Widths that add up to 0 end the loop before it divides by them. The letter and its width are
    // stepped on together, as info points into both arrays.
    for (int i = 0; i < text.length && all > 0; ++i, ++letter.text, ++letter.widths) {
        const double to = from + *letter.widths / all;
        const Corners box{world[0] + low * from, world[0] + low * to, world[3] + high * to,
                          world[3] + high * from};
        // Among faces each letter has to become an outline, whether a boundary is near it or not.
        const Clip clip = isTakenWhole() ? clipOf(box) : Clip::Cut;
        if (clip == Clip::Inside)
            drawWhole(letter, box);
        else if (clip == Clip::Cut)
            drawPieces(letter, params, fonts, from * length);
        from = to;
    }
}

// A device draws letters of outline fonts; they are filled at any size and cost little.
void drawLetters(const wchar_t* text, int length, bool raw, const ZrGiTextStyle& style)
{
    const ZrFontDescription& fonts = *style.fonts();
    const TextParams params = paramsOf(style);
    // A negative length means that the text ends with a null character. The copy is needed because
    // the codes are replaced in place.
    std::wstring letters(text, length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length));
    int count = static_cast<int>(letters.size());
    // Replacing the codes changes count, so from here on it is count that holds, not the size of
    // the string. Lines that the codes ask for are drawn on the way by drawRule().
    if (!raw)
        process_uc_string(letters.data(), &count, params, 1, drawRule, nullptr);
    process_underoverline(letters.c_str(), count, params, drawRule, nullptr);

    std::vector<float> widths(letters.size() + 1);
    double box[4][3];
    // Measures in the text's own frame: the box gives the whole text, the widths give each letter
    // for drawCut().
    ZrDisplay::curDisplay()->GetTextBox(fonts.font, letters.c_str(), count, params.height, params.tracking,
                                        fonts.firstMetric, fonts.secondMetric, box, widths.data());
    Corners world;
    constexpr int point = 1;
    for (std::size_t i = 0; i < world.size(); ++i)
        vecxmat(world[i].data(), box[i], mp, point);
    // Only points into letters and widths, which therefore have to live until the drawing below is
    // done.
    TextInfo info;
    info.text = letters.c_str();
    info.length = count;
    info.font = fonts.font;
    info.tracking = static_cast<float>(params.tracking);
    info.widths = widths.data();
    info.flags = inPlot() && !prefs().TEXTFILL ? TextInfo::NotFilled : 0;
    const Clip clip = isTakenWhole() ? clipOf(world) : Clip::Cut;
    if (clip == Clip::Inside)
        drawWhole(info, world);
    else if (clip == Clip::Cut)
        drawCut(info, world, params, fonts, box[1][0]);
}

// Strokes are no letters. Where PDFSHX asks for it, pages have the words below them, unseen.
bool writesHiddenText()
{
    constexpr int asWords = 2;
    return inPlot() && !inPlotPreview() && getSysVarInt(L"PDFSHX") == asWords;
}

// In the letters of an outline font, as long together as the strokes would be.
void writeInLetters(const ZrGeMatrix3d& frame, const wchar_t* text, int length, bool raw,
                    const ZrGiTextStyle& style, ZrFontHandle* font, bool isHidden)
{
    std::wstring letters(text, length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length));
    TextInfo info;
    info.length = static_cast<int>(letters.size());
    // The codes are replaced, but their lines go to a function that does nothing: unseen words
    // need none, and visible letters are only chosen for a text without %% codes.
    if (!raw)
        process_uc_string(
            letters.data(), &info.length, {}, 1, [](const double*, const double*, void*) {}, nullptr);
    // The font may be missing, and replacing the codes may leave no letters.
    if (!font || info.length <= 0)
        return;
    info.text = letters.c_str();
    info.font = font;
    info.flags = isHidden ? TextInfo::OnlyFound : 0;
    const ZrGePoint2d size = style.extents(text, true, length, raw);
    // The frame stretches by the width factor again, so it is divided out first: strokes 12 wide
    // at a factor of 0.8 give 15 here, and 12 once placed. Visible letters reach from descent to
    // ascent of their font; unseen ones fill the height of the strokes from the baseline up.
    const double width = size.x / style.xScale(), em = style.textSize() * font->emPerHeight(),
                 low = isHidden ? 0 : -font->descent() * em, high = isHidden ? size.y : font->ascent() * em;
    const Corners world{frame * ZrGePoint3d(0, low, 0), frame * ZrGePoint3d(width, low, 0),
                        frame * ZrGePoint3d(width, high, 0), frame * ZrGePoint3d(0, high, 0)};
    // The line is sent whole even if a boundary cuts it; it is left out only when it lies entirely
    // outside.
    if (clipOf(world) != Clip::Outside)
        sendText(info, world);
}

// Without codes and rules, which draw lines.
bool isPlain(const wchar_t* text, int length, const ZrGiTextStyle& style)
{
    const std::wstring_view letters(text, length < 0 ? std::wcslen(text) : static_cast<std::size_t>(length));
    return letters.find(L"%%") == letters.npos && !style.isUnderlined() && !style.isOverlined() &&
           !style.isStrikethrough();
}

// Null: the text stays as it is. Codes in it may draw lines, and letters below one another are no line.
ZrFontHandle* letterFontFor(const wchar_t* text, int length, const ZrGiTextStyle& style)
{
    if (!inPlot())
        return nullptr;
    // Empty unless something has set a chooser, and the chooser may itself give null for a font
    // name.
    const PlotState::LetterFont& choose = GetDocGlobals()->part<PlotState>().letterFont();
    return choose && !style.isVertical() && isPlain(text, length, style) ? choose(style.fonts()->name)
                                                                         : nullptr;
}
} // namespace

// False: it has to be drawn stroke by stroke.
bool ZrGiContextImp::drawWithPen(const ZrGePoint3d& position, const ZrGeVector3d& normal,
                                 const ZrGeVector3d& direction, const wchar_t* text, int length,
                                 const ZrGiTextStyle& style)
{
    // A pen line can't be cut, made thick or turned into faces, so any of these leaves the text to
    // the strokes. In a plot it is used only where hidden words are asked for. A length of -1 is
    // allowed and means a text that ends with a null character.
    if (!isTakenWhole() || length < -1 || ((drawsForPlotter || inPlot()) && !writesHiddenText()) ||
        m->traits.thickness() != 0 || !regenBoundaryList().empty() || !isPlain(text, length, style))
        return false;
    const double size = style.textSize();
    // Here the axes contain the text height, unlike those of frameOf(), so a point of the line is
    // given in heights.
    const ZrGeVector3d along = direction.normal() * (style.isBackward() ? -size : size);
    const ZrGeVector3d up = normal.crossProduct(direction).normal() * (style.isUpsideDown() ? -size : size) +
                            along * std::tan(style.obliquingAngle());
    const PenLine line(position, along * style.xScale(), up, text, length, style);
    const std::vector<ZrViewport*> viewports = generationViewports();
    // Nothing to be seen, as with blanks alone: this counts as drawn, so that no strokes are
    // tried.
    if (line.extents().isEmpty())
        return true;
    const auto whole = static_cast<std::size_t>(
        std::ranges::count_if(viewports, [&](const ZrViewport* each) { return line.isWholeIn(*each); }));
    // No viewport can take the line, or there is none; the caller goes on with strokes for all
    // together.
    if (whole == 0)
        return false;
    if (whole < viewports.size()) { // small letters look another way where they are strokes
        for (ZrViewport* const each : viewports) {
            // With one viewport alone the count is 0 or 1, so the text is either drawn with the
            // pen or in strokes there, and the call doesn't come back to this loop.
            const OneViewport alone(each);
            // The parameter hides the method of the same name, hence this->. Nothing is left to
            // replace, as isPlain() has found no codes, so the text goes in as raw.
            this->text(position, normal, direction, text, length, true, style);
        }
        return true;
    }
    const Primitive primitive(*this);
    growObjectExtents(line.extents().min, line.extents().max);
    for (ZrViewport* const each : viewports)
        if (m->output.isSeenIn(*each))
            line.drawIn(*each);
    return true;
}

bool ZrGiContextImp::text(const ZrGePoint3d& position, const ZrGeVector3d& normal,
                          const ZrGeVector3d& direction, const wchar_t* text, int length, bool raw,
                          const ZrGiTextStyle& style)
{
    // The result says whether to stop, not whether something was drawn: a text that is null, empty
    // or without a loaded style gives false, and the drawing goes on.
    if (!text || length == 0 || regenAbort() || !(style.load(database()) & 1))
        return regenAbort();
    noteMissingLetters(*this, text, length, style);
    noteDrawnFont(*this, *style.fonts());
    const WholeLines whole(*this);
    const TextShownWhole shown;
    const ZrGeMatrix3d frame = frameOf(position, normal, direction, style);
    if (database() && database()->qtextmode()) {
        const Corners box = quickBox(frame, text, length, raw, style.textSize());
        // Closed, as the four corners don't repeat the first one.
        return polyline(static_cast<unsigned>(box.size()), box.data(), &normal, true, -1);
    }
    const bool isShown = isTakenWhole() && ZrDisplay::curDisplay();
    if (isShown && !style.fonts()->font)
        if (ZrFontHandle* const font = letterFontFor(text, length, style)) {
            const Primitive primitive(*this);
            // Nothing is pushed onto mp on this way, so the model transform is multiplied in here
            // to get world corners.
            writeInLetters(toMatrix(mp) * frame, text, length, raw, style, font, false);
            return regenAbort();
        }
    if (!style.fonts()->font && drawWithPen(position, normal, direction, text, length, style))
        return regenAbort();
    // No return follows: the unseen words come in addition, and the strokes are still drawn below.
    if (isShown && !style.fonts()->font && writesHiddenText()) {
        const Primitive primitive(*this);
        ZrFontHandle* const font = ZrDisplay::curDisplay()->LoadFont({L"Arial"}, 1, nullptr, nullptr);
        writeInLetters(toMatrix(mp) * frame, text, length, raw, style, font, true);
    }
    // Letters become faces only without thickness, and in a plot only with TEXTFILL on, since the
    // outlines are filled.
    const bool isAmongFaces = ZrDisplay::curDisplay() && areLettersFaces() && m->traits.thickness() == 0 &&
                              !(inPlot() && !prefs().TEXTFILL);
    // Also the way for outline fonts when the output takes neither letters nor faces made of them.
    if (!style.fonts()->font || !(isShown || isAmongFaces))
        return zrdbDrawTextAsStrokes(m->worldDraw.geometry(), position, normal, direction, text, length, raw,
                                     style);
    const Primitive primitive(*this);
    // While this lives, mp leads from the text's frame to the world. drawLetters() and what it
    // calls rely on it for the box and the outlines.
    const ModelTransform pushed(toFlagmat(frame));
    drawLetters(text, length, raw, style);
    return regenAbort();
}
