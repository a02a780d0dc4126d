// What helices have in exchange files beside the groups of a spline.
#pragma once

#include <optional>

#include "database/HelixShape.h"

namespace zr
{

class FieldWriter;
struct ObjectGroups;

void writeHelix(FieldWriter& f, const HelixShape& shape);
// Nothing where they don't say, or where a file's curve goes another way: then that curve counts.
std::optional<HelixShape> helixIn(const ObjectGroups& groups);

} // namespace zr
