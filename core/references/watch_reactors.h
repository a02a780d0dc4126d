// While SAVEAS runs, relative paths of references follow the drawing to its new folder.
#pragma once

void registerUpdateXRefRelativePathReactor();
void unregisterUpdateXRefRelativePathReactor();
