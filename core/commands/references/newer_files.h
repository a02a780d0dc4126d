// Files that were changed since the drawing was saved that shows them.
#pragma once

class ZrDbDatabase;

// Hatches and dimensions that follow what these files show have something to follow.
void followNewerReferences(const ZrDbDatabase& drawing);
