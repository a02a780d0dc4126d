// The frame of each object on the display list: begun by a header, ended by a tailer.
#pragma once

#include <optional>

#include "base/forward.h"
#include "regeneration/header_codes.h"

struct xtstruc;
struct ZrGeVector3d;

void vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id);
int vtailer(VHEADTAIL_VALUES kind);

// What an object covers that was drawn last. Nothing: it has no end, or wasn't drawn.
std::optional<xtstruc> extentsOfDrawn(const ZrDbStub* entity);
// Shows an object as a copy of another one, which covers these extents, at some distance. False: it would be
// cut differently, and has to be drawn.
bool copyDrawn(ZrDbStub* entity, const ZrDbStub* like, const xtstruc& extents, const ZrGeVector3d& way);

void initVectorTakers(); // what is drawn goes to the display list
