/*
 * Asks for a number in the range of a short; whatever isn't a cancellation returns tab, which
 * starts at 0.
 */
#include "views/dialog_tab.h"

#include <limits>

#include "application/messages.h"
#include "coordinates/message_names.h"
#include "questions/questions.h"

std::optional<int> askDialogTab()
{
    using Tab = std::numeric_limits<short>;
    int tab = 0;
    const Answer answer = askInteger(Message::AskTab, tab, {.least = Tab::min(), .most = Tab::max()});
    return answer.isCancelled() ? std::nullopt : std::optional(tab);
}
