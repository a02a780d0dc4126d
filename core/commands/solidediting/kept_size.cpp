#include "solidediting/private/kept_size.h"

#include "questions/questions.h"

#include "application/messages.h"
#include "input/prompts.h"
#include "solidediting/message_names.h"
#include "surfaces/expressions.h"

bool askSizeAnew(unsigned question, double& size, Sign sign)
{
    const Answer answer = askDistance(
        question, size, {.byDefault = size, .notZero = true, .notNegative = sign == Sign::Positive});
    if (!answer.is(L"Expression"))
        return answer.isGiven();
    if (const auto measure = askMeasure())
        size = measure->value;
    return !cancel();
}
