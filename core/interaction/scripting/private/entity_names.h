// Objects that programs name.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrDbObjectId.h"

// Something drawn in model space or on a sheet, or a part of it. Null for anything else, and ERRNO is set.
ZrDbObjectId drawnEntity(const zds_name* name);
ZrDbObjectId drawnEntity(ZrDbObjectId id);
