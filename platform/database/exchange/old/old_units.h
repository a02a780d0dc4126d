// How dimensions of old releases tell numbers: in 12 as the drawing does, for they have no unit of their own.
#pragma once

#include <memory>
#include <set>

#include "database/ZrDbHeader.h"

class ZrDbDimension;
class ZrDbImpDatabase;

namespace zr
{

// The styles of a file, and what is made from now on. What it has told of that way joins the rest.
void countAsDrawing(ZrDbImpDatabase& read, std::set<ZrString>& told);
// As it is to be written: with values of its own where it counts otherwise. Null: it doesn't.
std::unique_ptr<ZrDbDimension> withOwnUnits(const ZrDbDimension& dimension, const ZrDbHeader& drawing);

} // namespace zr
