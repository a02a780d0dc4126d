/*
 * Works out how a viewport's faces and edges are drawn. lookOf starts from the shade mode, lets
 * the visual style override it where lines are hidden, then adds sun, ground and an edge colour
 * that can be seen. While a LookForOnce is alive, lookOf returns its look for whatever viewport is
 * asked about. The resulting FaceLook later turns a face's own colour into a dark and a bright end
 * with coloursOf.
 */
#include "spaceviews/FaceLook.h"

#include <algorithm>
#include <array>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/ZrDbViewport.h"
#include "regeneration/plot_queries.h"
#include "regeneration/PlotState.h"
#include "spaceviews/SeenColours.h"
#include "variables/system_variables.h"
#include "viewports/suns.h"
#include "viewports/ZrViewport.h"

namespace
{
// One look for the whole program. A second LookForOnce would replace it, and the first to end
// clears it, so they must not overlap.
std::optional<FaceLook> lookForOnce;

double diffuseShare()
{
    // A percentage becomes a share: 70 gives 0.7, and values outside 0 to 100 count as the nearer
    // end.
    return std::clamp(getSysVarInt(L"SHADEDIF"), 0, 100) / 100.;
}

} // namespace

FaceLook FaceLook::of(ShadeMode mode)
{
    switch (mode) {
    case ShadeMode::Hidden: {
        FaceLook look{true};
        look.obscuredType = getSysVarInt(L"OBSCUREDLTYPE");
        look.obscuredColour = getSysVarInt(L"OBSCUREDCOLOR");
        look.gap = getSysVarInt(L"HALOGAP");
        // Without the display of intersections the colour stays empty, which means no such lines;
        // 0 would be a colour.
        if (getSysVarInt(L"INTERSECTIONDISPLAY"))
            look.crossings = getSysVarInt(L"INTERSECTIONCOLOR");
        return look;
    }
    // The values go by position: hidesLines, fills, edges, light, isSmooth. A new field between
    // them would shift what follows.
    case ShadeMode::Flat: return {true, true, Edges::None, diffuseShare()};
    case ShadeMode::Smooth: return {true, true, Edges::None, diffuseShare(), true};
    case ShadeMode::FlatWithEdges: return {true, true, Edges::OneColour, diffuseShare()};
    case ShadeMode::SmoothWithEdges: return {true, true, Edges::OneColour, diffuseShare(), true};
    default: return {};
    }
}

FaceLook FaceLook::ofPicturesAlone()
{
    FaceLook look{true, true};
    look.fillsPicturesAlone = true;
    return look;
}

// Faces from warm to cool show their shape without getting dark.
FaceColours FaceLook::coloursOf(std::uint32_t own) const
{
    // The face's own alpha and the look's opacity multiply: 128 with an opacity of 127 gives 63.
    // faceColour replaces the colour but leaves this alpha alone.
    const std::uint32_t alpha = (own >> 24) * opacity / 255 << 24;
    const std::uint32_t colour = faceColour.value_or(own);
    const int red = colour >> 16 & 255, green = colour >> 8 & 255, blue = colour & 255;
    const auto mixed = [=](double share, const std::array<int, 3>& with) {
        const auto part = [=](int channel, std::size_t i) {
            // Without the limit a channel above 255 would spill into its neighbour.
            return static_cast<std::uint32_t>(std::min(255., channel * share + with[i]));
        };
        return alpha | part(red, 0) << 16 | part(green, 1) << 8 | part(blue, 2);
    };
    // This goes before isPale if both are set. A grey of 200 runs from (90, 100, 180), the cool
    // end, to (220, 210, 170), the warm one.
    if (isWarmAndCool)
        return {mixed(0.45, {0, 10, 90}), mixed(0.85, {50, 40, 0})};
    if (isPale) {
        // The weights 3, 6 and 1 add up to 10. Pure red has a grey of 76, of which 22 is added to
        // 0.7 of each channel: (200, 22, 22).
        const int grey = (red * 3 + green * 6 + blue) / 10;
        return {alpha, mixed(0.7, {grey * 3 / 10, grey * 3 / 10, grey * 3 / 10})};
    }
    return {alpha, mixed(1, {})};
}

FaceLook FaceLook::ofShadedEdges()
{
    enum { NoEdges, EdgesOfBackground, EdgesAlone, PlainFaces };
    switch (getSysVarInt(L"SHADEDGE")) {
    case NoEdges: return of(ShadeMode::Flat);
    case EdgesOfBackground: return of(ShadeMode::FlatWithEdges);
    case EdgesAlone: return of(ShadeMode::Hidden);
    // With no share for the direction, faces have an even colour and the edges alone show the
    // shape.
    default: return {true, true, Edges::OneColour, 0};
    }
}

ZrGiVisualStyle styleOf(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> style(viewport.visualStyleId());
    return style ? style->look() : ZrGiVisualStyle();
}

namespace
{
// What the style says itself goes before the drawing's variables.
void followStyle(FaceLook& look, const ZrGiVisualStyle& style)
{
    if (style.obscuredEdges) {
        look.obscuredType = style.obscuredLinetype;
        look.obscuredColour = style.obscuredColor.colorIndex();
    }
    if (style.haloGap)
        look.gap = style.haloGap;
    if (style.intersectionEdges)
        look.crossings = style.intersectionColor.colorIndex();
    enum FaceColorMode { OwnColours, OneColour, Tinted, Pale };
    // Both modes give all faces the style's colour; a tint is not mixed with the face's own.
    if (style.faceColorMode == OneColour || style.faceColorMode == Tinted)
        look.faceColour = style.monoColor.getRGB();
    look.isPale = style.faceColorMode == Pale;
    if (style.faceStyle == 2) {
        look.isWarmAndCool = true;
        look.light = 1;
    }
    // A style that has edges but no colour for them leaves the choice of the shade mode in force.
    if (style.edges && !style.edgeColor.isNone()) {
        look.edges = Edges::OneColour;
        look.edgeColour = style.edgeColor.colorIndex();
    }
    look.edgeWidth = style.edgeWidth > 1 ? style.edgeWidth : 0;
    look.overhang = std::max(style.edgeOverhang, 0);
    look.jitter = std::max(style.edgeJitter, 0);
    // A negative opacity means that the style sets none, so faces stay opaque. 50 gives 127.
    if (style.faceOpacity >= 0)
        look.opacity = static_cast<std::uint32_t>(style.faceOpacity) * 255 / 100;
}

// Edges in the colour of the background stand out on a dark screen. On paper they would be white on white.
FaceLook withSeenEdges(FaceLook look)
{
    constexpr int background = 0, foreground = 7;
    constexpr std::uint32_t middle = 128;
    if (look.edges == Edges::OneColour && look.edgeColour == background) {
        // Green stands for brightness here. A white background has 255, more than 128, so edges
        // change to colour 7; one with a green of 32 keeps them.
        const std::uint32_t colour = SeenColours()(ComplexColor::index(background));
        if ((colour >> 8 & 255) > middle)
            look.edgeColour = foreground;
    }
    return look;
}

// A view that hides lines on the screen does so on paper in the same way.
bool isPlottedOtherwise(const ZrViewport& viewport)
{
    const int way = viewport.shadePlot();
    const bool hides = viewport.settings().view.renderMode == static_cast<int>(ShadeMode::Hidden);
    // When a viewport already hides lines and is to plot hidden, this is false, so that lookOf
    // takes its own visual style and not the one for shade plots.
    return drawsForPlotter && way != ZrDbViewport::kAsDisplayed && !(way == ZrDbViewport::kHidden && hides);
}
} // namespace

FaceLook lookOf(const ZrViewport& viewport)
{
    // Its edges were settled by the constructor, so it is returned as it is, without this
    // viewport's style or sun.
    if (lookForOnce)
        return *lookForOnce;
    constexpr double underSky = 0.7; // its light comes from everywhere
    FaceLook look = FaceLook::of(shadeModeOf(viewport));
    const ZrDbObjectPointer<ZrDbVisualStyle> style(isPlottedOtherwise(viewport) ? viewport.shadePlotId()
                                                                                : viewport.visualStyleId());
    if (drawsForPlotter && look.fills && GetDocGlobals()->part<PlotState>().how().facesPerInch == 0)
        return FaceLook::of(ShadeMode::Wireframe); // a draft
    // A mode that hides no lines isn't changed by the style, though the style is still stored in
    // the look below.
    if (look.hidesLines && style)
        followStyle(look, style->look());
    look.style = style ? style->look() : ZrGiVisualStyle();
    look.ground = groundForShadows();
    look.sun = sunlightIn(viewport);
    // Without sunlight a null id is used and the share stays. With sky light a share of 0.7
    // becomes 0.49, as 0.7 times 0.7.
    if (const ZrDbObjectPointer<ZrDbSun> sun(look.sun ? viewport.sunId() : ZrDbObjectId()); sun)
        look.light *= sun->skyParameters().illumination ? underSky : 1;
    return withSeenEdges(std::move(look));
}

double groundForShadows()
{
    return getSysVarReal(L"SHADOWPLANELOCATION");
}

std::optional<ZrGeVector3d> sunlightIn(const ZrViewport& viewport)
{
    // Default lighting goes before the sun, even where the sun is on.
    if (viewport.isDefaultLightingOn() || !viewport.isSunOn())
        return {};
    return towardsSun(viewport.sunId());
}

LookForOnce::LookForOnce(const FaceLook& look)
{
    lookForOnce = withSeenEdges(look);
}

LookForOnce::~LookForOnce()
{
    lookForOnce.reset();
}

bool LookForOnce::isInForce()
{
    return lookForOnce.has_value();
}
