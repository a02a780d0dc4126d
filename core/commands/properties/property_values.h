// Asks for values that layers and objects have in common.
#pragma once

#include <optional>

#include "database/stub.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrString.h"

// A line of text; %s in the question shows the default, which Enter takes. False: cancelled.
bool askText(unsigned question, ZrString& text, const ZrString& byDefault = {});
// Of a layer, block, linetype …: it may stand between quotes.
bool askSymbolName(unsigned question, ZrString& name, const ZrString& byDefault = {});

// Nothing: cancelled, or there is no such value, which the user has been told.
std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault);
std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, const ZrString& keywords);
std::optional<ZrCmTransparency> askTransparency(unsigned question);
