/*
 * Builds usage events and hands them to the installed client through send(). A command keeps a
 * ZrTelemetryCmdHelper, fills in what it learns and calls SendEvent with a mask of what to tell;
 * what happens beside commands goes out through the reporter functions. The touch reporter gathers
 * gestures until a point ends and then sends their sum. Its pressure flag outlives that, because
 * SendEvent reads it for the command's own event.
 */
#include "reporting/command_telemetry.h"

#include <algorithm>
#include <array>

#include "reporting/usage_client.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"
#include "variables/system_variables.h"

using Event = ZrTelemetryCommandEvent;

namespace
{
// These arrays are indexed by the enums in the header, so both must keep the same order.
// PointSource::Touch is 2 and gives "Touch".
constexpr std::array componentNames{L"Command", L"Action"};
constexpr std::array phaseNames{L"Start", L"Success"};
constexpr std::array typeNames{L"Edit",      L"Draw",       L"Dimension",  L"Select", L"Pan",   L"Grip",
                               L"Undo Redo", L"Annotation", L"Properties", L"Layers", L"Blocks"};
constexpr std::array sourceNames{L"None", L"Keyboard", L"Touch", L"Stylus", L"Other"};

std::wstring textOf(std::optional<PointSource> source)
{
    // A source that was not set gives an empty text, unlike PointSource::None, which gives "None".
    return source ? sourceNames[static_cast<std::size_t>(*source)] : L"";
}

std::wstring textOf(int number)
{
    return std::to_wstring(number);
}

void send(const Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent& event)
{
    zrtallyUtil()->sendEvent(event, event.type.c_str());
}

// All events tell them.
void addTrace(TelemetryProperties& properties)
{
    const int mode = getSysVarInt(L"TRACEMODE");
    const TraceInUse& trace = traceInUse();
    properties.emplace_back(L"Tracemode", textOf(mode));
    properties.emplace_back(L"Trace Id", trace.id.empty() ? L"None" : trace.id);
    // Must stay the last one added, since reportMeasure takes it off with pop_back. Mode 0 gives
    // "None" whoever the user is.
    properties.emplace_back(L"Is Owner", mode == 0                   ? L"None"
                                         : trace.user == trace.owner ? L"True"
                                                                     : L"False");
}

void sendAction(const wchar_t* action, Event::ComponentType type, const TelemetryProperties& properties)
{
    send(Event(action, Event::Action, Event::Success, type, properties));
}
} // namespace

bool isTelemetryWanted()
{
    return zrtallyUtil()->isOperational();
}

Event::ZrTelemetryCommandEvent(const std::wstring& command, Component component, CommandPhase phase,
                               ComponentType kind, const TelemetryProperties& further)
{
    // A successful command gives the unit "Command Success" and the name "Canvas Command Success".
    const std::wstring unit = std::wstring(componentNames[component]) + L" " + phaseNames[phase];
    name = L"Canvas " + unit;
    type = L"custom";
    properties = {{L"Component", std::wstring(L"Canvas ") + componentNames[component]},
                  {L"Component Type", typeNames[kind]},
                  {L"Unit", unit},
                  {L"Component Name", command},
                  {L"Command Name", command}};
    // Written last and by key, so an equal key replaces the value above, and of two equal keys in
    // `further` the later one wins.
    for (const auto& [key, value] : further)
        properties[key] = value;
}

std::wstring telemetryTypeOf(const ZrArray<ZrDbObjectId>& objects)
{
    // Bounds the work on large selections: 20 objects of one class give its name, 21 give "Mixed".
    constexpr int most = 20;
    const auto kindOf = [](ZrDbObjectId id) { return id.isNull() ? nullptr : id.objectClass(); };
    if (objects.isEmpty())
        return {};
    const ZrRxClass* const kind = kindOf(objects[0]);
    // A null id has no class. As the first one it fails the test of `kind`, further on it differs
    // from `kind`, so either way the answer is "Mixed".
    const bool isUniform =
        kind && objects.length() <= most &&
        std::all_of(objects.begin(), objects.end(), [&](ZrDbObjectId each) { return kindOf(each) == kind; });
    return isUniform ? kind->name() : L"Mixed";
}

void ZrTelemetryCmdHelper::set_objects(const ZrArray<ZrDbObjectId>& objects)
{
    m_count = textOf(objects.length());
    m_objectType = telemetryTypeOf(objects);
}

void ZrTelemetryCmdHelper::SendEvent(Event::CommandPhase phase, unsigned properties,
                                     const TelemetryProperties& further)
{
    using namespace std::chrono;
    // A Start dropped here doesn't set m_begin, so it gives the later Success no time to tell.
    if (!isTelemetryWanted())
        return;
    TelemetryProperties told;
    // Adds a value if its bit is in the mask: 17 asks for ObjectCount and EndPoint.
    const auto offer = [&](Event::TelemetryProperty property, const wchar_t* key, const std::wstring& value) {
        if (properties & property)
            told.emplace_back(key, value);
    };
    offer(Event::ObjectCount, L"Objects Total Selected Count", m_count);
    offer(Event::ObjectType, L"Object Type", m_objectType);
    offer(Event::StartPoint, L"Start Point Selection Type", textOf(m_start));
    // The helper keeps no source for a mid point, so "None" is told whenever it is asked for.
    offer(Event::MidPoint, L"Mid Point Selection Type", textOf(PointSource::None));
    offer(Event::EndPoint, L"End Point Selection Type", textOf(m_end));
    offer(Event::RepeatCount, L"Sticky Action Count", textOf(m_repeats));
    offer(Event::State, L"State", m_state);
    // The clock starts with the Start event, whatever the mask says. A Success without an earlier
    // Start from the same helper tells no time. Seconds are cut, not rounded: 2.9 become "2".
    if (phase == Event::Start)
        m_begin = steady_clock::now();
    else if (phase == Event::Success && m_begin)
        offer(Event::TimeFromStart, L"Time From Command Start",
              std::to_wstring(duration_cast<seconds>(steady_clock::now() - *m_begin).count()));
    // The order decides between equal keys, since Event lets the later one win: `further` beats
    // the offered values, and the trace beats both.
    told.insert(told.end(), further.begin(), further.end());
    addTrace(told);
    if (properties & Event::EndPoint)
        told.emplace_back(L"Force Press",
                          ZrTouchPointAcquisitionReporter::instance().isForced() ? L"True" : L"False");
    send(Event(m_command, Event::Command, phase, m_type, told));
}

void tellCommandDone(Event::ComponentType type, const wchar_t* command, PointSource lastPoint)
{
    // The helper lives for this call only, so there is no Start and no duration to tell.
    ZrTelemetryCmdHelper telemetry(type, command);
    telemetry.set_end_point(lastPoint);
    // With no source the mask is 0, which leaves out both the end point and the pressure.
    telemetry.SendEvent(Event::Success, lastPoint == PointSource::None ? 0U : unsigned{Event::EndPoint});
}

TraceInUse& traceInUse()
{
    static TraceInUse trace;
    return trace;
}

void CanvasActionTelemetryReporter::reportPanFinished(PointSource source)
{
    static int pans = 0;
    constexpr int interval = 5;
    // Counted before anyone asks whether events are wanted, so the number covers all pans. Pans 1,
    // 5, 10 and 15 are told, 2 to 4 are not.
    if (++pans != 1 && pans % interval != 0)
        return;
    if (isTelemetryWanted())
        sendAction(L"Pan", Event::Pan,
                   {{L"Input Type", textOf(source)},
                    {L"Action Count In Session", textOf(pans)},
                    {L"Active Tool", getSysVarString(L"CMDNAMES").c_str()}});
}

void CanvasActionTelemetryReporter::reportPicked(const PickedObjects& objects, int selected)
{
    if (isTelemetryWanted() && objects.count > 0)
        sendAction(objects.isAdded ? L"Select" : L"Deselect", Event::Select,
                   {{objects.isAdded ? L"Objects Selected Count" : L"Objects Deselected Count",
                     textOf(objects.count)},
                    {L"Objects Total Selected Count", textOf(selected)},
                    {L"Object Type", telemetryTypeOf(objects.some)},
                    {L"Selection Type", objects.way}});
}

void CanvasActionTelemetryReporter::reportSelectionFinished(int selected)
{
    if (isTelemetryWanted())
        sendAction(L"Select Finish", Event::Select, {{L"Objects Total Selected Count", textOf(selected)}});
}

void CanvasActionTelemetryReporter::reportGripEdit(const wchar_t* way, const ZrArray<ZrDbObjectId>& objects,
                                                   PointSource source, bool isDone)
{
    // Built here and not by sendAction, which knows no phase but Success: selecting the grip is
    // the Start, moving it the Success.
    if (isTelemetryWanted())
        send(Event(isDone ? L"Move Grip" : L"Select Grip", Event::Action,
                   isDone ? Event::Success : Event::Start, Event::Grip,
                   {{L"Grip Type", way},
                    {L"Object Type", telemetryTypeOf(objects)},
                    {isDone ? L"End Point Selection Type" : L"Start Point Selection Type", textOf(source)}}));
}

void CanvasActionTelemetryReporter::reportMeasure(const wchar_t* what, bool isDone)
{
    // A plain event, because the phases of Event include no cancel.
    Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent event;
    event.name = std::wstring(L"Measurement Tools Command ") + (isDone ? L"Success" : L"Cancel");
    event.type = L"custom";
    TelemetryProperties properties{{L"Command Name", what}};
    addTrace(properties);
    if (!isDone)
        properties.pop_back(); // whose trace it is
    event.properties = {properties.begin(), properties.end()};
    if (isTelemetryWanted())
        send(event);
}

void CanvasActionTelemetryReporter::reportUndo(const wchar_t* command)
{
    // The command told is "Undo"; what was undone goes along under a key of its own. SendEvent
    // itself asks whether events are wanted.
    ZrTelemetryCmdHelper(Event::UndoRedo, L"Undo")
        .SendEvent(Event::Success, 0, {{L"Undo Command Name", command}});
}

void CanvasActionTelemetryReporter::reportRedo(const wchar_t* command)
{
    ZrTelemetryCmdHelper(Event::UndoRedo, L"Redo")
        .SendEvent(Event::Success, 0, {{L"Redo Command Name", command}});
}

ZrTouchPointAcquisitionReporter& ZrTouchPointAcquisitionReporter::instance()
{
    static ZrTouchPointAcquisitionReporter reporter;
    return reporter;
}

void ZrTouchPointAcquisitionReporter::reportGesture(bool isTap, bool isAtCursor, bool isOfPen)
{
    // The last gesture decides which device is told for the whole point.
    m_isOfPen = isOfPen;
    // The flag is the index: a tap at the cursor raises m_taps[1], one beside it m_taps[0].
    ++(isTap ? m_taps : m_drags)[isAtCursor];
}

void ZrTouchPointAcquisitionReporter::reportClick(bool isByPressure)
{
    (isByPressure ? m_isForced : m_isClicked) = true;
}

void ZrTouchPointAcquisitionReporter::begin()
{
    // Clears the pressure alone. Gestures counted since the last end() stay and belong to this
    // point.
    m_isForced = false;
}

void ZrTouchPointAcquisitionReporter::end(bool isGiven)
{
    const bool hasGestures = m_taps[0] + m_taps[1] + m_drags[0] + m_drags[1] > 0;
    // Gestures are told even if the point was cancelled, a click without gestures only if the
    // point was given. A point with neither sends nothing.
    if (isTelemetryWanted() && (hasGestures || (isGiven && (m_isClicked || m_isForced)))) {
        Quenlark::Zorvexa::PAL::Telemetry::TelemetryEvent event;
        event.name = std::wstring(L"Point Acquisition ") + (isGiven ? L"Success" : L"Cancel");
        event.type = L"custom";
        event.properties = {{L"Taps Inside Crosshair", textOf(m_taps[1])},
                            {L"Taps on Canvas", textOf(m_taps[0])},
                            {L"Drags Inside Crosshair", textOf(m_drags[1])},
                            {L"Drags on Canvas", textOf(m_drags[0])},
                            {L"Pointer Device Type", m_isOfPen ? L"Stylus" : L"Touch"},
                            {L"Force Press", m_isForced ? L"True" : L"False"}};
        send(event);
    }
    // SendEvent may ask isForced() after the point has ended, so this flag alone survives the
    // reset. The reset runs even when nothing was sent, or the counts would run on into the next
    // point.
    const bool wasForced = m_isForced; // until the next one begins
    *this = {};
    m_isForced = wasForced;
}
