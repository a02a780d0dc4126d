// What may be selected, and how old applications have it.
#pragma once

#include "base/forward.h"
#include "selection/ZrRejEntHandler.h"

class ZrRxClass;

// False: there are too many already.
bool zredAddSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function);
bool zredRemoveSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function);

// For old applications, in all drawings. Each answers the old value.
int zredSetLeavesByDefaultMode(int on); // selected objects inside blocks count by themselves
int zredGetLeavesByDefaultMode();
int zredSetR13FenceMode(int on); // fences answer objects in the order in which they meet them, never nested
int zredGetR13FenceMode();

void zredRegisterForcedSubentityClass(const ZrRxClass* aClass);
void zredUnregisterForcedSubentityClass(const ZrRxClass* aClass);

// Ctrl picks faces and edges of solids at once, also where a solid still knows the pieces that it was made
// of. In all drawings, until it is set back.
void zredSetAutoDrillDownSelection(bool on);
void zredSetAlwaysPickOnSolved3dSolidBody(bool on); // the same, for a single question
