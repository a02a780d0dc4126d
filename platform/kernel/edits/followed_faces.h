// Who changes a solid with a tool and has to know afterwards where its faces are.
#pragma once

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
// With its skin outside. They throw where it is none.
SharedShape solidOf(const TopoDS_Shape& soundBody); // checks of plates with many holes take long
SharedShape soundSolid(const TopoDS_Shape& body);

// The blank's faces are followed, and one of the tool that takes the place of one of them.
ChangedSolid combinedWithTool(Combination how, const SharedShape& blank, const TopoDS_Shape& tool,
                              int face = -1, const TopoDS_Shape& itsNewPlace = {});
} // namespace zr::kernel
