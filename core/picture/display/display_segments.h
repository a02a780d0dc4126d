// What single objects draw on the current document's screen, for applications. Without a document, and for
// segment 0, nothing happens.
#pragma once

#include "graphics/vrel.h"

void zredHideSegment(Vrel::Segment segment);
void zredShowSegment(Vrel::Segment segment);
