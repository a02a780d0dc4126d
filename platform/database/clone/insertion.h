// Another drawing comes into this one.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/status.h"

class ZrDbDatabase;
class ZrGeMatrix3d;

namespace zr
{

// What stands in its model, moved by the matrix, into a space or block. All of it, or nothing.
[[nodiscard]] Zorv::ErrorStatus insertModel(ZrDbDatabase& into, ZrDbObjectId space, const ZrGeMatrix3d& matrix,
                                            ZrDbDatabase& source);

} // namespace zr
