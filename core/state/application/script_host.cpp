#include "application/script_host.h"

static IZrScriptHost* current = nullptr;

void setScriptHost(IZrScriptHost* host)
{
    current = host;
}

IZrScriptHost* scriptHost()
{
    return current;
}

constinit Notice<> mistakeIsMade;
static unsigned mistakes = 0;
static struct {
    ZrString why;
    unsigned number = 0;
} lastTold;

void noteMistake(const ZrString& why)
{
    ++mistakes;
    if (!why.empty())
        lastTold = {ZrString(why).trim(L" \n"), mistakes};
    mistakeIsMade.tell();
}

unsigned mistakesMade()
{
    return mistakes;
}

ZrString mistakeSince(unsigned before)
{
    return lastTold.number > before ? lastTold.why : ZrString();
}

void noteShortfall()
{
    if (current)
        current->mistakeMade(Mistake::Shortfall);
}
