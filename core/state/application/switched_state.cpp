#include "application/private/switched_state.h"

// As they are without a document.
short dragging = 0;
signed char dragret = 0;
short nvalid = 0;
unsigned short calldepth = 65535;
snap_point osnpoint;

ZrDbStub* gCurEntAdr = nullptr;
erstruc* gR12EStruct = nullptr;
bage_struc* bage = nullptr;
fb0data* box0data = nullptr;
polyline_temp pt;

ZrViewport* swinddata = nullptr;
ZrViewport* windlist = nullptr;
ZrViewport* genlist = nullptr;
ZrViewport* wipelist = nullptr;
short rgbrk = 0;
ComplexColor color = ComplexColor::index(15);
short bdepth = 0;
block_item bx_item;
short splinecp = 1;

hide_run hdhead;
facedef* faceptr = nullptr;

void (*vheadp)(VHEADTAIL_VALUES, int, int, long long) = nullptr;
int (*vtailp)(VHEADTAIL_VALUES) = nullptr;
void (*pwseg)(glineseg*) = nullptr;

void SwitchedState::load()
{
#define ZR_SWITCHED(name) ::name = name;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED
    classicGeometryValues = &geometry;
    msps = modelSpace;
    psps = paperSpace;
    csps = isOnSheet ? &psps : &msps;
    estcs1();
}

void SwitchedState::save()
{
#define ZR_SWITCHED(name) name = ::name;
#include "application/private/switched_state.inc"
#undef ZR_SWITCHED
    modelSpace = msps;
    paperSpace = psps;
    isOnSheet = csps == &psps;
}
