// Variables that stand for several others: FRAME for the frames of all kinds of objects, UOSNAP for the
// object snap on all underlays. One value more says that the others differ.
#pragma once

inline constexpr short framesDiffer = 3;
inline constexpr short underlaySnapsDiffer = 2;

bool allTheSameFrameValue();
bool allTheSameUnderlaySnap();
void setAllFrames(short value);        // FRAME has this value now
void frameHasChanged();                // one of the others
void setAllUnderlaySnaps(short value); // UOSNAP has this value now
void updateUOsnap();
