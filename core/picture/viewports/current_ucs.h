// Makes a user coordinate system the current one.
#pragma once

class ZrDbUcsPlane;
class ZrGePoint3d;

// Who turns views with it (UCSFOLLOW) registers. True, so that a constant can do it.
bool whenUcsChanges(void (*follower)(const ZrDbUcsPlane& plane));
int applyUcs(ZrDbUcsPlane& plane, int follow, int deferIfLocked, bool notify); // 1: waits for its viewport
int useUcs(const ZrDbUcsPlane& plane, int follow,
           bool notify);               // of a tile: the running command keeps its own
void useSavedUcs();                    // of both spaces, as the drawing's file has them
void writeUcsOfSheet();                // another sheet is in use, with its own
void writeUcsAfterUndo();              // which brings back the drawing's, but no other sheet's
void rememberUcs();                    // as the newest previous one
void forgetPreviousUcs();              // the newest one
bool previousUcs(ZrDbUcsPlane& plane); // false: there is none

void setucs(); // the command UCS
// By a point on X and one in the plane; Enter keeps the direction that an axis has. The origin is in the
// world. False: cancelled, or the points span no plane.
bool askAxes(ZrDbUcsPlane& plane, const ZrGePoint3d& origin);
