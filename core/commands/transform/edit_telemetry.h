// What moves, copies and turns tell of themselves, to who counts commands.
#pragma once

#include "reporting/command_telemetry.h"

class SSet;

class EditTelemetry
{
public:
    EditTelemetry(const wchar_t* command, const SSet& objects); // it has its base point
    void tellDone(int repeats = 0);                             // with the last point

private:
    ZrTelemetryCmdHelper m_helper;
};
