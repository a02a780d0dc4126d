// No answers are remembered by kind yet, so nothing is offered; the arrow keys walk through whole inputs.
#include "commandline/recalled_values.h"

bool zrpiMoveNext(int)
{
    return false;
}

void zrpiResetPosition() {}

ZrString zrpiGetCurrentString()
{
    return {};
}

int zrpiItemCount()
{
    return 0;
}

ZrString zrpiItemLabel(int)
{
    return {};
}

void zrpiExecuteItem(int) {}

bool zrpiOnAccepted(ZrString&)
{
    return false;
}
