#include "selection/pick_first.h"

// Nothing can be picked before a command yet.
bool pickfirst(wchar_t, void*, void*)
{
    return false;
}

bool hasPickedFirst()
{
    return false;
}

bool isPickFirstSelecting()
{
    return false;
}
