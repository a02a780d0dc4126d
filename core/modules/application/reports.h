// What modules report about the program and its drawings.
#pragma once

#include "runtime/ZrString.h"

// What names the common folder wherever it is mounted. False while there is no log.
bool zrediGetLANCommonFolderId(ZrString& identity);
