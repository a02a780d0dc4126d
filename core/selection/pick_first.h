// Objects that the user picked before a command.
#pragma once

// What happens to them now; the key says what.
bool pickfirst(wchar_t key, void* argument, void* second);

bool hasPickedFirst();       // something is picked now
bool isPickFirstSelecting(); // a window is being drawn at the prompt
