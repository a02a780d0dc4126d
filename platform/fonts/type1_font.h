// Fonts for PostScript printers (Type 1, .pfb and .pfa) as shape files, so that drawings can use them.
#pragma once

#include <set>
#include <string>
#include <string_view>

namespace zr
{

struct Type1Fault {
    enum Kind : int {
        NotHexadecimal,
        NoEncoding, // it has one of its own, without a name in it
        StrayData,  // that belong to no glyph
        SubroutineMissing,
        SubroutinesTooDeep,
        StrayReturn,
        StackIsFull,
        OperandMissing,
        UnknownRoutine,
        GlyphTooLong
    };
    Kind kind;
    long long value = 0; // the number of the subroutine or routine

    auto operator<=>(const Type1Fault&) const = default;
};

struct CompiledFont {
    std::string bytes; // empty: it is no such font, or can't be read
    std::string name;  // as it calls itself, if it does
    std::set<Type1Fault> faults;
};
CompiledFont compileType1(std::string_view file);

} // namespace zr
