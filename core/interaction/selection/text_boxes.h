// Texts are as large as the boxes round their lines, so that a click between two letters finds them.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbAttribute;
class ZrDbBlockReference;
class ZrDbEntity;
class ZrRxClass;
struct ent_id;

bool canHaveTexts(const ZrRxClass* kind);
// Four corners of each; of a table only those in the cell there.
ZrArray<ZrGePoint3d> textBoxesOf(const ZrDbEntity& entity, const ZrGePoint3d& place);

// The reference's own text that the viewport shows there, the last of them on top; world. Null: none that is
// shown.
const ZrDbAttribute* attributeAt(const ZrDbBlockReference& reference, const ZrGePoint3d& place);
// The one whose letters were picked. Null: none.
ZrDbObjectId attributePicked(const ent_id& pick);
// The letters are those of a block inside: whoever changed them would do so wherever the outer one stands.
bool isTextOfInnerBlock(const ent_id& pick);
