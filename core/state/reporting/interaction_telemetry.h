// Records of single commands and gestures, for an installed client.
#pragma once

#include "base/forward.h"

enum class ComponentType : int { Command, Canvas };

class ZrTelemetryCmdHelper
{
public:
    ZrTelemetryCmdHelper(ComponentType type, const wchar_t* command);
    virtual ~ZrTelemetryCmdHelper();
};

class CanvasActionTelemetryReporter
{
public:
    enum SelectionMode { Window, Crossing, SinglePick, Other };

    static CanvasActionTelemetryReporter& instance();
    void initSession();
    void reportPanFinished();
    void reportSelectionChanged(int count);
    void reportUndo(const wchar_t* command, int steps);
};

// The log of what happens to drawings, for companion programs on this machine.
bool startTrailwise(); // whether the user wants it now; it follows TRAILWISESUPPORT
void endTrailwise();
