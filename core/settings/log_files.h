// Copies of the command lines' histories in files, one a document.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class LogFile
{
public:
    // In the user's log folder, after the drawing; false without a drawing's name or a folder.
    static bool GenerateName(ZrString& name, ZrApDocument* document);
    static int OpenAll(); // of all documents; how many are open now
    static int CloseAll();
};
