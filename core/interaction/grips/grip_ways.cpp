// How the ways of grips are called, and what they ask for.
#include "application/messages.h"
#include "grips/message_names.h"
#include "grips/private/GripsOf.h"

// The rows are found by the value of the way, so they have to stand in the order of the Way enum,
// and a new way needs its row at the same position.
GripMode GripWay::modeOf(Way way)
{
    static constexpr struct {
        unsigned name, question;
        GripMode::Answer answer = GripMode::Place;
        bool actsAtOnce = false;
    } rows[] = {{Message::GripStretch, 0},
                {Message::GripAddVertex, Message::AskNewVertex},
                {Message::GripRemoveVertex, Message::AskPickToRemove, GripMode::Place, true},
                {Message::GripMakeArc, Message::AskMiddleOfArc},
                {Message::GripMakeLine, Message::AskPickToConvert, GripMode::Place, true},
                {Message::GripLengthen, Message::AskNewEnd},
                {Message::GripRadius, Message::AskNewRadius},
                {Message::GripHatchOrigin, Message::AskHatchOrigin},
                {Message::GripHatchAngle, Message::AskHatchAngle, GripMode::Angle},
                {Message::GripHatchScale, Message::AskHatchScale, GripMode::Distance}};
    const auto& row = rows[way];
    GripMode mode{.id = way, .name = rcCoreMsg(row.name)};
    // A way without a question, as stretching is, gets its id and name and keeps the defaults of
    // GripMode for everything else.
    if (!row.question)
        return mode;
    // The heading has the name in capitals, made from a copy so that mode.name keeps its spelling.
    mode.heading = ZrString::format(rcCoreMsg(Message::GripModeHeading), ZrString(mode.name).makeUpper());
    mode.question = rcCoreMsg(row.question);
    mode.answer = row.answer;
    mode.actsAtOnce = row.actsAtOnce;
    return mode;
}
