/*
 * Services over whatever display, viewport, view and document are current at the moment of the
 * call. The functions look these up afresh and, where there is none, do nothing or give false or
 * 0. Display calls go straight to the current display, the entity colour to the document's
 * globals, and the override colours to the application's defaults, which take them as text made by
 * textOf.
 */
#include "commands/display_services.h"

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandline/command_line.h"
#include "commands/CCmdThroat.h"
#include "display/ZrDisplay.h"
#include "gi/colour.h"
#include "graphics/window.h"
#include "regeneration/layer_colours.h"
#include "regeneration/space_segments.h"
#include "runtime/ZrPoint.h"
#include "selection/pick_first.h"
#include "settings/application_defaults.h"
#include "variables/system_variables.h"
#include "view/ZrApViewImp.h"
#include "viewaids/ZrCursor.h"
#include "viewports/ZrViewport.h"
#include "winemu/messages.h"

namespace
{
CZrAppDefaults& defaults()
{
    return *ZrApAppImp::theApp()->getDefaults();
}

// As the settings keep colours.
ZrString textOf(const ZrCmColor& colour)
{
    // Red 255, green 128, blue 0 becomes "255,128,0"; a colour with index 3 becomes "3". Whatever
    // isn't RGB is written by its index.
    return colour.isByRGB() ? ZrString::format(L"%d,%d,%d", colour.red(), colour.green(), colour.blue())
                            : ZrString::format(L"%d", colour.colorIndex());
}

void showTextWindow(bool shown)
{
    constexpr int hide = 0, show = 5; // as ShowWindow has them
    // There may be no manager, or a manager without a text window; in both cases nothing is shown
    // or hidden.
    const ZrApCommandLineManager* const manager = ZrApCommandLineManager::current();
    if (auto* const window = manager ? manager->textWindow() : nullptr)
        window->show(shown ? show : hide);
}
} // namespace

void zredUpdateDisplay()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->ForceUpdateDisplay(false);
}

void zredImmediateUpdateDisplay()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->immediateUpdateDisplay();
}

void zrediDimDisplayAll(bool dim)
{
    constexpr int usual = 50;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // The share of full brightness: XFADECTL at 70 gives 1 - 0.7 = 0.3, and 1 puts the full
    // display back. The division is by 100.0, since integers would cut the fraction off.
    display->DimDisplay(dim ? 1 - getSysVarInt(L"XFADECTL", usual) / 100.0 : 1);
    display->UpdateDisplay();
}

void zredUpdateDisplayNoForce()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->UpdateDisplay();
}

bool zredUpdateDisplayPause(bool pause)
{
    ZrDisplay* display = ZrDisplay::curDisplay();
    // False also comes back when there is no display, so a caller can't tell the two apart by this
    // result.
    return display && display->suppressUpdateDisplay(pause);
}

bool zredIsUpdateDisplayPaused()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return display && display->isSuppressUpdateDisplay();
}

void zredLayerDisplayVisibility(ZrDbObjectId layer, bool visible)
{
    if (!ZrDisplay::curDisplay() || layer.isNull())
        return;
    const int index = layerCache().indexOf(layer);
    LayerChanges changes;
    // A change carries visibility and line weight together. The weight the layer has now is handed
    // in again, so that only the visibility differs.
    changes.set(index, visible ? LayerChanges::Visible : LayerChanges::Hidden,
                layerCache()[index].weightIndex);
    SegmentChangeLayers(changes, kMainMode);
}

bool zredGetCurrentEntityColor(ZrCmEntityColor& colour)
{
    if (!GetDocGlobals())
        return false;
    // The current colour is held as a bare index, so what comes out is a colour by index.
    colour.setColorIndex(static_cast<short>(color));
    return true;
}

bool zredSetCurrentEntityColor(const ZrCmEntityColor& colour)
{
    if (!GetDocGlobals())
        return false;
    color = colour.colorIndex();
    return true;
}

void gotext()
{
    showTextWindow(true);
}

void gograph()
{
    showTextWindow(false);
}

void zredUpdateCursor()
{
    // The value of WM_MOUSEMOVE. A move to the place where the pointer already is makes the throat
    // deal with the pointer again, though the user hasn't touched the mouse.
    constexpr unsigned mouseMove = 512;
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    CCmdThroat* const throat = GetActiveCmdThroat();
    POINT place;
    if (!view || !throat || !GetCursorPos(&place))
        return;
    // GetCursorPos answers in screen coordinates, while the throat is given those of the view.
    const ZrPoint<int> inView = view->screenToClient({place.x, place.y});
    throat->stuff_mouse(mouseMove, 0, inView.x, inView.y, 0);
}

void zredClearCursor()
{
    if (ZrCursor* const cursor = currentCursor())
        cursor->clear();
}

void zrediUpdateSelectedEntityGrips()
{
    pickfirst(PickFirst::Mark, nullptr, nullptr);
    // Comes after the marking, so that the screen shows what the marking has changed.
    zredUpdateDisplay();
}

// Colours

unsigned zredGetCurrentVPBackgroundColor()
{
    const ZrViewport* const viewport = GetCurVP();
    // 0 also stands for "no viewport", so it is no proof of a background of that value.
    return viewport ? viewport->backgroundColor() : 0;
}

unsigned zredGetVpOvrBackgColorValue()
{
    return defaults().GetVpOvrBackgColorValue();
}

unsigned zredGetXrefOvrBackgColorValue()
{
    return defaults().GetXrefOvrBackgColorValue();
}

ZrCmColor zredGetVpOvrBackgColor()
{
    return defaults().GetVpOvrBackgColor();
}

ZrCmColor zredGetXrefOvrBackgColor()
{
    return defaults().GetXrefOvrBackgColor();
}

void zredSetVpOvrBackgColor(const ZrCmColor& colour)
{
    // Written as text but read back as a colour by the getter above, so the text has to keep the
    // form that textOf gives it.
    defaults().SetVpOvrBackgColorAsString(textOf(colour));
}

void zredSetXrefOvrBackgColor(const ZrCmColor& colour)
{
    defaults().SetXrefOvrBackgColorAsString(textOf(colour));
}

float zredGetDpiScalingValue()
{
    return 1; // the host's window has one pixel for each that the user sees
}
