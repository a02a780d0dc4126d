// Numbers as the current drawing's settings show them: "%.12q0" and its kin in message texts.
#pragma once

#include "runtime/ZrString.h"

class ZrRxUnitStyle
{
public:
    enum Mode : int {
        Distance = 0,      // in the current linear units
        Number = 1,        // in their style, without units
        Angle = 2,         // from the drawing's base angle, in its direction
        RawAngle = 3,      // as it stands
        MeasuredAngle = 4, // both, with enough decimals for what was measured
        MeasuredRawAngle = 5,
        Factor = 6 // no length: in decimals, whatever the units
    };

    virtual ~ZrRxUnitStyle() = default;
    // In radians and drawing units. Mode is the digit behind the q.
    virtual ZrString write(double value, int mode) const = 0;
    // For "%q*": a word with the mode in its low byte and further settings above.
    virtual ZrString writeByWord(double value, int word) const = 0;
};
