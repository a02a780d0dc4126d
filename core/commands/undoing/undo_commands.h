// The commands that take back what was done, and bring it back again. Without a document they do nothing.
#pragma once

void uCmd();
void undoCmd();
void redoCmd();
void mredoCmd();
