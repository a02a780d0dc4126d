// What modules tell the activity log of their work on a drawing. Without a drawing, or while the log is off,
// nothing is written.
#pragma once

#include "base/forward.h"
#include "reporting/event_files.h"
#include "reporting/trace_changes.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

void zredTrailwisePeeklinkNotification(const ZrString& sharedView);
void zredTrailwisePacksendNotification(const ZrDbDatabase* drawing, const ZrString& package,
                                       const ZrString& setup);
void zredTrailwiseStandardsCheckedNotification(const ZrDbDatabase* drawing, unsigned problems,
                                               unsigned fixedAutomatically, unsigned fixedManually,
                                               unsigned ignored);
void zredTrailwiseStandardsConfiguredNotification(const ZrDbDatabase* drawing, const ZrArray<ZrString>& listA,
                                                  const ZrArray<ZrString>& listR, const ZrString& text,
                                                  unsigned count);
void zrediTrailwiseELQProjectUpdateNotification(const ZrDbDatabase* drawing);
void zrediTrailwiseMCQDraftingStandardChangedNotification(const ZrDbDatabase* drawing, const ZrString& now,
                                                          const ZrString& before);
void zrediTrailwiseMCQSymbolRevisionChangedNotification(const ZrDbDatabase* drawing, const ZrString& symbol,
                                                        const ZrString& now, const ZrString& before);
void zrediTrailwiseSharedDwgNotification(bool permission, bool type);
void zrediTrailwisePublishNotification(const ZrString& layout, const ZrString& output);
// Of a drawing that isn't open.
void zrediTrailwisePublishNotification(const ZrString& drawing, const ZrString& layout,
                                       const ZrString& output);

// How the traces over a drawing were when it opened (initial), and how they are now: each save tells what has
// become of them. False without a drawing.
bool zrTolvanCaptureTraceData(const ZrApDocument* document, const TraceStateCaptureUtility::Traces& traces,
                              const TraceStateCaptureUtility::Edits& edits, bool initial);
// A file with notes now shows as a trace.
bool zrTolvanMarkupCreation(const ZrApDocument* document, const std::wstring& traceId,
                            const std::wstring& markupPath);

// Any event. False, and nothing is written: the log is off.
bool zredTrailwiseLogEvent(const wchar_t* operation, const EventSide& source, const EventSide& target);
bool zrediTrailwiseEnableSendingActivities(bool enable); // false: none are written for a while. As before
// For a module that adds to a drawing while it opens: the next save tells of later changes alone.
void zrediTrailwiseEndOfDrawingOpen();
