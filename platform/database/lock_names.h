// Files beside a drawing that say who works on it, such as plan.DWL2.
#pragma once

#include "runtime/ZrString.h"

// Their names without .DWL and .DWL2. An exchange file has its own: who makes a drawing of plan.dxf may save
// plan.dwg while somebody looks at the other.
ZrString zrdbLockBase(const ZrString& path);
