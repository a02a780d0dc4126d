/*
 * Turns lines, polylines, fills, ellipses, hatches, images and texts into calls on the current
 * display, one primitive and one viewport at a time. Each taker fetches the shared output state
 * and returns early if isSeen refuses the viewport, so what isn't seen neither reaches the display
 * nor raises the vector count. Otherwise it raises the count, asks penIn for the look that holds
 * in this viewport, and calls the Add method that fits. Vectors, paths and pen texts pass their
 * line attributes through lineOf, which works in the state of the object; fills, ellipses and
 * hatches take the line of the look as it is.
 */
#include "regeneration/takers.h"

#include <algorithm>
#include <cmath>

#include "display/ZrDisplay.h"
#include "drawcontext/viewport_styles.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "gi/lineweight.h"
#include "graphics/fills.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/fading.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "runtime/units.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// False: nobody sees it there. What lies over the drawing is on no layer.
bool isSeen(const ZrRfSubsData& state, ZrViewport& viewport)
{
    // The mark isUnseen counts in the main mode only: in other modes the object is still drawn. A
    // viewport with a negative index has no place in the display, and is refused before its layers
    // are asked.
    return (!state.isUnseen || state.mode != kMainMode) && viewport.index() >= 0 &&
           state.isSeenIn(viewport) && !viewport.isLayerFrozen(state.layer) && !viewport.regen2dDisable();
}

// The colour is a copy, since it may be faded for this object, but the look is only referred to.
// It stays with the context or its style cache, so a pen is for immediate use and not for keeping.
struct Pen {
    ComplexColor colour;
    const OutputLook& look;
};

Pen penIn(const ZrRfSubsData& state, const ZrViewport& viewport)
{
    // Without styles the look is the same in all viewports, and the colour in the state holds.
    // With styles the look comes from the cache for this viewport, and only the colour needs a
    // decision.
    const ZrGiContextImp& context = regenContext();
    if (!context.useStyles())
        return {state.colour, context.traits().look()};
    const OutputLook& look = context.activeAttributesFromStyleCache(viewport);
    const OutputLook& own = context.traits().look();
    // The colour of the state stays where the style changes nothing, or where the object is in the
    // style's colour already and the viewport recolours it. The rest of the look still comes from
    // the style.
    if (look.colour == own.colour || (state.isInColourOfStyle && isRecolouredIn(viewport, own)))
        return {state.colour, look};
    // The style's colour replaces the one in the state, and with it whatever was done to that one
    // for this object. So the fading is applied again here, except for a plotter.
    ComplexColor colour = look.colour;
    if (!drawsForPlotter)
        fadeLikeObject(state, colour);
    return {colour, look};
}

std::uint32_t widthOfBorder(int pixels)
{
    // On the screen the width stays in pixels, marked by the flag pointSize. It is added without a
    // mask, so it must stay below the flag bits. For a plotter it becomes a lineweight in
    // hundredths of a millimeter, then the nearest one that exists, as its index: 3 pixels of
    // 1/100 inch are 0.03 * 2540 = 76.2, so 76 is looked up.
    constexpr double hundredths = 100 * zr::inch; // of a millimeter
    if (!drawsForPlotter)
        return VrelLineAttributes::pointSize | static_cast<std::uint32_t>(pixels);
    const int weight = static_cast<int>(std::lround(pixels * inchesOfPixel * hundredths));
    return ZrGiLineAttrUtils::zrgiLineWeightToIndex(zrgiNearestLineWeight(weight));
}

// The order of the steps matters: a border width replaces the whole word, with whatever was
// settled above it, while line ends and the flags for paths and borders are added to the result
// and so hold for borders too.
VrelLineAttributes lineOf(const ZrRfSubsData& state, const OutputLook& look, bool isDot)
{
    VrelLineAttributes line = look.line;
    if (state.isLoose) // nothing lies on a layer there, which could tell the weight
        line.word &= ~VrelLineAttributes::weightByLayer;
    // A picked point shows larger.
    if (isDot && look.pointSize > 0 && !(look.line.word & VrelLineAttributes::customWeight))
        line.word = (look.line.word & ~0xDFu) | (static_cast<unsigned>(look.pointSize) & 31) |
                    VrelLineAttributes::pointSize;
    if (state.borderWidth)
        line.word = widthOfBorder(state.borderWidth);
    // Ends are filled in only where the look has none of its own. A dot has no direction, so it
    // gets none. RoundThenButt is expressed by a flag of its own, the others as an end style with
    // round joins.
    if (!isDot && line.endStyle() == 0)
        line.word |= state.ends == LineEnd::RoundThenButt
                         ? VrelLineAttributes::flatAtEnd
                         : VrelLineAttributes::with(0, state.ends, LineJoin::Round).word;
    if (state.isUndashedPath)
        line.word |= VrelLineAttributes::undashedPath;
    if (state.isPlainBorder)
        line.word |= VrelLineAttributes::onlyHighlighted;
    return line;
}
} // namespace

void rfvtakeVec(const spoint& v, ZrViewport& viewport)
{
    // The state is taken by reference: the count raised below is the one that the following
    // primitives go on with.
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    ++state.vectorCount;
    const auto& [colour, look] = penIn(state, viewport);
    // Both ends are compared as they are given: a vector from (5, 7) to (5, 7) is a dot, and
    // lineOf may then give it the point size instead of a line's ends.
    const bool isDot = v.x1 == v.x2 && v.y1 == v.y2;
    ZrDisplay::curDisplay()->AddVector(viewport.index(), v.x1, v.y1, v.x2, v.y2, colour, state.mode,
                                       lineOf(state, look, isDot), VrelLineType::None, look.transparency);
}

void rfvtakePath(const std::vector<int>& xy, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    // The numbers are x and y in turn, and a path counts as the vectors between its points: 10
    // numbers are 5 points and 4 vectors.
    const int count = static_cast<int>(xy.size() / 2);
    state.vectorCount += count - 1;
    const auto& [colour, look] = penIn(state, viewport);
    constexpr bool isDot = false;
    ZrDisplay::curDisplay()->AddPolyline(viewport.index(), count, xy.data(), colour, state.mode,
                                         lineOf(state, look, isDot), look.transparency);
}

void rfvtakeFill(const int* xy, int count, ZrViewport& viewport)
{
    // Two points enclose nothing, so such a fill is dropped before it is counted. The count is in
    // points: xy holds twice as many numbers.
    constexpr int fewest = 3;
    ZrRfSubsData& state = outputState();
    if (count < fewest || !isSeen(state, viewport))
        return;
    ++state.vectorCount;
    const auto& [colour, look] = penIn(state, viewport);
    ZrDisplay::curDisplay()->AddFillRegion(viewport.index(), count, xy, colour, state.mode, look.line,
                                           look.transparency);
}

void rfvtakeArc(int cx, int cy, int rx, int ry, double start, double end, double rotation, bool filled,
                ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    ++state.vectorCount;
    const auto& [colour, look] = penIn(state, viewport);
    ZrDisplay::curDisplay()->AddEllipse(viewport.index(), cx, cy, rx, ry, start, end, rotation, filled,
                                        colour, state.mode, look.line, look.transparency, VrelLineType::None);
}

// Takes the definition over in any case: where the viewport doesn't show it, it is destroyed on
// return.
void rfvtakeArea(std::unique_ptr<VrelFillDefinition> area, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    ++state.vectorCount;
    const auto& [colour, look] = penIn(state, viewport);
    // The pen's colour has been settled by penIn, but a gradient carries colours of its own that
    // penIn doesn't know. Each is faded like the object, in place, which is possible because the
    // definition belongs to this function until it is released below.
    if (auto* const gradient = dynamic_cast<VrelGradientFillDefinition*>(area.get()))
        for (std::uint32_t& word : gradient->colours) {
            ComplexColor own(word);
            fadeLikeObject(state, own);
            word = own.word;
        }
    // From here on the display has the bare pointer, and nothing here frees it any more.
    ZrDisplay::curDisplay()->AddHatch(viewport.index(), area.release(), 0, colour, state.mode, look.line,
                                      look.transparency);
}

void rfvtakeGradient(const int* xy, const ComplexColor* colours, int count, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    ++state.vectorCount;
    // Each corner brings its colour, so of the pen only the transparency is used. The colours go
    // on unchanged: whoever calls this has to fade them.
    ZrDisplay::curDisplay()->AddGradient(viewport.index(), count, xy, colours, state.mode,
                                         penIn(state, viewport).look.transparency);
}

void rfvtakeTransparentImage(const ZrGiImageBGRA32& image, const std::array<double, 8>& corners,
                             int transparencyMode, bool isSmooth, const ImageContours& contours,
                             ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    constexpr int cornerCount = 4, wordCount = 17;
    // The four corners fill the first 8 words as x and y in turn, rounded to whole units. The
    // other 9 stay zero, so the display never reads chance values there.
    std::int64_t words[wordCount] = {};
    std::transform(corners.begin(), corners.end(), words, [](double unit) { return std::llround(unit); });
    ++state.vectorCount;
    ZrDisplay& display = *ZrDisplay::curDisplay();
    const VrelTransparency transparency = penIn(state, viewport).look.transparency;
    const auto count = static_cast<int>(contours.counts.size());
    // Shared pixels aren't altered for one object, so the strength of its fading goes along with
    // them. The other way passes the pixels with their size and the transparency mode, but no
    // strength.
    if (image.shared()) // others show faces, whose colours are paler already
        display.AddSharedImage(viewport.index(), words, cornerCount, image.shared(), state.mode, isSmooth,
                               transparency, strengthOf(state), count, contours.counts.data(),
                               contours.xy.data());
    else
        display.AddLgscImage(viewport.index(), words, cornerCount, static_cast<int>(image.width()),
                             static_cast<int>(image.height()), image.image(), state.mode, transparencyMode,
                             isSmooth, transparency, count, contours.counts.data(), contours.xy.data());
}

void rfvtakeText(const TextInfo& text, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    ++state.vectorCount;
    const auto& [colour, look] = penIn(state, viewport);
    ZrDisplay::curDisplay()->AddText(viewport.index(), text, colour, state.mode, look.transparency);
}

void rfvtakePenText(const zr::PenText& text, int vectors, ZrViewport& viewport)
{
    ZrRfSubsData& state = outputState();
    if (!isSeen(state, viewport))
        return;
    // The display gets one item, but it counts as the number of vectors that the caller gives,
    // since the text stands for that many strokes.
    state.vectorCount += vectors;
    const auto& [colour, look] = penIn(state, viewport);
    constexpr bool isDot = false;
    ZrDisplay::curDisplay()->AddPenText(viewport.index(), text, colour, state.mode,
                                        lineOf(state, look, isDot), look.transparency);
}
