// Events that say how commands and gestures were used, for an installed client (usage_client.h) alone. While
// none wants them, nothing is even put together.
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "pal/Telemetry.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

bool isTelemetryWanted();

// The notes over the drawing that are being worked on. The module that keeps them says which.
struct TraceInUse {
    std::wstring id, owner, user; // empty: none
};
TraceInUse& traceInUse();

using TelemetryProperties = std::vector<std::pair<std::wstring, std::wstring>>;

struct ZrTelemetryCommandEvent : Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent {
    enum Component { Command, Action };
    enum CommandPhase { Start, Success };
    enum ComponentType {
        Edit,
        Draw,
        Dimension,
        Select,
        Pan,
        Grip,
        UndoRedo,
        Annotation,
        Properties,
        Layers,
        Blocks
    };
    // What an event of a command may tell.
    enum TelemetryProperty : unsigned {
        ObjectCount = 1,
        ObjectType = 2,
        StartPoint = 4,
        MidPoint = 8,
        EndPoint = 16,
        RepeatCount = 32,
        State = 64,
        TimeFromStart = 128 // of a success alone
    };

    // Further properties may replace the usual ones.
    ZrTelemetryCommandEvent(const std::wstring& command, Component component, CommandPhase phase,
                            ComponentType type, const TelemetryProperties& further);
};

// What gave a point.
enum class PointSource : int { None, Keyboard, Touch, Stylus, Other };

// What the class of all objects is called; "Mixed" when they differ, or are too many to look at.
std::wstring telemetryTypeOf(const ZrArray<ZrDbObjectId>& objects);

// One command, from its first question to its end.
class ZrTelemetryCmdHelper
{
public:
    using Event = ZrTelemetryCommandEvent;

    ZrTelemetryCmdHelper(Event::ComponentType type, const wchar_t* command) : m_type(type), m_command(command)
    {
    }

    void set_objects(const ZrArray<ZrDbObjectId>& objects); // their number and type
    void set_start_point(PointSource source) { m_start = source; }
    void set_end_point(PointSource source) { m_end = source; }
    void set_state(const wchar_t* state) { m_state = state; }
    void set_repeat_count(int count) { m_repeats = count; }

    void SendEvent(Event::CommandPhase phase, unsigned properties, const TelemetryProperties& further = {});

private:
    const Event::ComponentType m_type;
    const std::wstring m_command;
    std::wstring m_count, m_objectType, m_state;
    std::optional<PointSource> m_start, m_end;
    int m_repeats = 0;
    std::optional<std::chrono::steady_clock::time_point> m_begin;
};

// For commands that tell no more than that they have done something, and what gave the last point.
void tellCommandDone(ZrTelemetryCommandEvent::ComponentType type, const wchar_t* command,
                     PointSource lastPoint = PointSource::None);

// What the user does beside commands.
namespace CanvasActionTelemetryReporter
{
void reportPanFinished(PointSource source); // the first one, then every fifth
// Objects that came into a selection or left it: `some` are enough to tell of what kind they are.
struct PickedObjects {
    const wchar_t* way; // "Window"
    ZrArray<ZrDbObjectId> some;
    int count = 0;
    bool isAdded = true;
};
void reportPicked(const PickedObjects& objects, int selected);
void reportSelectionFinished(int selected);
void reportGripEdit(const wchar_t* way, const ZrArray<ZrDbObjectId>& objects, PointSource source,
                    bool isDone);
void reportMeasure(const wchar_t* what, bool isDone);
void reportUndo(const wchar_t* command);
void reportRedo(const wchar_t* command);
} // namespace CanvasActionTelemetryReporter

// How a point is given with fingers or a pen.
class ZrTouchPointAcquisitionReporter
{
public:
    static ZrTouchPointAcquisitionReporter& instance();

    void reportGesture(bool isTap, bool isAtCursor, bool isOfPen);
    void reportClick(bool isByPressure); // that one of them became
    void begin();                        // the point is asked for, or a drag begins
    void end(bool isGiven);
    bool isForced() const { return m_isForced; } // the pen was pressed hard for the last one

private:
    int m_taps[2] = {}, m_drags[2] = {}; // beside the cursor, and on it
    bool m_isOfPen = false, m_isClicked = false, m_isForced = false;
};
