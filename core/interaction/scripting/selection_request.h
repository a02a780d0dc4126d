// Selecting for a program: at a prompt, or by places and words that it gives.
#pragma once

#include <span>

#include "base/forward.h"
#include "runtime/resbuf.h"
#include "runtime/ZrArray.h"

class ZrSelectionPreview;

// Puts the objects into a new set; Error when there are none. Points are in the user's coordinate system.
//   null           asks the user, or picks at the first point
//   "_W" "_C" "_B" window, crossing, box between both points
//   "_F" "_WP" "_CP"  fence and polygons; `first` is a list of points
//   "_L" "_P" "_I" "_A" "_X"  the last object, the previous selection, what is picked, all, also hidden ones
//   "_:S:E", "_+.:L" …  asks the user: options of the prompt behind each colon, after + or - the ways that
//                  are the only ones offered, or aren't. With :$ `first` is an array of two prompts, else a
//                  point; with :K `second` is the list of keywords
// Without the underscore the words are those of the user's language. The filter is a list of group codes and
// values, see SelectionFilter. The preview shows at prompts what would become of the objects.
// Interrupted: a window beside the drawing ended the prompt; what was selected by then is in the set.
// While something is dragged all are Rejected but "_:E:N:T" with a point.
int zredSSGet(const wchar_t* mode, const void* first, const void* second, const resbuf* filter,
              zds_name* result, ZrSelectionPreview* preview = nullptr);

// Hear what the user types at the prompts of these requests: one of the keywords, or something that the
// prompt doesn't know. They answer a new list: names of objects and sets are selected, a text is shown, the
// number −1 ends the selection; null asks again.
using SelectionCallback = resbuf* (*)(const wchar_t* text);
int zredSSSetKwordCallbackPtr(SelectionCallback callback);
int zredSSGetKwordCallbackPtr(SelectionCallback* callback);
int zredSSSetOtherCallbackPtr(SelectionCallback callback);
int zredSSGetOtherCallbackPtr(SelectionCallback* callback);

// Bits that every request adds: 2 duplicates, 4 nested objects, 16 one answer, 128 parts, 0x800 through
// viewports.
void zredOverrideSSGetColonOptions(int bits);
