#include "regeneration/hidden_lines.h"
#include "regeneration/drawn_with.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbVisualStyle.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocManager.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/face_crossings.h"
#include "regeneration/joined_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/PlotState.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceBackground.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// Over that segment; 0: below all that is there. Answers its own.
Vrel::Segment showOver(Vrel::Segment below, const FacePixels& pixels, const DisplayRect& place,
                       const ZrViewport& viewport)
{
    constexpr int seen = 1;
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.InsertSegmentAfter(below, 0, kMainMode, 0, seen, SegmentHints::Entity);
    addPixels(pixels, place, viewport, kMainMode);
    return display.CloseSegment(kMainMode);
}

// Below all that is there by now.
void showBackground(ZrViewport& viewport)
{
    const SpaceBackground background(viewport);
    if (!background.isOwn())
        return;
    const SeenWindow seen(viewport);
    FacePixels pixels{viewport.pixelWidth(), viewport.pixelHeight(), {}};
    pixels.colours.resize(static_cast<std::size_t>(pixels.width) * static_cast<std::size_t>(pixels.height));
    background.layUnder(pixels, seen);
    viewport.regenMarks().background = showOver(0, pixels, seen.window, viewport);
}

// What no object draws itself: outlines of round ones, and where faces cut each other. Over that segment; 0:
// below all objects. Answers its own.
Vrel::Segment drawOwnLines(ShownFaces& faces, ZrViewport& viewport, Vrel::Segment below)
{
    constexpr int foreground = 7, seen = 1;
    const int colour = faces.look.crossings.value_or(foreground);
    ZrDisplay& display = *ZrDisplay::curDisplay();
    display.InsertSegmentAfter(below, 0, kMainMode, 0, seen, SegmentHints::Entity);
    if (faces.pictures)
        addPixels(faces.pictures->pixels(), faces.pictures->place(), viewport, kMainMode);
    {
        ZrGiContextImp context({.mode = kMainMode});
        const ContextInUse here(context);
        drawOutlines(faces, viewport);
        const JoinedLines joined;
        outputState().colour = ComplexColor::index(colour < FaceLook::ownColour - 1 ? colour : foreground);
        for (const glineseg& each : crossingsOf(std::exchange(faces.faces, {})))
            drawBefore(faces, each, viewport);
    }
    return display.CloseSegment(kMainMode);
}

// A page says how fine its shaded views are.
SeenWindow seenBy(const ZrViewport& viewport, const FaceLook& look)
{
    SeenWindow seen(viewport);
    seen.isDrawnOver = true;
    if (!drawsForPlotter)
        return seen;
    const HowToPlot& how = GetDocGlobals()->part<PlotState>().how();
    seen.pixelOnPaper = seen.pixel * how.stepsPerInch[0] * inchesOfPixel;
    if (!look.fills) { // else the edges within a thin wall would be seen on it
        seen.closeness = SpaceModel::finerOnPaper;
        return seen;
    }
    constexpr double usual = 300;
    seen.pixel *= std::max(how.stepsPerInch[0] / how.facesPerInch, 1.);
    seen.isFine = how.facesPerInch > usual;
    return seen;
}

bool drawWithFaces(ZrViewport& viewport, const FaceLook& look, std::span<ZrViewport* const> drawn)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const std::shared_ptr<SpaceModel> model = SpaceModel::of(viewport, drawn);
    if (!model)
        return false;
    const std::shared_ptr<ShownFaces> faces = facesOf(*model, seenBy(viewport, look), look);
    viewport.regenMarks().faces = faces;
    if (look.fills)
        viewport.regenMarks().ground = showOver(0, faces->pixels(), faces->place(), viewport);
    const AsLinesScope asLines;
    if (!look.fills)
        viewport.regenMarks().ground = drawOwnLines(*faces, viewport, 0);
    showBackground(viewport); // the grid lies between the two
    return ipregen();
}
} // namespace

void showFacesAnew(ShownFaces& faces, ZrViewport& viewport)
{
    Vrel::Segment& shown = viewport.regenMarks().ground;
    const Vrel::Segment before = shown;
    shown = faces.look.fills ? showOver(before, faces.pixels(), faces.place(), viewport)
                             : drawOwnLines(faces, viewport, before);
    ZrDisplay::curDisplay()->RemoveSegment(before, kMainMode, Vrel::kDropHighlight);
}

bool styleHasChanged(ZrViewport& viewport)
{
    const ShownFaces* const faces = viewport.regenMarks().faces.get();
    if (!faces)
        return false;
    const FaceLook& look = faces->look;
    return !(look.style == styleOf(viewport) && look.sun == sunlightIn(viewport)) ||
           (look.style.shadows && look.ground != groundForShadows());
}

ShadeMode shadeModeOf(ZrDbObjectId visualStyle)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> style(visualStyle);
    return shadeModeOf(style ? style->look() : ZrGiVisualStyle());
}

ShadeMode shadeModeOf(const ZrGiVisualStyle& look)
{
    using enum ShadeMode;
    if (!look.faceStyle)
        return look.hidesLines() ? Hidden : Wireframe;
    if (look.lightingQuality)
        return look.edges ? SmoothWithEdges : Smooth;
    return look.edges ? FlatWithEdges : Flat;
}

ShadeMode shadeModeOf(const ZrViewport& viewport)
{
    const auto shown = static_cast<ShadeMode>(viewport.settings().view.renderMode);
    if (!drawsForPlotter)
        return shown;
    switch (viewport.shadePlot()) {
    case ZrDbViewport::kAsDisplayed: return shown;
    case ZrDbViewport::kWireframe: return ShadeMode::Wireframe;
    case ZrDbViewport::kHidden: return ShadeMode::Hidden;
    case ZrDbViewport::kVisualStyle: return shadeModeOf(viewport.shadePlotId());
    default: return ShadeMode::Smooth; // rendered
    }
}

bool drawAsShown()
{
    std::vector<ZrViewport*> plain, withFaces;
    for (ZrViewport* const each : generationViewports()) {
        each->regenMarks().drawnWith = drawnWithNow(*each);
        each->regenMarks().faces = nullptr;
        each->regenMarks().background = 0;
        if (!OnlyViewChanges::isInForce())
            each->regenMarks().lines = {};
        (lookOf(*each).hidesLines ? withFaces : plain).push_back(each);
    }
    if (!plain.empty()) {
        const GenerationListScope drawn(plain);
        if (!ipregen())
            return false;
        for (ZrViewport* const each : plain)
            showBackground(*each);
    }
    for (std::size_t i = 0; i < withFaces.size(); ++i) {
        outputState().joinsKept |= i > 0 || !plain.empty();
        if (!drawWithFaces(*withFaces[i], lookOf(*withFaces[i]), std::span(withFaces).first(i)))
            return false;
    }
    return true;
}

static void drawOnceAs(const FaceLook& look)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const DisableDocumentActivation inFront;
    const GenerationListScope alone(GenerationListScope::Viewports::Current);
    viewport->RecalculateScaling();
    {
        const LookForOnce once(look);
        fullregen();
    }
    viewport->regenMarks().faces = nullptr;     // what is drawn from now on is seen
    viewport->regenMarks().isIncomplete = true; // another view needs other lines
}

void hideLines()
{
    drawOnceAs(FaceLook::of(ShadeMode::Hidden));
}

void shadeFaces()
{
    drawOnceAs(FaceLook::ofShadedEdges());
}
