// References stay as their block has them when it is made anew.
#pragma once

#include <map>
#include <memory>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbAttributeDefinition;

using ProposedTexts = std::map<ZrString, std::shared_ptr<const ZrDbAttributeDefinition>>; // by their tags
ProposedTexts proposedTexts(ZrDbObjectId block);
// References that stood before their block got others get these, too; what nobody has moved goes where the
// block has it now, and the user hears how they still differ.
void followTexts(ZrDbObjectId block, const ProposedTexts& before);
