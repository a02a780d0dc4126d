/*
 * Asks for a tab number within the range of a short. A typed number or an empty answer gives a
 * value, and other statuses give none.
 */
#include <limits>

#include "application/messages.h"
#include "coordinates/message_names.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/request_bits.h"

std::optional<int> askDialogTab()
{
    using Tab = std::numeric_limits<short>;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskTab));
    int tab = 0;
    const int status = input.GetInt(tab, Tab::min(), Tab::max());
    return status == UDStatus::Value || status == UDStatus::Null ? std::optional(tab) : std::nullopt;
}
