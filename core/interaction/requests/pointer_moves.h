// For whoever works while the user points: whether his work is out of date.
#pragma once

template <class T> struct ZrPoint;

bool mouseHasMoved(); // since it was last asked
bool mouseHasMovedInCurrentView();
// Since the pointer stood at the point, which is updated.
bool mouseHasMovedInCurrentView(ZrPoint<int>& point);

extern int MouseMoveElapsedThreshold; // least milliseconds between two looks at the pointer
