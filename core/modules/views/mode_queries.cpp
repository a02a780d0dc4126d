/*
 * Answers questions about drafting modes, the picture in the current viewport and the space the
 * user works in, and offers a few switches for them. Answers are read anew from variables,
 * viewport settings and document globals; nothing is kept here. Mode queries take a missing
 * viewport or document as off, but the getScreen functions follow GetCurVP() without a test and
 * need a current viewport. isPolarModeOn can also write a variable.
 */
#include "modules/views/mode_queries.h"

#include <climits>
#include <numbers>

#include "application/current_drawing.h"
#include "application/private/doc_globals_state.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/hidden_originals.h"
#include "input/CZrCoreInput.h"
#include "input/private/RawInput.h"
#include "regeneration/extents.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "snapping/message_names.h"
#include "snapping/mode_queries.h"
#include "snapping/snap_modes.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/graphics_view.h"
#include "viewports/space_switch.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// The two share one variable, so test them bit by bit: at 24 both are on, at 16 just object
// tracking.
constexpr int polarTracking = 0x8, objectTracking = 0x10; // of DIZUDIVE

bool hasBit(const wchar_t* variable, int bit)
{
    return getSysVarInt(variable, 0) & bit;
}

const ViewportSettings* currentSettings()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? &viewport->settings() : nullptr;
}

// The caller must know that there is a current viewport. The reference points into its scale.
const DisplayRect& shownArea()
{
    return GetCurVP()->scale().window;
}

} // namespace

int isSnapModeOn()
{
    const ViewportSettings* const settings = currentSettings();
    return settings && settings->snapOn;
}
int isGridModeOn()
{
    const ViewportSettings* const settings = currentSettings();
    return settings && settings->gridOn;
}
int isOrthoModeOn()
{
    // Polar tracking wins over ortho: with ORTHOMODE 1 and the polar bit set, the answer is 0.
    return hasBit(L"ORTHOMODE", 1) && !hasBit(L"DIZUDIVE", polarTracking);
}

int isPolarModeOn()
{
    const bool isOn = hasBit(L"DIZUDIVE", polarTracking);
    ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    // Both modes can't hold at once, so ortho is switched off here. The lock is the last condition
    // and is therefore taken just when there is something to write, and given back in the same
    // block. If it is refused, ORTHOMODE stays, and the answer is still the polar bit read above.
    if (isOn && hasBit(L"ORTHOMODE", 1) &&
        documents->lockCurDocument(L"ORTHO", ZrAp::kWrite, false, true) == Zorv::eOk) {
        setSysVarInt(L"ORTHOMODE", 0);
        documents->unlockCurDocument();
    }
    return isOn;
}

int isATrackModeOn()
{
    return hasBit(L"DIZUDIVE", objectTracking);
}
int isOsnapModeOn()
{
    const int modes = getSysVarInt(L"OSMODE");
    // The chosen modes stay in the variable while snapping is suspended by a bit of its own, so a
    // value other than 0 is not enough.
    return modes && !(modes & SnapMode::SwitchedOff);
}
int is3DOsnapModeOn()
{
    const int modes = getSysVarInt(L"3DOSMODE");
    // Here bit 1 is the one that suspends: 2 counts as on, 1 and 3 as off.
    return modes && !(modes & 1);
}
int isPickfirstOn()
{
    return getSysVarInt(L"PICKFIRST");
}

int isPaperSpaceOn()
{
    return !InTileMode() && swinddata && swinddata->isPaperspace();
}
int isPerspectiveOn()
{
    const ViewportSettings* const settings = currentSettings();
    return settings && (settings->view.mode & ViewMode::Perspective);
}
int InATransparentCommand()
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    // A count of 1 is an ordinary command; from 2 on, another one runs inside it.
    return globals && globals->commandInProgress() > 1;
}
int isDrawingDirty()
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    return document && document->isModified();
}
int getCoordinatesMode()
{
    return getSysVarInt(L"COORDS");
}

int getCurrentViewportId()
{
    // 0 stands for no current viewport.
    return GetCurVP() ? GetCurVP()->windowNumber() : 0;
}
double getScreenXExtentSize()
{
    // Height times the ratio of the sides: a view 100 high with a ratio of 1.5 is 150 wide.
    return getScreenYExtentSize() * GetCurVP()->settings().aspectRatio;
}
double getScreenXDotSize()
{
    return GetCurVP()->scale().displayPerPixel;
}
double getScreenYDotSize()
{
    // The same value as for x, since pixels count as square.
    return GetCurVP()->scale().displayPerPixel;
}
double getScreenXExtentMin()
{
    return shownArea().xMin;
}
double getScreenXExtentMax()
{
    return shownArea().xMax;
}
double getScreenYExtentMin()
{
    return shownArea().yMin;
}
double getScreenYExtentMax()
{
    return shownArea().yMax;
}

bool GetDwgExtentBox(double* xmin, double* xmax, double* ymin, double* ymax)
{
    s_wnd all;
    // On false the four results stay untouched. Otherwise they come from centre and size: a centre
    // at x = 50 and a width of 20 give 40 and 60.
    if (!GetCurVP() || !windowOfAll(all, 0, *GetCurVP()))
        return false;
    *xmin = all.centre.x - all.width / 2;
    *xmax = all.centre.x + all.width / 2;
    *ymin = all.centre.y - all.height / 2;
    *ymax = all.centre.y + all.height / 2;
    return true;
}

ZrViewport* getCurrentWindow()
{
    return GetCurVP();
}
bool IsAnyVportVisible()
{
    return getNextVisibleViewport();
}

void SwitchToPaperSpace()
{
    enterSheetOfLayout();
}
void RestoreToModelSpace()
{
    if (!enterModel())
        say(Message::NoViewportToEnter);
}

namespace
{
// Sends a key to the code for drafting aids as if it had been typed. Without an active command
// throat nothing happens, and what comes back in the packet is dropped.
void press(wchar_t key)
{
    upacket packet;
    if (GetActiveCmdThroat())
        switchDraftingAid(key, packet);
}
} // namespace

void toggleOsnapMode()
{
    // Control with a letter gives its place in the alphabet; F is the sixth.
    constexpr wchar_t controlF = 6;
    press(controlF);
}

void toggle3DOsnapMode()
{
    // Y is the 25th letter.
    constexpr wchar_t controlY = 25;
    press(controlY);
}

int InTileMode()
{
    return curDwg && isTileModeOn();
}

double getScreenYExtentSize()
{
    return GetCurVP()->settings().view.height;
}

ZrViewport* getNextVisibleViewport()
{
    // The search begins after the current viewport and stops at the end of the list without going
    // round, so null doesn't speak for the current one or those before it.
    ZrViewport* next = GetCurVP() ? GetCurVP()->next() : nullptr;
    while (next && !next->isOnScreen())
        next = next->next();
    return next;
}

double getPolarAng()
{
    // In radians; a quarter turn is taken when the variable gives no value.
    return ZrRxVariablesDictionary::getDouble(L"POLARANG", std::numbers::pi / 2);
}

int zredSetIsoDraftState(int plane)
{
    return zredChangeSnapPair(plane);
}

int getPolarMode()
{
    return ZrRxVariablesDictionary::getInt16(L"POLARMODE");
}

bool zrediInNonTilemodeMSpace()
{
    // True in a layout while the user works in the model through one of its viewports.
    return curDwg && !isTileModeOn() && !workingInPaperSpace();
}

bool zredIs3DOrbitEnabled()
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    return regen && regen->is3dOrbitEnabled();
}

bool is3dKernelSwitch(ZrDbObjectId from, ZrDbObjectId to)
{
    const ZrDbObjectId flat = visualStyleNamed(curDwg, flatVisualStyle);
    // A change from or to the flat style gives false even where the kernels differ, and so does a
    // drawing in which that style isn't found.
    return !flat.isNull() && from != flat && to != flat &&
           ZrGsManager::kernelFor(from) != ZrGsManager::kernelFor(to);
}

bool has2dViewport()
{
    return hasViewport(false);
}

bool has3dViewport()
{
    return hasViewport(true);
}
