// What a block proposes for the texts of its references.
#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"

using Pattern = ZrDbObjectPointer<ZrDbAttributeDefinition>;

// Of other drawings there are none: what stands loose in them isn't meant for their references.
std::vector<ZrDbObjectId> patternsOf(ZrDbObjectId block);
std::unique_ptr<ZrDbAttribute> attributeBy(const ZrDbAttributeDefinition& pattern,
                                           const ZrGeMatrix3d& blockTransform);
// Null: the reference couldn't take it.
ZrDbObjectId addUsualText(ZrDbObjectId reference, const ZrGeMatrix3d& blockTransform, ZrDbObjectId pattern);
void makeTextReadable(ZrDbObjectId attribute); // that came mirrored with its block, as MIRROR leaves it
