// Viewports and places in them: their views, their coordinate systems, pixels.
#pragma once

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "imaging/image.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"
#include "viewports/viewport_ucs.h"
#include "window/ZrApViewImp.h"

class CTool;
class ZrDbUcsPlane;
class ZrGeMatrix3d;

Zorv::ErrorStatus zredMspaceModelDoc(); // also into one that shows a documentation of the model

Zorv::ErrorStatus zredGetCurrentUCS(ZrGeMatrix3d& toWorld);
const ZrDbUcsPlane& zrediGetCurUcs(ZrDbUcsPlane& plane);
Zorv::ErrorStatus zredRestorePreviousUCS();

void zrForceCurViewportPerspective();
ZrGsView* zredGetCurGsView(); // null: the viewport is drawn flat
bool zrInternalIsCurVPZoomUndoAvailable();
ZrDbObjectId zrInternalGetCurVPAppliedView();

int zredTransWorldToScreen(long long viewport, const double* world, int* pixel);
int zredTransScreenToWorld(int viewport, const int* logical, double* world);
int zredTransPixelToWorld(int viewport, const int* pixel, double* world);
int zredTransPixelToLocalToWorld(int viewport, const int* pixel, double* world);
int zredVportPixelOrigin(int viewport, int* origin);
bool zredPointOnScreen(ZrGePoint3d user);
int zredLogicalViewSize(int& width, int& height);
void zredGetVportPixelToDisplay(const void* viewport, double& x, double& y);
ZrViewport* zredGetCurVportPixelToDisplay(double& x, double& y);
void zredGetVportScreenToDisplay(const void* viewport, double& x, double& y);
ZrViewport* zredGetCurVportScreenToDisplay(double& x, double& y);
bool zrediPixelToWorld(int x, int y, ZrGePoint3d& world); // rows go up
// To pixels from the lower left corner of the current viewport, or of the one with the number. Z becomes 0.
int zredTranformWorldToLogical(int viewport, ZrGePoint3d& point);
int zredGetWinNum(int x, int y); // of the viewport there; 0: none
// The corner that lies nearest as it is seen; the first of several. 0, or 3 when there are none.
int zredGetVisualNearestVertexOnLineSeg(const ZrArray<ZrGePoint3d>& vertices, const ZrGePoint3d& point,
                                        ZrGePoint3d& nearest, int& index);

// The place of a line that lies nearest as it is seen, and the square of that distance in display units.
// Nothing happens without a viewport.
void zredGetVisualNearestPointFromLineSeg(const ZrGePoint3d& start, const ZrGePoint3d& end,
                                          const ZrGePoint3d& point, ZrGePoint3d& nearest,
                                          double& squaredDistance);

ZrApViewImp* impViewFromDisplay(ZrDisplay* display);
void* zdsw_zorvDocWnd(); // the window of the current document

void zrediEnableDWC(bool on);
int zredGetViewportDocumentControlHeight(ZrViewport* viewport); // 0: nothing is shown there

void EngageTool(CTool* tool); // until it is done; meanwhile nothing is typed at the pointer

bool zredIsPlanView(); // the current one looks straight down

// A coordinate system that waits for a viewport to take it.
int applyPendingUCS();
void deletePendingUCS();
bool isPendingUCS();

int numberOfVports(const ZrDbDatabase* drawing); // with the sheet
void perspoff();                                 // of the current viewport
bool cvdtl(double* point);                       // display to local

// Display to logical units of the kept picture. 0; -1: there is none so far out, and it is the last one.
int cvdtscf(double x, double y, int* unitX, int* unitY);

bool vpLayerFrozen(const ZrDbLayerTableRecord* layer); // in the current viewport

void zrediGetVportsUcsData(ZrArray<UcsData>& systems); // of all viewports

// For modules that need the whole window for a while. True: the tiles are put aside, and one is shown;
// false: they come back. Answers whether there was anything to do.
bool zredSetWindowConfig(bool single);

// The tiles as the drawing has them, and back; 2: they aren't shown, the sheet is.
int zredVports2VportTableRecords();
int zredVportTableRecords2Vports();

void zredViewportChange(int x, int y); // a press at a place from 0 to 2048 across the drawing area

// Of a document's whole window, without what lies over the drawing: as large as it fits into that size.
// Empty: it has none.
Imvel::Image capturePreviewImage(ZrApDocument* document, int width, int height);
Imvel::Image zredGenerateThumbnailBitmap(); // of the current one, 180 x 140 pixels
// Of one viewport, or all of the window (-1).
Imvel::Image zrediGenerateThumbnailImage(int width, int height, int viewport);
// Of some objects alone, seen as in the current viewport. Empty: there is nothing to see.
Imvel::Image generateThumbnailBitmap(int width, int height, const ZrDbObjectIdArray& objects);
void zredGeneratePreviewBitmaps(); // the current drawing carries the picture of what its window shows now

bool cvwtdv(double* vector); // directions: no shift, no perspective

void zrediWriteViewToUndoController(int windowNumber);
void zrediWriteViewToViewStack(int windowNumber); // ZOOM Previous finds it; UNDO knows nothing of it

// Whether the bars beside the current drawing move its view. Without one: no.
bool zredIsScrollingEnabled();
void zredSetScrollingEnabled(bool enabled);
bool zrediUpdateViewportAccessControl(); // the words in its corner are made anew; false: VPCONTROL has them
                                         // off

Zorv::ErrorStatus zredSetCurrentUCS(const ZrGeMatrix3d& toWorld);
int zredTranformWorldToLogicalCommon(int viewport, ZrGePoint3d& point);
int zredGetDocumentControlHeight(ZrViewport* viewport); // also while it is hidden; 0: it has none
void zrediSetOrbitInProgressFlag(bool runs);
unsigned zredGetCurrentVPBackgroundColor(); // 0x00BBGGRR
