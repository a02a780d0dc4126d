/*
 * Prompts with a numbered message and returns the status of GetPoint(), adding the caller's
 * control bits to kPoint.
 */
#include "input/edit_requests.h"

#include "application/messages.h"
#include "database/coordinates.h"
#include "input/CZrGetUserInput.h"

int askPoint(unsigned message, ZrGePoint3d& point, unsigned control, const wchar_t* keywords)
{
    CZrGetUserInput input(static_cast<int>(kPoint | control), keywords);
    input.prompt(rcCoreMsg(message));
    return input.GetPoint(point.data());
}
