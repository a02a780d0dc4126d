// State of the current drawing under its old names: a document switch exchanges all of it. New code asks
// ZrDocGlobals. What other layers work on stands there: mp, ix, iy in geometry, csps, msps, psps, ts_rec in
// the database.
#pragma once

#include "base/forward.h"

enum VHEADTAIL_VALUES : int; // regeneration: what begins or ends
struct ComplexColor;
struct snap_point;

extern short dragging;           // 0 no, 1 drag graphics stand, 2 they are being sampled or drawn
extern signed char dragret;      // 1: the last input was only a movement of the pointer
extern short nvalid;             // how the last read of input was ended
extern unsigned short calldepth; // nested point requests; 65535 without a document
extern snap_point osnpoint;

extern ZrDbStub* gCurEntAdr;

extern ZrViewport* swinddata; // the first viewport of the drawing: the sheet of a layout
extern ZrViewport* windlist;
extern short rgbrk;        // new input arrived: stop generating
extern ComplexColor color; // of what is drawn for no object
