// What a block is beside its objects: a drawing that is made of it knows that too, and so does the block that
// comes of this drawing elsewhere.
#pragma once

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

namespace zr
{

// Files of blocks tell them as well; most drawings have none, and say nothing against those that are there.
enum class Rules { All, Strict };

// May it be exploded or stretched, its description, its states, what other programs keep with it.
//   copies: of its objects, which are there already
void takeDefinition(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& copies, Rules wanted);

// Keys and programs of this system: what stands there tells of one drawing, and others find it out anew.
bool isOfOurs(const ZrString& name);

} // namespace zr
