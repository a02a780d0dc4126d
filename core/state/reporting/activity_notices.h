// What commands and modules tell the activity log of their work on a drawing. Without a drawing, or while the
// log is off, nothing is written.
#pragma once

#include "base/forward.h"
#include "reporting/event_metadata.h"
#include "reporting/trace_changes.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

struct ZrPurgeData {
#define ZR_PURGED(count, name) unsigned count = 0;
#include "reporting/purged_counts.inc"
#undef ZR_PURGED
    unsigned items = 0; // in all
};

void logActivity(const wchar_t* operation, const ZrDbDatabase* drawing, const EventMetadata& metadata);
void logActivity(const wchar_t* operation, const ZrString& versionId, const ZrString& path,
                 const EventMetadata& metadata); // of a drawing that isn't open

// Of the current drawing, once it has a name.
void zredTrailwiseExportNotification(const ZrString& file);
void zredTrailwiseImportNotification(const ZrString& file);

void zredTrailwisePurgedNotification(const ZrDbDatabase* drawing, const ZrPurgeData& counts);
void zredTrailwiseAuditRecoverNotification(bool recovers, const ZrDbDatabase* drawing, unsigned errors,
                                           unsigned fixed, unsigned erased);
