// How lines of an object look, for those that it doesn't draw itself.
#pragma once

#include "drawcontext/ZrGiSubEntityTraitsImp.h"

struct OutlineLook {
    ComplexColor colour; // as it is seen: paler than the object's, maybe
    OutputLook look;
    double dashes = 1; // how long they are

    bool operator==(const OutlineLook&) const = default;
};
