// References stay as their block has them when it is made anew.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbAttributeDefinition;

struct ProposedText {
    std::shared_ptr<const ZrDbAttributeDefinition> pattern;
    int unit = 0;                    // of the block
    ZrString fields;                 // with numbers in place of the objects; empty: it is plain
    std::vector<ZrDbObjectId> named; // these objects
};
using ProposedTexts = std::map<ZrString, ProposedText>; // by their tags
ProposedTexts proposedTexts(ZrDbObjectId block);
// References that stood before their block got others get these, too; what nobody has moved goes where the
// block has it now, and the user hears how they still differ. The block's numbers may have grown with its
// unit.
void followTexts(ZrDbObjectId block, const ProposedTexts& before, double growth = 1);

// Texts elsewhere that tell of a block's outline tell of the one that has come in its place. Others may mean
// another piece of the new block.
class FormerOutline
{
public:
    explicit FormerOutline(ZrDbObjectId block);
    void handOverTo(ZrDbObjectId block) const;

private:
    ZrDbObjectId m_outline; // null: it has none that goes round all of it, or several
};
