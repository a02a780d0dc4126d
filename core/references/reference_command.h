// -XREF: other drawings are attached, left out, read again and taken away.
#pragma once

#include "database/ZrDbXrefGraph.h"

void cchXREF();
void ccXREF();

// Attaches the file, as the user says then, and asks where it is shown. False: that failed.
bool XAttachCmd(const wchar_t* file);
// A name for its block.
Zorv::ErrorStatus zredXrefCreateBlockname(const wchar_t* file, ZrString& name); // eBadName

// Puts it on the layer that XREFLAYER names.
Zorv::ErrorStatus zrdbSetXRefDefaultLayer(const ZrDbObjectId& reference);

// References of the current drawing by a pattern that the user types, sorted. None: he is told, or has
// cancelled.
ZrDbXrefNodes askReferences(unsigned question, const ZrDbXrefGraph& graph);
