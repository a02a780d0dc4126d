// A script changes a view several times before anybody looks at it. What it shows of the model is drawn then.
#pragma once

#include <vector>

#include "base/forward.h"

// Leaves out those of the viewports that can wait. False: none can.
bool putOffUnseen(std::vector<ZrViewport*>& viewports);

// Whoever shows the picture, or reads it, calls this first.
void drawUnseenViews();

// While it lives the program goes through sheets that it doesn't show.
class NobodyLooks
{
public:
    NobodyLooks();
    ~NobodyLooks();
    NobodyLooks(const NobodyLooks&) = delete;
    NobodyLooks& operator=(const NobodyLooks&) = delete;
};
bool doesAnybodyLook(); // else the program goes through sheets, or what comes next is typed already
bool runsByItself();    // a script or a program does: the window shows a picture every few seconds
