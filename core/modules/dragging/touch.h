// Whether the user points with a finger or a pen, for modules that make room for it. About the current
// document; without one: no.
#pragma once

#include "runtime/ZrString.h"

// Where the pointer is now, as what is dragged follows it.
bool zredIsLastDraggerSampleFromTouch();
bool zredIsLastDraggerSampleFromStylus();
bool zredIsLastDraggerSampleFromTouchOrStylus();

// The last answer to a question of a program.
bool zredIsLastSampleFromTouch();
bool zredIsLastSampleFromTouchOrStylus();

// A command that shows what the pointer does before it asks for a place: after a finger the pointer waits for
// it in the middle of the window. By its global name.
void zredsetRepositionTouchCursorOnCommandWillStart(const ZrString& command);
void zredSetNoMouseAvailable(); // the crosshair goes until something moves it, unless a command runs

bool zredIsPointerInContact();
bool zredIsPointerInRange();
bool zredHideCursorForGestureInput();
