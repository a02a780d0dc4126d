// Objects that have changed wait here until the next pause draws them anew.
#pragma once

#include "base/forward.h"

void queueGraphicsUpdate(ZrDbEntity* entity);
int queueGraphicsUpdate(const ZrDbObjectId* ids, int count); // how many were queued
void queueErasure(ZrDbObjectId entity);                      // nothing else has changed about it
void noteOtherChange();                                      // what is on the display may look different now
// Whoever reads what is drawn calls this first: also views that nobody has looked at yet are there then.
void generateQueuedGraphics(bool refreshPickfirst); // picked objects stay marked
void generateQueuedObjects(bool refreshPickfirst);  // leaves such views for later
void flushQueuedGraphics();                         // forgets them

// Draws what waits and shows it.
void synchZorvDisplay(bool refreshPickfirst);

// Who follows the queue. True, so that constants can register.
bool whenGraphicsWait(void (*follow)());     // and no command will end and show them; from any thread
bool whenGraphicsAreDrawn(void (*follow)()); // by themselves, not by a command that marks them anew
bool aroundQueuedGraphics(void (*follow)(ZrDisplay* display, bool begins)); // each time that some are drawn

// While synchZorvDisplay draws, the rest waits as soon as nobody looks at it any more. Null: it draws all.
void stopDrawingWhen(bool (*isOutdated)());
