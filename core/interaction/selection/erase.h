// ERASE and OOPS, and their steps for other commands that take objects away.
#pragma once

#include <functional>

class ZrDbObjectId;
class ZrSelectionPreview;

void eraseCmd();
void oopsCmd();

bool erase_entity(bool usePreview); // asks and erases; false: nothing was selected
bool erase_select(bool usePreview); // only asks: the objects are the document's selection then
void erase_do_it(); // erases the document's selection; OOPS brings it back until the next time
// What OOPS does after it, too: what has been handed over since comes back to what it belonged to.
void whenBroughtBack(std::function<void()> then);
// Such as that of an attached drawing which was detached since: the reference can't come back.
bool isOfErasedBlock(ZrDbObjectId erased);
void oeidsel(); // empties the document's selection for a new one
