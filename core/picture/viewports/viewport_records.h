// Records for undo of what viewports show, written before it changes. Without a document nothing is written.
#pragma once

#include "base/forward.h"

class ZrDocUndoController;
struct pview;

void uview(const pview* view); // of the current viewport; null: only that it changes
void writeView(ZrDocUndoController& history, const pview* view, const ZrViewport& viewport);
void uwindcfg(short mode);    // the settings of all viewports
void uwindorder(short flags); // which one is the first, and so on
