// What modules ask of drawings that are open, and what they write into them.
#pragma once

#include <vector>

#include "base/forward.h"
#include "database/ZrDbIdMapping.h"
#include "documents/document_services.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrRgDoc.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class ZrApPlotReactor;

void zrediGetDocGroupName(wchar_t (&buffer)[28], const ZrApDocument* document);
long long zredOwnerControlDocData(const ZrApDocument* document);

// The current document's name and folder. Without a document: null, or an empty text.
ZrString cGetDocumentPrefixStr();
ZrString cGetDocumentNameStrNoExt();
bool zredGetDocumentPrefixStr(const ZrDbDatabase* drawing, ZrString& folder); // false: it is in no document
const wchar_t* cGetInitialView();
void cSetInitialView(const wchar_t* name);

long long zrdbApproxObjectCount(); // 0 without a drawing
bool zrdbHasReactors(ZrDbObjectId object);
bool zrdbHasXdata(ZrDbObjectId object);

// After objects were deleted behind the editor's back.
int zredCleanupDeletedObjectsInZorv(bool wipeSelections);

int zrdbEntMake(const resbuf* list); // into the drawing, from its exchange groups

ZrString zredGetCurDocSaveFilename();
ZrRegenGlobals* getRegenGlobals(ZrDbDatabase* database);
bool zredPendingFiberlessDocSwitch(ZrApDocument** target); // a switch to another document waits

void zrAddPlotReactor(ZrApDocManager* manager, ZrApPlotReactor* reactor);
void zrRemovePlotReactor(ZrApDocManager* manager, ZrApPlotReactor* reactor);

void zrdbApplyCurDwgLayerTableChanges();
void zrdbCreateR13OpenMeter(); // shows how far a drawing is read
void zrdbDeleteR13OpenMeter();

PreviewSaveMode previewSetSaveMode(PreviewSaveMode mode); // the one before
void zredSuppressFileMRU(bool suppress); // opened drawings stay out of the list of recent ones

void zredSetFieldUpdateEnabled(ZrApDocument* document, bool enabled);
// Of the current document; true also without one. Dimensions wait meanwhile, and follow when a command ends
// behind that.
bool zredDimEnableUpdate(bool enable); // as it was before
bool zredDimIsUpdateEnabled();
void zredSetIgnoreDimUpdatesUponSave(bool ignore); // those that wait then stay as they are
void zredAddRecentDocumentReactor(ZrApRecentDocumentReactor* reactor, bool add);

// What became of what in blocks that a module edits in the current drawing, until it forgets that. Copies.
void addSavedBlockIdMap(const ZrDbIdMapping* map); // null: nothing happens
std::vector<ZrDbIdMapping> getSavedBlockIdMaps();
void resetSavedBlockIdMaps();
