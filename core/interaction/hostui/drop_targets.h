// Modules that take what is dragged over the drawing: the one that overrides all, else any of them. Only what
// they leave is the program's.
#pragma once

#include "winemu/ole.h"

// Each answers whether it changed something.
bool SetOverrideDropTarget(COleDropTarget* target);
bool RemoveOverrideDropTarget(COleDropTarget* target);
bool AddZRXDropTarget(COleDropTarget* target);
bool RemoveZRXDropTarget(COleDropTarget* target);

// For the host, while the core waits. Places in pixels of the window, y down. Effects as the targets answer.
namespace DropTargets
{
inline constexpr DWORD notTaken = 0xFFFFFFFF;

bool areThere();
DWORD drag(COleDataObject& data, DWORD keys, const CPoint& place, bool begins);
void leave();
DWORD drop(COleDataObject& data, DWORD effect, const CPoint& place);
} // namespace DropTargets
