#include "solidediting/private/kept_size.h"

#include "application/messages.h"
#include "input/prompts.h"
#include "solidediting/message_names.h"
#include "surfaces/expressions.h"

static bool ask(unsigned question, double& size, const wchar_t* keyword, Signed mayBeNegative)
{
    double given = size;
    const int answer =
        askDistance(ZrString::format(rcCoreMsg(question), size), given, keyword, {}, {}, mayBeNegative);
    if (answer == UDStatus::Value)
        size = given;
    if (answer < 1)
        return answer == UDStatus::Value || answer == UDStatus::Null;
    if (const auto measure = askMeasure())
        size = measure->value;
    return !cancel();
}

bool askSizeAnew(unsigned question, double& size, Signed mayBeNegative)
{
    return ask(question, size, nullptr, mayBeNegative);
}

bool askMeasuredSize(unsigned question, double& size)
{
    return ask(question, size, rcCoreMsg(Message::SizeKeyword), Signed::No);
}
