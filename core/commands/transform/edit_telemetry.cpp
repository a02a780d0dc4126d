/*
 * Reports an edit with one event at its start and one at its success, both through the same
 * helper, so that the second still has the objects set for the first.
 */
#include "transform/edit_telemetry.h"

#include "requests/DocumentInput.h"
#include "selected/SSet.h"

using Event = ZrTelemetryCommandEvent;

EditTelemetry::EditTelemetry(const wchar_t* command, const SSet& objects) : m_helper(Event::Edit, command)
{
    if (isTelemetryWanted())
        m_helper.set_objects(objects.ids());
    // Only the newest point's source is kept there, so construct this before the next point is
    // asked.
    m_helper.set_start_point(documentInput()->lastPointSource);
    m_helper.SendEvent(Event::Start, Event::ObjectCount | Event::ObjectType | Event::StartPoint);
}

void EditTelemetry::tellDone(int repeats)
{
    m_helper.set_repeat_count(repeats);
    m_helper.set_end_point(documentInput()->lastPointSource);
    m_helper.SendEvent(Event::Success, Event::ObjectCount | Event::ObjectType | Event::MidPoint |
                                           Event::EndPoint | Event::RepeatCount | Event::TimeFromStart);
}
