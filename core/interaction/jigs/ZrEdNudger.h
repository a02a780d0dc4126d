// Ctrl and an arrow key move what is picked by a few pixels, or from snap to snap. Steps without a break are
// undone as one.
#pragma once

#include "geometry/points.h"

class ZrEdNudger
{
public:
    ZrEdNudger() = default;
    ~ZrEdNudger() { end(); }
    ZrEdNudger(const ZrEdNudger&) = delete;
    ZrEdNudger& operator=(const ZrEdNudger&) = delete;

    bool onKeyDown(unsigned key); // true: it was meant for this
    void onKeyUp(unsigned key);
    void end();

    static int nudgeUnit(); // pixels, while nothing snaps
    static int setNudgeUnit(int pixels);

private:
    static ZrGeVector3d stepOf(unsigned key); // in the world

    bool m_isNudging = false;
};
