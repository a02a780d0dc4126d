// Zooming and panning with wheel and middle button. What follows within a second counts as one: U takes it
// back in one step, and the history of views gets one entry.
#pragma once

#include "base/forward.h"

template <class T> struct ZrPoint;

// What turns: how large a step is depends on it.
enum class WheelDevice : int { Fine = 1, FineToo = 2, Notched = 3, Trackpad = 4 };

// Points are pixels of the view's window, y down.
void zoomAbout(ZrApViewImp& view, double factor, const ZrPoint<int>& pointer); // of the view's height
void zoomByWheel(ZrApViewImp& view, int delta, const ZrPoint<int>& pointer,
                 WheelDevice device = WheelDevice::Notched);
void panByPixels(ZrApViewImp& view, int right, int down); // the view, over the drawing
// The same where the window's parts have moved, for which nobody has asked: no step to take back.
void followWindow(ZrApViewImp& view, int right, int down);
bool beginPan(ZrApViewImp& view, const ZrPoint<int>& pointer);    // false: the button has another meaning
bool holdPicture(ZrApViewImp& view, const ZrPoint<int>& pointer); // the same without a button
bool panTo(ZrApViewImp& view, const ZrPoint<int>& pointer);       // false: nobody pans
bool endPan(ZrApViewImp& view);
void zoomExtentsByButton();

void killIntelliTimer(); // ends an open group of wheel zooms, so that U doesn't take it with what follows
