// -XREF: other drawings are attached, left out, read again and taken away.
#pragma once

#include "database/ZrDbXrefGraph.h"
#include "geometry/matrices.h"

void cchXREF();
void ccXREF();

// What XDRGINSERT attaches next in this document: a dropped file under a name, asking for what `prompts` say
// (InsertPrompt). Null places and scales are the usual ones; the angle counts from the user's X axis.
void xref_drgpreset(const wchar_t* name, const wchar_t* file, const ZrGePoint3d* point,
                    const ZrGeScale3d* scale, double rotation, unsigned prompts);
void xref_drginsrt();
// A name for its block.
Zorv::ErrorStatus zredXrefCreateBlockname(const wchar_t* file, ZrString& name); // eBadName

// Puts it on the layer that XREFLAYER names.
Zorv::ErrorStatus zrdbSetXRefDefaultLayer(const ZrDbObjectId& reference);

// References of the current drawing by a pattern that the user types, sorted. None: he is told, or has
// cancelled. Pictures are chosen by the names of their files: those that are wanted remain.
ZrDbXrefNodes askReferences(unsigned question, const ZrDbXrefGraph& graph,
                            ZrDbObjectIdArray* pictures = nullptr);
