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

void noteMissedDrawing()
{
    if (current)
        current->drawingMissed();
}

constinit Notice<> mistakeIsMade;
static unsigned mistakes = 0;

void noteMistake()
{
    ++mistakes;
    noteShortfall();
    mistakeIsMade.tell();
}

unsigned mistakesMade()
{
    return mistakes;
}

void noteShortfall()
{
    if (current)
        current->mistakeMade();
}
