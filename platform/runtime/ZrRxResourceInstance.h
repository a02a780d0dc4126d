// Texts by number, from a resource file that bears a module's name. Cheap to copy.
#pragma once

#include "runtime/ZrString.h"

class ZrRxResourceInstance
{
public:
    ZrRxResourceInstance() = default;                         // loads nothing
    explicit ZrRxResourceInstance(const wchar_t* moduleName); // "zorvres.dll": share/zorv/zorvres.texts

    bool tryLoadString(unsigned number, ZrString& text) const; // unchanged when missing
};
