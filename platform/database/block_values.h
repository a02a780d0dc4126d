// What notes, and cells of tables, write into the attributes of the block that they show.
#pragma once

#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDwgFiler;

struct BlockValue {
    ZrDbObjectId definition{};
    ZrString text;
    bool operator==(const BlockValue&) const = default;
};
using BlockValues = std::vector<BlockValue>; // other attributes show what their definition says

namespace zr
{

std::vector<ZrDbObjectId> definitionsToFill(ZrDbObjectId block);
// Which of the block's definitions each value belongs to: the one that it was given for, or the one with the
// same tag where the block was made anew, or is another one. Null: the block has none.
std::vector<ZrDbObjectId> definitionsNow(const BlockValues& values, ZrDbObjectId block);
// As the block has them now. What it has no definition for stays as it was.
BlockValues valuesNow(const BlockValues& values);
void setValue(BlockValues& values, ZrDbObjectId definition, const ZrString& text);
// In another drawing, which may have had the block already. `copies` lack what stayed behind.
BlockValues valuesOfCopy(const BlockValues& originals, BlockValues copies, ZrDbObjectId block);
void fillIn(ZrDbBlockReference& reference, const BlockValues& values); // a new one
// The block was made anew: what notes and cells say in it goes to the definitions that it has now, whatever
// these are called later.
void handValuesOver(ZrDbObjectId block);

void writeValues(ZrDbDwgFiler& filer, const BlockValues& values);
BlockValues readValues(ZrDbDwgFiler& filer);

} // namespace zr
