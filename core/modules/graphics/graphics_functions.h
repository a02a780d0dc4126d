// Views, pictures and notices of graphics, for modules. Viewports go by their window numbers (CVPORT).
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "database/ZrDbUcsPlane.h"
#include "geometry/points.h"
#include "gi/lineweight.h"
#include "gi/ZrGiTransientManager.h"
#include "graphics/words.h"
#include "spaceviews/SpaceLines.h"

class ZrGiCommonDraw;
class ZrGiImageBGRA32;
class ZrGiSubEntityTraits;
class ZrGiViewportDraw;
class ZrGiWorldDraw;
class ZrGsGraphicsKernel;
struct ZrViewParameters;

// Views

ZrGsView* zrgsGetCurrentZrGsView(int viewport); // null: it is flat
ZrGsView* zrgsGetCurrent3dZrGsView(int viewport);
ZrGsView* zrgsObtainZrGsView(int viewport); // made now if there is none
// In which transients of that place lie there. Null: the viewport is flat.
ZrGsModel* zrgsGetGsModel(ZrGiTransientDrawingMode mode, int order, int viewport);
bool zrgsGetActiveGraphicsKernels(std::vector<ZrGsGraphicsKernel*>& kernels); // of all that is on the screen

// Between a viewport and its view, or any other one. False: there is no such viewport, or its view is just
// being set.
bool zrgsGetViewParameters(int viewport, ZrGsView* view);
bool zrgsSetViewParameters(int viewport, const ZrGsView* view);
bool zredIsZrGsViewBeingSet(const ZrGsView* view);
bool zrgsSetView2D(int viewport);
bool zrgsGetLensLength(int viewport, double& millimetres);
bool zrgsSetLensLength(int viewport, double millimetres);
bool zrgsGetOrthoViewParameters(int viewport, ZrDb::OrthographicView side, ZrGeVector3d& direction,
                                ZrGeVector3d& up);
void zrgsWriteViewToUndoController(int viewport); // the one that is seen can be had back
// All of the model from above its corner, for a window like the view's. False: that one has no size.
bool zrgsGetDefaultHomeView(const ZrGsView* view, ZrViewParameters& home);
bool IsViewportRelevantCommand(const wchar_t* name); // viewports may be others when it has run

// Whether a flat viewport could show a view without being drawn anew.
class ZrGs2DViewLimitManager
{
public:
    virtual ~ZrGs2DViewLimitManager() = default;
    virtual bool testView(const ZrGePoint3d& centre, double height) const = 0;
};
std::unique_ptr<ZrGs2DViewLimitManager> zrgsCreate2DViewLimitManager(int viewport);

// What the current viewport can show without being drawn anew: opposite corners, in display coordinates.
void zrgsReComputeVS(ZrGePoint3d* min, ZrGePoint3d* max);

// Screen and pictures

void zrgsSendNeedsResize(); // drawings fit themselves to their windows again
// Called after each part of the current drawing's window that was painted anew, with its corners in pixels, y
// up. Null ends that. False: nobody watches the window.
using CustomUpdateMethod = void (*)(void* data, int x1, int y1, int x2, int y2);
bool zrgsSetCustomUpdateMethod(CustomUpdateMethod method, void* data);
bool zrgsGetDisplayInfo(int& width, int& height, int& dotsPerInchX, int& dotsPerInchY);
bool zrgsGetViewportInfo(int viewport, int& left, int& bottom, int& right, int& top); // pixels, y up
void zrgsRedrawShortTermGraphics(int x1, int y1, int x2, int y2);
bool zrgsRemoveAnonymousGraphics(int viewport); // 0: of all
bool regenInProgress();

// Over the drawing, until the view changes or they are taken away with the anonymous graphics. Pixels of the
// viewport, y up: the upper left corner.
bool zrgsDisplayImage(int viewport, int x, int y, const ZrGiImageBGRA32& image);
bool zrgsDisplayRenderImage(int viewport, int x, int y, const ZrGiImageBGRA32& image); // over the others

class ZrGsScreenShot // of a viewport, without what lies over its drawing
{
public:
    virtual ~ZrGsScreenShot() = default;
    virtual bool getSize(int& width, int& height, int& depth) const = 0; // bits of a pixel
    virtual const void* getScanline(int x, int y) const = 0; // from there on; row 0 is the topmost
};
std::unique_ptr<ZrGsScreenShot> zrgsGetScreenShot(int viewport); // null: nothing can be seen there

// The strokes that show an object there, hidden ones too. None: it can't be opened, or isn't seen.
std::vector<SpaceLine> RecordGeometryData(ZrDbObjectId object, int viewport);

// Whether a view of that kernel on the screen shows it: then it has to live on.
bool zrgsDrawableCached(const ZrGsGraphicsKernel* kernel, ZrGiDrawable* drawable);
// What a view shows of them has changed. False: no view shows them.
bool zrgsDrawableModified(ZrGiDrawable* drawable, ZrGiDrawable* parent);
bool zrgsDrawableErased(ZrGiDrawable* drawable, ZrGiDrawable* parent);

// While an object draws itself

ZrGsView* zrgsViewViewport(const ZrGiViewportDraw* draw); // for which it does; null: the viewport is flat
// What it lies in, the outermost first, and itself. Empty: that isn't how it is drawn.
std::vector<ZrGiDrawable*> zrgsGetDrawablePath(ZrGiCommonDraw& draw);

// All strokes have that number when they are picked, or, while it isn't active, their own. They nest. 0.
int zrgiImpPushMarkerOverride(ZrGiSubEntityTraits& traits, bool isActive, long long marker);
int zrgiImpPopMarkerOverride(ZrGiSubEntityTraits& traits);
int zrgiImpClearMarkerOverride(ZrGiSubEntityTraits& traits); // of all
ZrDb::LineWeight zrgiLayerLineWeight(ZrDbObjectId layer);    // 0: it can't be opened
