// Page setups with names, which layouts of a drawing may share.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;

ZrDbObjectId pageSetupNamed(const ZrDbDatabase* drawing, const wchar_t* name); // null: there is none
