/*
 * Plain functions through which other modules reach the current display and viewport. Those that
 * need one look it up at each call and, if there is none, do nothing or answer an empty value.
 * What lasts between calls lies mainly in the document's globals, the output state, the viewport
 * or the application's defaults; zredSkipImageUpdate alone keeps a flag of its own. The border
 * functions share one helper, and a highlighted window is a picture kept with the document until
 * it is replaced or taken away.
 */
#include "modules/graphics/display_services.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "display/display_segments.h"
#include "display/display_services.h"
#include "display/frame_rate.h"
#include "display/private/display_members.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocManager.h"
#include "gi/colour.h"
#include "modules/graphics/trace_fading.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "regeneration/linetypes.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/space_segments.h"
#include "settings/application_defaults.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewaids/static_window.h"
#include "viewaids/ucs_icon.h"
#include "viewaids/viewport_colours.h"
#include "viewaids/window_border.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ui_elements.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

ZrDisplay* getCurDisplay()
{
    return ZrDisplay::curDisplay();
}

void zredImmediateUpdateDisplay()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->immediateUpdateDisplay();
}

void zrediDimDisplayAll(bool dim)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // XFADECTL is a percentage to take away: 70 gives 1 - 70 / 100.0 = 0.3, and undimming passes
    // 1. The 100.0 matters, as a division of whole numbers would give 0 for values below 100.
    display->DimDisplay(dim ? 1 - getSysVarInt(L"XFADECTL") / 100.0 : 1);
    display->UpdateDisplay();
}

void zredHideViewport(int number)
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->HideViewport(number);
}

void zredShowViewport(int number)
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->ShowViewport(number);
}

void zredRemoveSegment(Vrel::Segment segment)
{
    zredHideSegment(segment);
}

Vrel::Segment zredInsertVrelOwnerDraw(int viewport, Vrel::OwnerDraw* object, const int* corner,
                                      const int* opposite)
{
    constexpr std::int64_t noObject = 0;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    // Without a display the object is left untouched, so it still belongs to the caller.
    if (!display)
        return 0;
    // The object has to be added between OpenSegment and CloseSegment, both with kMainMode; the
    // segment to answer comes from the closing call.
    display->OpenSegment(noObject, kMainMode, 0, 1, SegmentHints::Entity);
    display->AddOwnerDraw(display->getIndexFromVpNumber(viewport), corner[0], corner[1], opposite[0],
                          opposite[1], object, kMainMode, {});
    return display->CloseSegment(kMainMode);
}

void zredLayerDisplayVisibility(ZrDbObjectId layer, bool visible)
{
    if (!ZrDisplay::curDisplay() || layer.isNull())
        return;
    // Changes go by the layer's index in the cache, not by its id. The weight index is passed on
    // as the cache has it, so that only the visibility differs.
    const int index = layerCache().indexOf(layer);
    LayerChanges changes;
    changes.set(index, visible ? LayerChanges::Visible : LayerChanges::Hidden,
                layerCache()[index].weightIndex);
    SegmentChangeLayers(changes, kMainMode);
}

bool zredGetCurrentEntityColor(ZrCmEntityColor& colour)
{
    // color is read only once document globals are known to exist; otherwise the argument keeps
    // its value.
    if (!GetDocGlobals())
        return false;
    colour.setRGBM(color.word);
    return true;
}

bool zredSetCurrentEntityColor(const ZrCmEntityColor& colour)
{
    if (!GetDocGlobals())
        return false;
    color = ComplexColor(colour.getRGBM());
    return true;
}

static ZrCmColor colourOf(unsigned property)
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? ZrCmColor(entityColourFor(*viewport, property)) : ZrCmColor();
}

ZrCmColor getDynamicDimensionColor()
{
    return colourOf(InterfaceColour::ModelSize);
}

ZrCmColor getRubberBandColor()
{
    return colourOf(InterfaceColour::ModelRubberBand);
}

bool hasClippedViews()
{
    return std::ranges::any_of(generationList(), [](const ZrViewport* each) { return each->isVPClipped(); });
}

ZrViewportContextColors* zrInternalGetCurrentViewportContextColors()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? &viewport->contextColors() : nullptr;
}

bool zrediHwAccelerationAvailable()
{
    return false; // pictures are made in memory
}

void zredSkipImageUpdate(bool skip, bool redraw)
{
    static bool skips = false;
    // The static flag starts as false, and a call that repeats the last value ends here, whatever
    // redraw says: after (true, false), a call with (true, true) draws nothing.
    if (std::exchange(skips, skip) == skip)
        return;
    // Goes through the open documents, not just the current one, and passes over those that have
    // no display.
    for (const ZrApDocImpDocument* const document : ZrApDocImpManager::zrDocMgrObj()->documents())
        if (const ZrRgDoc* const shown = document->rgDoc(); shown && shown->display())
            shown->display()->display()->SetSkipImageDrawing(skip);
    if (ZrDisplay* const display = ZrDisplay::curDisplay(); display && redraw)
        display->UpdateDisplay();
}

Vrel* zredCurVrelObj()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->display() : nullptr;
}

void zredRedrawScreenBounded(int x1, int y1, int x2, int y2)
{
    const ZrViewport* const viewport = GetCurVP();
    if (viewport && viewport->display())
        viewport->display()->RedrawScreenBounded(x1, y1, x2, y2);
}

ZrRgService* zrRgServicePtr()
{
    return &ZrRgService::instance();
}

int numQueuedForGraphicsUpdate()
{
    // No display counts as an empty queue.
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return display ? display->regenQueueCount() : 0;
}

unsigned set_palette(unsigned handle)
{
    // The handle comes back unchanged whether or not a viewport could store it, so the answer says
    // nothing about success.
    if (ZrViewport* const viewport = GetCurVP())
        viewport->settings().paletteHandle = handle;
    return handle;
}

unsigned zrediGetDimState()
{
    return outputState().dimState;
}

void zrediSetDimState(unsigned state)
{
    outputState().dimState = state;
}

bool zrediRefEditTraceFadeCtl(unsigned char& percent)
{
    // Written in both cases, so a caller never reads an old value after false.
    percent = zrediInTraceEdit() ? zrediGetTraceFadeCtl() : 0;
    return zrediInTraceEdit();
}

bool qanyrgpend()
{
    return regenerationState().pending;
}

bool plotting()
{
    return inPlot(); // those of other processes draw nothing here
}

namespace
{
// As the settings keep colours.
ZrString textOf(const ZrCmColor& colour)
{
    // RGB 0, 127, 255 becomes "0,127,255"; another colour becomes its index alone, such as "1".
    return colour.isByRGB() ? ZrString::format(L"%d,%d,%d", colour.red(), colour.green(), colour.blue())
                            : ZrString::format(L"%d", colour.colorIndex());
}

constexpr ZrCmEntityColor usualColour(0, 127, 255);

// Kept as a part of the document's globals. It owns the picture, so resetting the pointer destroys
// it.
struct StaticWindow {
    std::unique_ptr<OverlayPicture> picture;
};
} // namespace

unsigned zredGetVpOvrBackgColorValue()
{
    return ZrApAppImp::theApp()->getDefaults()->GetVpOvrBackgColorValue();
}

unsigned zredGetXrefOvrBackgColorValue()
{
    return ZrApAppImp::theApp()->getDefaults()->GetXrefOvrBackgColorValue();
}

void zredSetVpOvrBackgColor(const ZrCmColor& colour)
{
    ZrApAppImp::theApp()->getDefaults()->SetVpOvrBackgColorAsString(textOf(colour));
}

void zredSetXrefOvrBackgColor(const ZrCmColor& colour)
{
    ZrApAppImp::theApp()->getDefaults()->SetXrefOvrBackgColorAsString(textOf(colour));
}

bool zredDisplayBorder(bool on)
{
    return showWindowBorder(on, usualColour);
}

bool zrediEnableBorder(const ZrCmEntityColor& colour)
{
    return showWindowBorder(true, colour);
}

bool zrediDisableBorder()
{
    return showWindowBorder(false, usualColour);
}

int zredHighlightStaticWindow(int viewportNumber, const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    constexpr int noViewport = 3;
    // The old window goes first, even if the number then matches no viewport; a call that answers
    // 3 therefore leaves nothing highlighted.
    zredDehighlightStaticWindow();
    ZrViewport* const viewport = findvport(viewportNumber);
    if (!viewport)
        return noViewport;
    // show() is given no viewport, so the one found is made current beforehand; the override lasts
    // until the function returns.
    const OverrideCurrentVp current(viewport);
    auto& picture = GetDocGlobals()->part<StaticWindow>().picture;
    picture = std::make_unique<OverlayPicture>(kTransientAmongObjects);
    picture->show(shadeAround(from, to));
    return 0;
}

int zredDehighlightStaticWindow()
{
    // Without document globals there is nothing to take away, and the answer is 0 all the same.
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->part<StaticWindow>().picture.reset();
    return 0;
}
