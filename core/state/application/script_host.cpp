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

void noteMistake()
{
    noteShortfall();
    mistakeIsMade.tell();
}

void noteShortfall()
{
    if (current)
        current->mistakeMade();
}
