// Makes a user coordinate system the current one.
#pragma once

class ZrDbUcsPlane;

int apply_cs(ZrDbUcsPlane& plane, int follow, int deferIfLocked, bool notify); // 1: waits for its viewport
void ini_newcs();
void ini_prcs();
int applyPendingUCS();
void deletePendingUCS();
bool isPendingUCS();
