// The colours that drawings know by number, and any other one.
#pragma once

#include "gi/colour.h"

#include <QString>

#include <optional>

class QWidget;

struct OfferedColours { // beside those with numbers
    bool byLayer = false, others = false;
    QString none = {}; // what it is called to have no color; empty: there must be one
};
// Nothing: the user stays with what was.
std::optional<ZrCmColor> chooseColour(const ZrCmColor& now, const OfferedColours& offered, QWidget& window);
