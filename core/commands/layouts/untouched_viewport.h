#pragma once

#include "runtime/ZrDbObjectId.h"

struct TileArea;

// The viewport that a new sheet begins with, or that MVIEW fits into it, as long as nobody has done anything
// to it: when the paper becomes another one while this lives, it fills that. A scale that somebody has chosen
// stays.
class UntouchedViewport
{
public:
    UntouchedViewport();
    ~UntouchedViewport();
    UntouchedViewport(const UntouchedViewport&) = delete;
    UntouchedViewport& operator=(const UntouchedViewport&) = delete;

private:
    ZrDbObjectId m_viewport;        // null: there is none
    TileArea (*m_area)() = nullptr; // that it fills
};
