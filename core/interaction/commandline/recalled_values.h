// Earlier answers to a prompt of the same kind, for the arrow keys and for menus. Each document has its own;
// they last as long as it is open. INPUTHISTORYMODE, CMDINPUTHISTORYMAX.
#pragma once

#include "runtime/ZrString.h"

void rememberTypedCommand(const ZrString& name); // in the current document

// For the prompt that is open, the newest first; commands where none runs.
int zrpiItemCount();
ZrString zrpiItemLabel(int index);
void zrpiExecuteItem(int index); // as if it was typed
bool zrpiMoveNext(int steps);    // to older ones; false: there are no more
ZrString zrpiGetCurrentString(); // empty: the user's own text
void zrpiResetPosition();
ZrString exactRecalled(const ZrString& typed); // of a recalled value all digits; other texts as they are
