// Programs name layers in the extended data of objects, and mean these layers whatever they are called by
// then.
#pragma once

#include <functional>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

namespace zr
{
// Answers what a layer is called now; false: it has kept its name.
using NewLayerName = std::function<bool(ZrString& name)>;
void renameLayersOfPrograms(ZrDbDatabase& drawing, const NewLayerName& rename);
} // namespace zr
