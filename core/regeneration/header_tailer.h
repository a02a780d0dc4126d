// The frame of each object on the display list: begun by a header, ended by a tailer.
#pragma once

#include "regeneration/header_codes.h"

void vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id);
int vtailer(VHEADTAIL_VALUES kind);

void initVectorTakers(); // what is drawn goes to the display list
