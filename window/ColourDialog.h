// The colours that drawings know by number, and any other one.
#pragma once

#include "gi/colour.h"

#include <optional>

class QWidget;

// Nothing: the user stays with what was.
std::optional<ZrCmColor> chooseColour(const ZrCmColor& now, bool offersByLayer, bool offersOthers,
                                      QWidget& window);
