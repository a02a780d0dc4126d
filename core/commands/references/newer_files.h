// Files that were changed since the drawing was saved that shows them.
#pragma once

class ZrDbDatabase;

// Hatches and dimensions that follow what these files show wait for letFollow() now. False: there are no such
// files.
bool followNewerReferences(const ZrDbDatabase& drawing);
