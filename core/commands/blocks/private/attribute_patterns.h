// What a block proposes for the texts of its references.
#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "viewports/annotation_scale.h"

class ZrDbBlockReference;

using Pattern = ZrDbObjectPointer<ZrDbAttributeDefinition>;

// Of other drawings there are none: what stands loose in them isn't meant for their references.
std::vector<ZrDbObjectId> patternsOf(ZrDbObjectId block);
ZrDbObjectId scaleOfTexts(const ZrDbBlockReference& reference); // of those that are annotative
std::unique_ptr<ZrDbAttribute> attributeBy(const ZrDbAttributeDefinition& pattern,
                                           const ZrGeMatrix3d& blockTransform, ZrDbObjectId scale);
// Null: the reference couldn't take it.
ZrDbObjectId addUsualText(ZrDbObjectId reference, const ZrGeMatrix3d& blockTransform, ZrDbObjectId pattern);
// The same letters, told from that side. What a reference shows that is turned over and mirrored looks as if
// it had only been moved, and would face the other way.
void faceAs(ZrDbAttribute& text, const ZrGeVector3d& front);
// Those that came mirrored with their block, as if MIRROR had been used on it.
void makeReadable(ZrDbAttribute& text, const ZrDbBlockReference& reference);
void makeTextReadable(ZrDbObjectId attribute);
