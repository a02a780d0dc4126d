// Keeps the undo history from filling the disk.
#pragma once

void checkUndoFileSize();
