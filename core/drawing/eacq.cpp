#include "drawing/eacq.h"

#include "application/messages.h"
#include "drawing/message_names.h"
#include "input/prompts.h"

namespace
{

using Routine = void (*)();

// By kind. Who builds a command puts its routine here.
constexpr struct {
    short kind;
    Routine routine;
} routines[] = {{0, nullptr}};

} // namespace

void eacq(short kind)
{
    for (const auto& row : routines)
        if (row.kind == kind && row.routine)
            return row.routine();
    prompt(rcCoreMsg(Message::CannotDrawThat));
}
