// The list of annotation scales as dialogs and programs edit it: as an array, which goes back into the
// drawing as a whole. Scales that objects have, and those of external references, survive every edit.
#pragma once

#include "base/forward.h"
#include "database/annotation_scales.h"

// Writing
void zredSaveScaleList(const ZrScaleEntry* list, int count, ZrDbDatabase* drawing);
// Scales that were in the old list take the name and the units of their place in the new one.
void zredUpdateScaleList(const ZrScaleEntry* before, const ZrScaleEntry* after, int count,
                         ZrDbDatabase* drawing);
// Back to the usual scales. `removeOnly` leaves the list empty.
void zredResetScaleList(bool removeAll, bool removeOnly, ZrDbDatabase* drawing);
void zredResetAndEraseScaleList(bool removeAll, bool removeOnly, bool eraseRemoved,
                                ZrDbObjectIdArray& removed, ZrDbDatabase* drawing);
void zredResetAndEraseScaleList(bool removeAll, bool removeOnly, bool eraseRemoved, int measurement,
                                ZrDbObjectIdArray& removed, ZrDbDatabase* drawing);
void zredEraseOrphanedScales(const ZrDbDictionary* scales, ZrDbObjectIdArray& ids);
void zredCleanScaleList(int threshold, ZrApDocument* document); // asks whether to reset a long list
