// What is seen of a block's parts besides their shapes.
#pragma once

#include "runtime/ZrString.h"

class ZrDbEntity;

namespace zr
{

// Two of one shape, perhaps of two drawings: on layers of one name, with the same colors and lines, the same
// picture, and cut off alike.
bool haveSameLook(const ZrDbEntity& one, const ZrDbEntity& other);

// "site|WALL" of a reference is its "WALL".
bool isSameName(const ZrString& one, const ZrString& other);

// Whether both files hold the same, as those of a folder and of its copy.
bool holdTheSame(const ZrString& file, const ZrString& other);

} // namespace zr
