#pragma once

template <class T> struct ZrPoint;

bool mouseHasMoved(); // since it was last asked
bool mouseHasMovedInCurrentView();
bool mouseHasMovedInCurrentView(
    ZrPoint<int>& point); // since the pointer stood at the point, which is updated

extern int MouseMoveElapsedThreshold; // least milliseconds between two looks at the pointer
