// What a font for PostScript printers holds, without its encryption.
#pragma once

#include <array>
#include <map>

#include "fonts/type1_font.h"

namespace zr
{

struct Type1Font {
    std::array<double, 6> matrix{1, 0, 0, 1, 0, 0};
    std::array<std::string, 256> encoding;     // names of glyphs
    std::map<std::string, std::string> glyphs; // their programs
    std::map<long long, std::string> subroutines;
};

// False: it is none. What is wrong in it is added to the faults.
bool readType1(std::string_view file, Type1Font& font, CompiledFont& result);

std::string_view standardGlyphName(int code); // of the encoding that accented letters refer to

} // namespace zr
