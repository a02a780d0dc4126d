// The view turns about the middle of what it shows, as the pointer drags it. What is upright stays so.
#pragma once

#include "spaceviews/MovingView.h"
#include "window/view_change.h"

class Orbit
{
public:
    Orbit(); // from what the current viewport shows

    void turn(const ZrGeVector2d& way); // of the pointer from where it began: shares of the window, y up
    void settle();                      // the drawing is drawn as it is seen now

private:
    ViewChange m_change;
    MovingView m_moving;
    const pview m_start;
};
