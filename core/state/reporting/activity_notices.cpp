#include "reporting/activity_notices.h"

#include "database/drawing_files.h"
#include "database/ZrDbDatabase.h"
#include "documents/current_document.h"
#include "reporting/drawing_events.h"
#include "reporting/ZrTolvanMgr.h"
#include "variables/system_variables.h"

namespace
{
void tell(const wchar_t* operation, const ZrString& versionId, const ZrString& path,
          const EventMetadata& metadata)
{
    if (ZrTolvanMgr* const log = ZrTolvanMgr::instance())
        log->logEvent(operation, {versionId, path, metadata}, {versionId, path, {}});
}

void tell(const wchar_t* operation, const ZrDbDatabase* drawing, const EventMetadata& metadata)
{
    if (drawing && ZrTolvanMgr::instance())
        tell(operation, drawing->getVersionGuid(), fileOf(*drawing), metadata);
}

void tellOfFile(const wchar_t* operation, const ZrString& file)
{
    if (getSysVarInt(L"DWGTITLED"))
        tell(operation, drawingOfCurrentDocument(), {{L"FilePath", file}});
}

ZrString asText(unsigned count)
{
    return ZrString::format(L"%u", count);
}

EventMetadata ofPlot(const ZrString& layout, const ZrString& output)
{
    return {{L"PublishLayout", layout}, {L"PublishOutput", output}};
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
    EventMetadata metadata{{L"PurgedItems", static_cast<long long>(counts.items)}};
#define ZR_PURGED(count, name)                                                                               \
    if (counts.count)                                                                                        \
        metadata[name] = static_cast<long long>(counts.count);
#include "reporting/purged_counts.inc"
#undef ZR_PURGED
    tell(L"PURGED", drawing, metadata);
}

void zredTrailwiseAuditRecoverNotification(bool recovers, const ZrDbDatabase* drawing, unsigned errors,
                                           unsigned fixed, unsigned erased)
{
    tell(recovers ? L"RECOVERED" : L"AUDITED", drawing,
         {{L"Errors", asText(errors)}, {L"Fixed", asText(fixed)}, {L"Erased", asText(erased)}});
}

void zredTrailwisePeeklinkNotification(const ZrString& sharedView)
{
    tell(L"SHAREDVIEW", drawingOfCurrentDocument(), {{L"Name", sharedView}});
}

void zredTrailwisePacksendNotification(const ZrDbDatabase* drawing, const ZrString& package,
                                       const ZrString& setup)
{
    tell(L"PACKSENDTED", drawing, {{L"OutputPath", package}, {L"TransmittalSetup", setup}});
}

void zredTrailwiseStandardsCheckedNotification(const ZrDbDatabase* drawing, unsigned problems,
                                               unsigned fixedAutomatically, unsigned fixedManually,
                                               unsigned ignored)
{
    tell(L"STANDARDSCHECKED", drawing,
         {{L"ProblemsFound", asText(problems)},
          {L"FixedAutomatically", asText(fixedAutomatically)},
          {L"FixedManually", asText(fixedManually)},
          {L"Ignored", asText(ignored)}});
}

void zredTrailwiseStandardsConfiguredNotification(const ZrDbDatabase* drawing, const ZrArray<ZrString>& listA,
                                                  const ZrArray<ZrString>& listR, const ZrString& text,
                                                  unsigned count)
{
    EventMetadata metadata{{L"nSA", asText(listA.length())},
                           {L"nSR", asText(listR.length())},
                           {L"SP", text},
                           {L"nP", asText(count)}};
    for (int i = 0; i < listA.length(); ++i)
        metadata[ZrString::format(L"SA%d", i)] = listA[i];
    for (int i = 0; i < listR.length(); ++i)
        metadata[ZrString::format(L"SR%d", i)] = listR[i];
    tell(L"STANDARDSCONFIGURED", drawing, metadata);
}

void zrediTrailwiseELQProjectUpdateNotification(const ZrDbDatabase* drawing)
{
    tell(L"ELQ_PROJECTUPDATE", drawing, {});
}

void zrediTrailwiseMCQDraftingStandardChangedNotification(const ZrDbDatabase* drawing, const ZrString& now,
                                                          const ZrString& before)
{
    tell(L"MCQ_DRAFTSTANDARD", drawing, {{L"NewStandard", now}, {L"OrigStandard", before}});
}

void zrediTrailwiseMCQSymbolRevisionChangedNotification(const ZrDbDatabase* drawing, const ZrString& symbol,
                                                        const ZrString& now, const ZrString& before)
{
    tell(L"MCQ_SYMBOLREV", drawing,
         {{L"Symbol", symbol}, {L"NewSymbolRev", now}, {L"OrigSymbolRev", before}});
}

void zrediTrailwiseSharedDwgNotification(bool permission, bool type)
{
    tell(L"SHAREDDWG", drawingOfCurrentDocument(),
         {{L"shareddwg_permission", asText(permission)}, {L"shareddwg_type", asText(type)}});
}

void zrediTrailwisePublishNotification(const ZrString& layout, const ZrString& output)
{
    tell(L"PUBLISH", drawingOfCurrentDocument(), ofPlot(layout, output));
}

void zrediTrailwisePublishNotification(const ZrString& drawing, const ZrString& layout,
                                       const ZrString& output)
{
    if (ZrDwgFacts facts; zrdbReadFacts(drawing, facts))
        tell(L"PUBLISH", facts.versionGuid, drawing, ofPlot(layout, output));
}
