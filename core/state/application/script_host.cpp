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

void noteMistake()
{
    if (current)
        current->mistakeMade();
}
