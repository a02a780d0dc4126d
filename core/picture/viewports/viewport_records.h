// Records for undo of what viewports show, written before it changes. Without a document nothing is written.
#pragma once

#include "base/forward.h"

class ZrDocUndoController;
struct pview;

void keepViewForUndo(const pview* view); // of the current viewport; null: only that it changes
void writeView(ZrDocUndoController& history, const pview* view, const ZrViewport& viewport);
void keepTilesForUndo(short mode);      // the settings of all viewports
void keepTileOrderForUndo(short flags); // which one is the first, and so on

// The model or sheet in the window, as records number them: what belongs to it isn't undone in another one.
int recordedSpace(ZrApDocument* document);

void* placeInViewport(const wchar_t* variable); // in the current one; null: it isn't kept there

// At the end of a walk: viewports that it brought back take their places, and the user is in the right one.
void orderLateViewports();
void forgetLateOrder(); // another space is shown
