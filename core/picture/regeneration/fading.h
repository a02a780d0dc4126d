// Objects that can't be changed now are drawn paler: on locked layers, outside of what is being edited, in
// referenced drawings. Each kind can be switched off.
#pragma once

#include "graphics/words.h"

struct LayerLook;
struct ZrRfSubsData;

enum TraceFadeMode : int { kTraceView = 0, kTraceEdit = 1, kTraceOff = 2 };

// While the contents of a referenced drawing are drawn.
class InReferencedDrawing
{
public:
    InReferencedDrawing();
    ~InReferencedDrawing();
    InReferencedDrawing(const InReferencedDrawing&) = delete;
    InReferencedDrawing& operator=(const InReferencedDrawing&) = delete;

    static bool isActive();
};

void fadeColour(ZrRfSubsData& state, const LayerLook& layer);         // of what is drawn now
void fadeLikeObject(const ZrRfSubsData& state, ComplexColor& colour); // that it has in one viewport
double strengthOf(const ZrRfSubsData& state);                         // 1: it isn't faded
void dimColor(ComplexColor& colour, double factor);                   // towards the background; 1: as it is

// What lies below while a module shows a trace.
struct TraceFade {
    TraceFadeMode mode = kTraceOff;
    double percent = 60;
};
TraceFade& traceFade();

void zrediSetXFadeCtl(bool on);
bool zrediGetXFadeCtl();
void zrediSetXDwgFadeCtl(bool on);
bool zrediGetXDwgFadeCtl();
void zrediSetLayLockFadeCtl(bool on);
bool zrediGetLayLockFadeCtl();
