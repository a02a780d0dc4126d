// Between the sheet of a layout and the model that its viewports show.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

struct DisplayRect;

bool enterModel(); // through the viewport that was current last; false: there is none
bool enterSheetOfLayout();
bool showOnSheetBy(void (*show)(const DisplayRect& area)); // where the viewport to enter is out of sight

// Who turns to another sheet, or into a viewport, has changed no more than who zooms.
class TurningScope
{
public:
    TurningScope();
    ~TurningScope();
    TurningScope(const TurningScope&) = delete;
    TurningScope& operator=(const TurningScope&) = delete;
};

// While it lives the user is on the sheet; afterwards he is where he was.
class SheetScope
{
public:
    SheetScope();
    ~SheetScope();
    SheetScope(const SheetScope&) = delete;
    SheetScope& operator=(const SheetScope&) = delete;

private:
    const bool m_wasInside;
};

// The coordinate system follows the space that the current viewport stands in.
void followSpace();
void chg_spac1(); // no listener hears of it

void viewres(); // how round circles are in the current viewport

// A viewport of the layout fills the window.
Zorv::ErrorStatus zredSetIsViewportMaximized(bool maximized, bool second);
