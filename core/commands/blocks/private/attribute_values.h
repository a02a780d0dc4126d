// Texts of references. Each begins as its pattern in the block has it.
#pragma once

#include <map>
#include <memory>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbAttributeDefinition;
class ZrDbBlockReference;

void showAttributes(ZrDbBlockReference& reference); // of one that isn't in the drawing yet, as they begin

// Adds them to a reference in the drawing. The user is asked for them unless ATTREQ is off. False: cancelled
// or failed, and some may be missing.
enum class AsksValues { AsUsual, Never };
bool insatt(ZrDbObjectId reference, AsksValues asks = AsksValues::AsUsual);
bool diratt(ZrDbObjectId reference); // in a dialog, where the user wants one (ATTDIA) and there is one
using ProposedTexts = std::map<ZrString, std::shared_ptr<const ZrDbAttributeDefinition>>; // by their tags
ProposedTexts proposedTexts(ZrDbObjectId block);
// References that stood before their block got others get these, too; what nobody has moved goes where the
// block has it now, and the user hears how they still differ.
void followTexts(ZrDbObjectId block, const ProposedTexts& before);
void takeTexts(ZrDbObjectId from, ZrDbObjectId to); // of another reference, under the same tags
