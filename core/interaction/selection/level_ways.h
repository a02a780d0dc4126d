// Objects go the way between two places that were given. Clicked from straight above these may lie at any
// height, which nobody sees: then the way is level.
#pragma once

#include "database/local_points.h"
#include "database/ZrDbObject.h"

class LevelWay
{
public:
    void begin(); // the first place was just given

    ZrGeVector3d to(const ZrGeVector3d& way); // and now the second one, or it is shown. In the world
    void tell() const;                        // once in a drawing, if it was snapped to at another height

private:
    bool m_beginSaysHeight = false;
    double m_leftOut = 0;
};

// A way that is told as the place where it ends, from the user's origin. Without a height it goes level, in
// whatever plane he draws. In the world.
ZrGeVector3d wayFromOrigin(const LocalPoint& end);

// Objects that are scaled about such a place stay as high as they stand: what lies next to the user's plane
// says how high that is. A place in this plane counts as it is: heights are converted with all the rest.
LocalPoint levelWith(const ZrDbObjectIdArray& objects, const LocalPoint& clicked);
