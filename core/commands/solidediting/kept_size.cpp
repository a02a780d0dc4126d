/*
 * Asks for a size with the present one as default, and keeps the expression behind a size as long
 * as its value stays.
 */
#include "solidediting/private/kept_size.h"

#include "application/messages.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "solidediting/message_names.h"
#include "surfaces/expressions.h"

static bool askSizeAnew(unsigned question, Measure& size, Sign sign)
{
    const double before = size.value;
    const Answer answer = askDistance(
        question, size.value, {.byDefault = before, .notZero = true, .notNegative = sign == Sign::Positive});
    if (!answer.is(L"Expression")) {
        // Taking the default leaves the value equal to `before`, so the expression behind it
        // survives; another number drops it, as the two would no longer agree.
        if (answer.isGiven() && size.value != before)
            size.expression = {};
        return answer.isGiven();
    }
    if (const auto measure = askMeasure())
        size = *measure;
    return !cancel();
}

bool askSizeAnew(unsigned question, Measure& size)
{
    return askSizeAnew(question, size, Sign::Positive);
}

bool askSizeAnew(unsigned question, double& size, Sign sign)
{
    Measure measure{size, {}};
    const bool isGiven = askSizeAnew(question, measure, sign);
    size = measure.value;
    return isGiven;
}
