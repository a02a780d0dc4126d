// Entities don't draw themselves yet, so nothing waits for a new picture.
#include "display/display_queue.h"

#include "display/ZrDisplay.h"

void queueGraphicsUpdate(ZrDbEntity*) {}

int queueGraphicsUpdate(const ZrDbObjectId*, int)
{
    return 0;
}

int numQueuedForGraphicsUpdate()
{
    return 0;
}

void generateQueuedGraphics(bool) {}

void flushQueuedGraphics() {}

void synchZorvDisplay(bool)
{
    generateQueuedGraphics(true);
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->Update(true);
}
