// Parts of the current drawing as files of their own.
#pragma once

#include "runtime/status.h"

class ZrDbDatabase;

// Objects, a block or the whole drawing, as the user says; or a layout without the model. Null: the user says
// where to.
void WblockCommand(const wchar_t* fileName, const wchar_t* layoutName);

// Any drawing, in the usual format; an old file stays until the new one is whole.
Zorv::ErrorStatus zredWblockFile(const wchar_t* path, ZrDbDatabase* drawing);

// Whoever opens such a drawing sees at once what is in it, wherever that lies; machines read from its head
// how far it reaches.
void lookAtContents(ZrDbDatabase& drawing);
