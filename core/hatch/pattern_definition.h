// What a typed pattern name means.
#pragma once

#include <cstddef>

class ZrHatchPatternAcquisition
{
public:
    static int valid_hpname(wchar_t* name, std::size_t size); // the kind of pattern; below 0: not valid
    static int parse_hstyle(wchar_t* name);                   // how islands are treated
};
