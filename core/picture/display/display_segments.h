// What single objects draw on the current document's screen, for applications. Without a document, and for
// segment 0, nothing happens.
#pragma once

#include "graphics/vrel.h"

void zredHideSegment(Vrel::Segment segment);
void zredShowSegment(Vrel::Segment segment);
void zredRemoveSegment(Vrel::Segment segment); // only hides it: it ends with its object

// Shows, as a frame between two corners in logical units, what only a foreign program can draw. The device
// deletes the object. Answers the segment; 0: there is no screen.
Vrel::Segment zredInsertVrelOwnerDraw(int viewport, Vrel::OwnerDraw* object, const int* corner,
                                      const int* opposite);
