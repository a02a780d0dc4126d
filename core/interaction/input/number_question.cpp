/*
 * Shows the current value in the question and passes the same variable on to receive the answer,
 * so it has to be set before the call.
 */
#include "input/number_question.h"

#include "application/messages.h"
#include "input/CZrGetUserInput.h"

// Null counts as an answer, since both questions allow Enter.
static bool isAnswered(int status)
{
    return status == UDStatus::Value || status == UDStatus::Null;
}

bool askNumber(unsigned question, int& value, int least, int most)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), value);
    return isAnswered(input.GetInt(value, least, most));
}

bool askNumber(unsigned question, double& value, unsigned control)
{
    CZrGetUserInput input(static_cast<int>(InputControl::AllowNull | control), nullptr);
    input.prompt(rcCoreMsg(question), value);
    return isAnswered(input.GetReal(&value));
}
