// Files that have changed since a drawing was saved, or while it shows them.
#pragma once

class ZrDbDatabase;
class ZrDbObjectId;
class ZrDocUndoController;

// Hatches and dimensions follow what files show that are newer than the drawing.
void followNewerFiles(const ZrDbDatabase& drawing, ZrDocUndoController& history);

// Undo doesn't bring back what a reference has shown before it was loaded again: hatches and dimensions round
// it that undo has changed follow it once more.
void followAfterUndo(ZrDbObjectId reloaded);

// Before a plot: files that others have saved since the drawing read them are read anew.
void readChangedReferences(ZrDbDatabase& drawing);
