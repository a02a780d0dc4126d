/*
 * Turns what commands report into log events about a single drawing. The export and import notices
 * go through tellOfFile, which picks the current drawing, while the purge and audit notices are
 * handed theirs. Every path ends in the logActivity that takes an id and a path, and that one asks
 * for the log anew at each call.
 */
#include "reporting/activity_notices.h"

#include "database/ZrDbDatabase.h"
#include "documents/current_document.h"
#include "reporting/drawing_events.h"
#include "reporting/ZrTolvanMgr.h"
#include "variables/system_variables.h"

void logActivity(const wchar_t* operation, const ZrString& versionId, const ZrString& path,
                 const EventMetadata& metadata)
{
    // Source and target are the same drawing, and the metadata goes with the source only.
    if (ZrTolvanMgr* const log = ZrTolvanMgr::instance())
        log->logEvent(operation, {versionId, path, metadata}, {versionId, path, {}});
}

void logActivity(const wchar_t* operation, const ZrDbDatabase* drawing, const EventMetadata& metadata)
{
    // The log is asked for here too, so that the id and the file aren't fetched for nothing.
    if (drawing && ZrTolvanMgr::instance())
        logActivity(operation, drawing->getVersionGuid(), fileOf(*drawing), metadata);
}

namespace
{
void tellOfFile(const wchar_t* operation, const ZrString& file)
{
    if (getSysVarInt(L"DWGTITLED"))
        logActivity(operation, drawingOfCurrentDocument(), {{L"FilePath", file}});
}

ZrString asText(unsigned count)
{
    return ZrString::format(L"%u", count);
}

} // namespace

void zredTrailwiseExportNotification(const ZrString& file)
{
    tellOfFile(L"EXPORTED", file);
}

void zredTrailwiseImportNotification(const ZrString& file)
{
    tellOfFile(L"IMPORTED", file);
}

void zredTrailwisePurgedNotification(const ZrDbDatabase* drawing, const ZrPurgeData& counts)
{
    // The total is written even when it is 0, the kinds below only when they aren't. They come
    // from the list that also makes the fields of ZrPurgeData, so a new kind needs a line there
    // alone.
    EventMetadata metadata{{L"PurgedItems", static_cast<long long>(counts.items)}};
#define ZR_PURGED(count, name)                                                                               \
    if (counts.count)                                                                                        \
        metadata[name] = static_cast<long long>(counts.count);
#include "reporting/purged_counts.inc"
#undef ZR_PURGED
    logActivity(L"PURGED", drawing, metadata);
}

void zredTrailwiseAuditRecoverNotification(bool recovers, const ZrDbDatabase* drawing, unsigned errors,
                                           unsigned fixed, unsigned erased)
{
    logActivity(recovers ? L"RECOVERED" : L"AUDITED", drawing,
                {{L"Errors", asText(errors)}, {L"Fixed", asText(fixed)}, {L"Erased", asText(erased)}});
}
