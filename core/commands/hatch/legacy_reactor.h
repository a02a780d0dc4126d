// Keeps old hatches in step with the objects that bound them.
#pragma once

#include "base/forward.h"

void assoc_init_doc(ZrDbDatabase* database);
void assoc_term();
void notify_hatchasc(ZrDbObjectId object, int value);
int is_hatchasc(const ZrDbEntity* entity); // 0 neither, 12 a hatch, 19 bounds one

class ZrOldHatchBlockReactor
{
public:
    enum event_type : int { Copied = 1, Deleted = 2, Scaled = 3, Rotated = 4, Stretched = 5, Changed = 6 };

    static ZrOldHatchBlockReactor& current(); // of the current document
    void notify(event_type, const double*) {}
    void update() {}
};

// Counts what users do with hatches, for those who agreed to that.
class ZrHatchTALLY
{
public:
    static ZrHatchTALLY* instance();
    bool enabled() const { return false; }
    void logHpgaptolChanged() {}
};
