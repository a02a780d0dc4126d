// Sheets of several drawings that are published together. A module keeps such sets; drawings only say that
// they belong to one.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrString.h"

// What the user wants when the file of a set is gone; asked for kLostSet only.
using SheetSetQuestion = int (*)(int reason, ZrDbDatabase* drawing, const wchar_t* file);

class IZrSmSupport
{
public:
    virtual ~IZrSmSupport() = default;

    virtual bool getLayoutSheetSetName(ZrDbDatabase* drawing, const wchar_t* layout, ZrString& name) = 0;
    // A drawing was opened. `locates`: its set is looked for, and with `opensSet` shown.
    virtual bool notifyDwgOpenInEditor(ZrDbDatabase* drawing, bool locates, bool opensSet,
                                       SheetSetQuestion ask) = 0;
};

namespace DwgOpenLocal
{
constexpr int kLostSet = 1;

void checkForSheetSetHint(); // of the current drawing, which has just been opened
int ssmUICallback(int reason, ZrDbDatabase* drawing,
                  const wchar_t* file); // 1, 2: as the user chose; 0: neither
// False: there are no sheet sets.
bool getLayoutSheetSetName(ZrDbDatabase* drawing, const wchar_t* layout, ZrString& name);
} // namespace DwgOpenLocal
