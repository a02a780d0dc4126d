// The user has taken hold of a gizmo: objects follow along it, and with each Enter they are moved, turned or
// scaled instead.
#pragma once

class SSet;

// With the gizmo that the current document shows. False: nothing has changed.
bool editWithGizmo(const SSet& objects);
bool isInGizmoEditSession(); // in the current document

namespace ZrGzService
{
void DraggerAction(); // the command that a press on a gizmo starts
}
