// Viewports that are dimmed, hidden or drawn over, and the colour of what is being drawn.
#pragma once

#include "base/forward.h"
#include "display/ZrRgDisplay.h"
#include "graphics/vrel.h"
#include "runtime/ZrDbObjectId.h"

class ZrCmColor;
class ZrCmEntityColor;
class ZrViewportContextColors;

ZrDisplay* getCurDisplay(); // null without a document
void zredImmediateUpdateDisplay();

void zrediDimDisplayAll(bool dim); // as far as XFADECTL says, or no more
void zredHideViewport(int number);
void zredShowViewport(int number);
void zredLayerDisplayVisibility(ZrDbObjectId layer, bool visible); // on the screen alone

// The colour of what programs draw without objects.
bool zredGetCurrentEntityColor(ZrCmEntityColor& colour);
bool zredSetCurrentEntityColor(const ZrCmEntityColor& colour);

// Of what stands or stretches beside what is dragged, in the current viewport; none without one.
ZrCmColor getDynamicDimensionColor();
ZrCmColor getRubberBandColor();
bool hasClippedViews(); // objects of the sheet cut one off that is shown now

ZrViewportContextColors* zrInternalGetCurrentViewportContextColors(); // null: no viewport is current

bool zrediHwAccelerationAvailable();

void zredRemoveSegment(Vrel::Segment segment); // only hides it: it ends with its object

// Shows, as a frame between two corners in logical units, what only a foreign program can draw. The device
// deletes the object. Answers the segment; 0: there is no screen.
Vrel::Segment zredInsertVrelOwnerDraw(int viewport, Vrel::OwnerDraw* object, const int* corner,
                                      const int* opposite);

void zredSkipImageUpdate(bool skip, bool redraw); // for quick pictures while a user zooms
void zredRedrawScreenBounded(int x1, int y1, int x2, int y2);
Vrel* zredCurVrelObj();                // of the current viewport
unsigned set_palette(unsigned handle); // likewise
ZrRgService* zrRgServicePtr();
int numQueuedForGraphicsUpdate();
bool plotting();   // in this process
bool qanyrgpend(); // a regeneration waits, in the model or on the sheet

// Whether a reference is edited in its place, and how pale the rest is then; else 0.
bool zrediRefEditTraceFadeCtl(unsigned char& percent);
void zrediSetDimState(unsigned state);
unsigned zrediGetDimState();

unsigned zredGetVpOvrBackgColorValue();
unsigned zredGetXrefOvrBackgColorValue();
void zredSetVpOvrBackgColor(const ZrCmColor& colour);
void zredSetXrefOvrBackgColor(const ZrCmColor& colour);

// Until the next one; one a document. 0, or 3 when no viewport has that number.
int zredHighlightStaticWindow(int viewportNumber, const ZrGePoint2d& from, const ZrGePoint2d& to);
int zredDehighlightStaticWindow();

bool zrediEnableBorder(const ZrCmEntityColor& colour); // false: there is no document
bool zrediDisableBorder();
bool zredDisplayBorder(bool on); // a blue one
