// Fields that were marked on a face, as IMPRINT does: nothing stands beside them but the rest of that face,
// so they rise, or sink, out of it.
#pragma once

#include <functional>
#include <vector>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Those of the faces that are such fields, while the rest beside them isn't given.
std::vector<int> markedFieldsOf(const Shape& solid, const std::vector<int>& faces);

// From the field to where it will be.
TopoDS_Shape bodyOnField(const TopoDS_Face& field, double outwards);

// All of them are such fields. The distance of each is above 0 out of the solid.
SharedShape withFieldsRaised(const SharedShape& solid, const std::vector<int>& fields,
                             const std::function<double(int field)>& distance);
} // namespace zr::kernel
