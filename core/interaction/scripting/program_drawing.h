// What programs draw, drag and measure beside the objects of the drawing. All answer a ListStatus. Points are
// the user's.
#pragma once

#include "runtime/resbuf.h"

// A line that lies over the drawing until the next redraw. A colour below 0: drawn once more, it goes again.
int zredGrDraw(const double* from, const double* to, int colour, int highlighted);
// Pairs of points, each behind the colour that counts from there on. The matrix leads from their coordinates
// to those of the display; null: they are the user's.
int zredGrVecs(const resbuf* list, const double (*matrix)[4]);
int zredGraphScr();
int zredTextScr();
int zredTextPage(); // the same: what was said before can still be read
// In place of the user's own line beside the drawing (-1) or of the coordinates (-2), until these change. Any
// number below brings both back; there are no boxes of a menu that would take a text.
int zredGrText(int box, const wchar_t* text, int highlight);

// The next thing that the user does with keyboard or pointer: its code is an InputEventCode, with 6 and 11
// for buttons, and the value a point or a number. Escape and its like are an error.
namespace ReadEvents
{
inline constexpr int Movements = 1;  // the pointer's are told, too
inline constexpr int AllKeys = 2;    // also those that switch drafting aids or move the crosshair
inline constexpr int OwnPointer = 4; // `code` says before which: 0 crosshair, 1 the system's, 2 a pick box
inline constexpr int Quiet = 8;      // nothing is said about Escape
} // namespace ReadEvents
int zredGrRead(int wants, int* code, resbuf* value);

// The objects of a set follow the pointer until the user gives a point. `sample` says where they are for each
// place of it: Normal with a matrix, None for the one before; all else ends the drag. Nothing is changed. The
// pointer is one of those above, and the answer Text when the user types what zredInitGet allows.
using DragSample = int (*)(const double* point, double (*matrix)[4]);
int zredDragGen(const zds_name* set, const wchar_t* prompt, int cursor, DragSample sample, double* point);

// 1 shows an object in the current viewport, 2 hides it, 3 highlights it, 4 no more. Null: all is redrawn.
int zredRedraw(const zds_name* entity, int mode);
// For each viewport a list of its number and of both its corners, from 0 to 1.
int zredVports(resbuf** viewports);

// How a tablet leads to the drawing: three rows of a matrix and the normal of the plane, behind the number 1.
// The same list sets it, and a list with a 0 alone asks. Rejected while something is dragged.
int zredTablet(const resbuf* arguments, resbuf** result);

// The box of a text from the start of its baseline, by its groups 1, 7, 40, 41, 51 and 71, or as the object
// named by −1 has it.
int zredTextBox(const resbuf* text, double* low, double* high);
// Of two lines; with `onLines` they have to meet themselves.
int zrdbInters(const double* from1, const double* to1, const double* from2, const double* to2, int onLines,
               double* point);
