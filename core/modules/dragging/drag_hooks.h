// Keys, snaps and looks of what is dragged, as modules change them.
#pragma once

#include "base/forward.h"
#include "dragging/drag_keys.h"

class ZrDragCallback;
class ZrDragCallbackInt;
class ZrDragCallbackVoid;

int rdragger(int flags, const ZrDragCallback* sampler, SSet* set, const ZrDragCallbackInt* update,
             const ZrDragCallbackVoid* draw, ZrRxObject* customData = nullptr, ZrEdDragStyle* style = nullptr,
             bool keepGraphics = false);

void zredEnableSnappingDuringDragging(bool on); // to objects, in the current document
bool isMoveCopy();

bool zredHasRegDraggerKeyHandler(IZrEdDraggerKeyHandler* handler);
// Keys while something is dragged, under names from when Ctrl was the only one.
void zredRegDraggerCtrlKeyHandler(IZrEdDraggerKeyHandler::Key key, IZrEdDraggerKeyHandler* handler);
IZrEdDraggerKeyHandler* zredUnregDraggerCtrlKeyHandler(IZrEdDraggerKeyHandler::Key key);
