#include "modules/application/activity_log.h"

#include <fstream>

#include "database/drawing_files.h"
#include "database/ZrDbDatabase.h"
#include "documents/current_document.h"
#include "documents/ZrApDocManager.h"
#include "pal/FileSystem.h"
#include "reporting/activity_notices.h"
#include "reporting/drawing_events.h"
#include "reporting/ZrTolvanMgr.h"

namespace
{
EventMetadata ofPlot(const ZrString& layout, const ZrString& output)
{
    return {{L"PublishLayout", layout}, {L"PublishOutput", output}};
}
} // namespace

static ZrString asText(unsigned count)
{
    return ZrString::format(L"%u", count);
}

void zredTrailwisePeeklinkNotification(const ZrString& sharedView)
{
    logActivity(L"SHAREDVIEW", drawingOfCurrentDocument(), {{L"Name", sharedView}});
}

void zredTrailwisePacksendNotification(const ZrDbDatabase* drawing, const ZrString& package,
                                       const ZrString& setup)
{
    logActivity(L"PACKSENDTED", drawing, {{L"OutputPath", package}, {L"TransmittalSetup", setup}});
}

void zredTrailwiseStandardsCheckedNotification(const ZrDbDatabase* drawing, unsigned problems,
                                               unsigned fixedAutomatically, unsigned fixedManually,
                                               unsigned ignored)
{
    logActivity(L"STANDARDSCHECKED", drawing,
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
    logActivity(L"STANDARDSCONFIGURED", drawing, metadata);
}

void zrediTrailwiseELQProjectUpdateNotification(const ZrDbDatabase* drawing)
{
    logActivity(L"ELQ_PROJECTUPDATE", drawing, {});
}

void zrediTrailwiseMCQDraftingStandardChangedNotification(const ZrDbDatabase* drawing, const ZrString& now,
                                                          const ZrString& before)
{
    logActivity(L"MCQ_DRAFTSTANDARD", drawing, {{L"NewStandard", now}, {L"OrigStandard", before}});
}

void zrediTrailwiseMCQSymbolRevisionChangedNotification(const ZrDbDatabase* drawing, const ZrString& symbol,
                                                        const ZrString& now, const ZrString& before)
{
    logActivity(L"MCQ_SYMBOLREV", drawing,
                {{L"Symbol", symbol}, {L"NewSymbolRev", now}, {L"OrigSymbolRev", before}});
}

void zrediTrailwiseSharedDwgNotification(bool permission, bool type)
{
    logActivity(L"SHAREDDWG", drawingOfCurrentDocument(),
                {{L"shareddwg_permission", asText(permission)}, {L"shareddwg_type", asText(type)}});
}

void zrediTrailwisePublishNotification(const ZrString& drawing, const ZrString& layout,
                                       const ZrString& output)
{
    if (ZrDwgFacts facts; zrdbReadFacts(drawing, facts))
        logActivity(L"PUBLISH", facts.versionGuid, drawing, ofPlot(layout, output));
}

void zrediTrailwisePublishNotification(const ZrString& layout, const ZrString& output)
{
    logActivity(L"PUBLISH", drawingOfCurrentDocument(), ofPlot(layout, output));
}

bool zrTolvanCaptureTraceData(const ZrApDocument* document, const TraceStateCaptureUtility::Traces& traces,
                              const TraceStateCaptureUtility::Edits& edits, bool initial)
{
    const ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    if (drawing)
        tracesOf(*drawing).capture(traces, edits, initial);
    return drawing;
}

bool zrTolvanMarkupCreation(const ZrApDocument* document, const std::wstring& traceId,
                            const std::wstring& markupPath)
{
    const ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    if (drawing)
        tracesOf(*drawing).captureMarkupImport(traceId, markupPath);
    return drawing;
}

bool zredTrailwiseLogEvent(const wchar_t* operation, const EventSide& source, const EventSide& target)
{
    ZrTolvanMgr* const log = ZrTolvanMgr::instance();
    if (!log || !log->isEnabled())
        return false;
    log->logEvent(operation, source, target);
    return true;
}

bool zrediTrailwiseEnableSendingActivities(bool enable)
{
    ZrTolvanMgr* const log = ZrTolvanMgr::instance();
    return log && log->enableSendingActivities(enable);
}

void zrediTrailwiseEndOfDrawingOpen()
{
    if (ZrDbDatabase* const drawing = drawingOfCurrentDocument())
        noteAsOpened(*drawing);
}
