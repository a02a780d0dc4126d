// Opening only a part of a drawing, and more of it later.
#pragma once

#include "base/forward.h"
#include "database/partial_opening.h"
#include "runtime/status.h"

class ZrDbAbstractViewTableRecord;
class ZrDbPartialOpenSavedState;

// What the user wants to see of a drawing.
struct PartialOpenAnswers {
    ZrDbLayerFilter layers;
    ZrDbObjectId view; // null: all of the model
    bool loadsEverything = false;
    bool unloadsReferences = false;
};
int partialOpenCli(ZrDbDatabase* drawing, PartialOpenAnswers& answers); // 0: cancelled

// -PARTIALOAD, and PARTIALOAD, which asks in the host's dialog where it has one. 1: there is more to see now
int partialLoadCli();
int partialLoadCmd();

// What the view shows. A turned one takes in all of its corners.
ZrGiClipBoundary makeSpatialFilterFromView(const ZrDbAbstractViewTableRecord& view);

// A drawing that has just been read; its document may want only a part of it.
void setUpPartialOpen(ZrApDocImpDocument& document, ZrDbDatabase* drawing);
void beginWithoutModel(const ZrApDocImpDocument& document, ZrDbDatabase* drawing); // if it does
void askForPartToOpen(ZrApDocImpDocument& document); // as soon as the user can answer

namespace EdInit
{
// On eOk the state is open, and the caller closes it.
Zorv::ErrorStatus getLastSavedState(ZrDbDatabase* database, ZrDbPartialOpenSavedState*& state, int openMode);
} // namespace EdInit
