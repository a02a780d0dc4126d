// Names that come from other records' names, such as "site$0$walls".
#pragma once

#include "database/ZrDbSymbolTable.h"

namespace zr
{

// Exchange files bring names that setName() refuses, such as "EG/OG": these keep their letters. eKeyExists.
Zorv::ErrorStatus giveName(ZrDbSymbolTableRecord& record, const ZrString& name);

} // namespace zr
