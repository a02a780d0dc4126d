#include "commands/private/completion.h"

ZrString onlyCompletion(const FindCommandParams&)
{
    return {};
}
