// The views that a viewport showed before, for ZOOM Previous and the commands that walk through them.
#pragma once

#include "base/forward.h"
#include "viewports/pview.h"

// A ring, kept with the viewport's settings so that undo can put back each of its parts.
struct ViewHistory {
    static constexpr short capacity = 20;

    short count = 0;  // how many can be taken back
    short next = 0;   // where the next one goes; the newest stands before it
    short browse = 0; // where somebody walks through them
    short stored = 0; // how many places hold views, those taken back since included
    pview views[capacity];
};

// How many views before the newest the user has walked to; 0: none.
int stepsBack(const ViewHistory& history);
bool hasEarlierView(const ViewHistory& history);
bool hasLaterView(const ViewHistory& history);
void tellViewStatus(); // VIEWBACKSTATUS and VIEWFWDSTATUS follow the current viewport

void pushview(); // the current viewport's own view
void pushv(const pview* view);
void pvset(pview* view);           // fills it from the current viewport
void cviewrest(const pview* view); // shows it in the current viewport, drawn anew where it has to be
bool isViewChangeUndoing();        // changes of the view are part of what U takes back
