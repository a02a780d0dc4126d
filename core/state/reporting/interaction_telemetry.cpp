// Nothing is recorded of single commands and gestures yet.
#include "reporting/interaction_telemetry.h"

// Keeps neither argument, so the text of the command need not outlive the call.
ZrTelemetryCmdHelper::ZrTelemetryCmdHelper(ComponentType, const wchar_t*) {}

ZrTelemetryCmdHelper::~ZrTelemetryCmdHelper() = default;

// One reporter serves all callers. It is made at the first call, and the language lets a single
// thread make it.
CanvasActionTelemetryReporter& CanvasActionTelemetryReporter::instance()
{
    static CanvasActionTelemetryReporter reporter;
    return reporter;
}

void CanvasActionTelemetryReporter::initSession() {}

void CanvasActionTelemetryReporter::reportPanFinished() {}

void CanvasActionTelemetryReporter::reportSelectionChanged(int) {}

void CanvasActionTelemetryReporter::reportUndo(const wchar_t*, int) {}
