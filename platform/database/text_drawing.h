// Text for drawing contexts that know no letters: open strokes, and the outlines of letters.
#pragma once

#include "runtime/forward.h"

struct ZrGePoint3d;
struct ZrGeVector3d;

// The arguments of ZrGiGeometry::text. True: the context asks to stop.
bool zrdbDrawTextAsStrokes(ZrGiGeometry& geometry, const ZrGePoint3d& position, const ZrGeVector3d& normal,
                           const ZrGeVector3d& direction, const wchar_t* text, int length, bool raw,
                           const ZrGiTextStyle& style);
