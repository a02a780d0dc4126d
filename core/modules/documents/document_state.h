// What modules ask of drawings that are open, and what they write into them.
#pragma once

#include "base/forward.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrRgDoc.h"

void zrediGetDocGroupName(wchar_t (&buffer)[28], const ZrApDocument* document);
long long zredOwnerControlDocData(const ZrApDocument* document);

// The current document's name and folder. Without a document: null, or an empty text.
ZrString cGetDocumentPrefixStr();
ZrString cGetDocumentNameStrNoExt();
const wchar_t* cGetInitialView();
void cSetInitialView(const wchar_t* name);

long long zrdbApproxObjectCount(); // 0 without a drawing
bool zrdbHasReactors(ZrDbObjectId object);
bool zrdbHasXdata(ZrDbObjectId object);
