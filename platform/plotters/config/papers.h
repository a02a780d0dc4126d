// Papers that every device knows, and layouts without a device.
#pragma once

#include "plotters/config/media.h"

struct MR_Standard_Paper {
    const wchar_t* canonical;
    double width, height, marginX,
        marginY; // inches, millimetres or pixels, as the group says; both margins together
    MR_Media_Group::Enum group;
};

inline constexpr MR_Standard_Paper standardPapers[] = {
#define ZR_PAPER(canonical, width, height, marginX, marginY, group)                                          \
    {canonical, width, height, marginX, marginY, group},
#include "plotters/config/papers.inc"
#undef ZR_PAPER
};
