// Asks for a text by the number of the question's message.
#pragma once

#include "runtime/ZrString.h"

// A line of text; %s in the question shows the default, which Enter takes. False: cancelled.
bool askText(unsigned question, ZrString& text, const ZrString& byDefault = {});
