// The user takes hold of a grip and changes the picked objects without a command's name: they are stretched,
// and with each Enter moved, turned, scaled and mirrored instead.
#pragma once

#include "base/forward.h"

struct grip;

enum class GripClick { Beside, Toggled, Acted, BeginsEdit }; // Acted: the grip has done something itself

// A click at the prompt. With Shift it makes the grip hot or cold; else the name of the command stands in
// tbfr that edits with it.
GripClick clickGrip(const upacket& packet);

void ccGripEdit();    // without such a click it does nothing
bool isGripClicked(); // the command comes next
grip* heldGrip();     // with which the user edits now; null: he doesn't
