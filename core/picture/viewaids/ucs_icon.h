// The small figure in each viewport that shows where the user's coordinate system begins and how it lies.
#pragma once

#include <optional>

#include "viewaids/UcsIconTransient.h"

// How the pointer has left the icon in one document.
struct UcsIconState {
    enum State { Busy, Normal, Hover, Selected }; // busy: commands have the pointer
    State state = Normal;
    long long handleUnderPointer = UcsHandle::None;
    bool isEdited = false;                   // the drag shows one of its own
    int hides = 0;                           // how many show something else in its place
    std::optional<ZrGePoint3d> covered = {}; // where something stands over the drawing now; world

    bool isHidden() const { return isEdited || hides > 0; }
};

void showUcsIcons(); // before a picture is painted
bool isUcsIconOfCurrentViewport(const ZrGiDrawable* icon);

void ucsIconCmd();
