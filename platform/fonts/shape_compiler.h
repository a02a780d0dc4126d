// Turns the text that describes shapes (.shp) into the compiled form that drawings use (.shx).
#pragma once

#include <string>
#include <string_view>

namespace zr
{

enum class ShapeFault : int {
    None = 0,
    NoDefinition = 1, // a line that should begin one doesn't
    BadNumber = 2,
    BadLength = 3,
    EndsInside = 4,
    BadValue = 5,
    TooManyValues = 6,
    EndsEarly = 7,
    NoEnd = 8,
    BadRadius = 10,
    BadOctant = 11,
    DefinedTwice = 12,
    BadBigFont = 13,
    NoRoom = 15,
    BadSymbol = 16
};

struct CompiledShapes {
    std::string bytes; // nothing after a fault
    int count = 0;
    ShapeFault fault = ShapeFault::None;
    int line = 0;        // where it was found, from 1
    long long value = 0; // what is wrong, where the fault is about a number
};
CompiledShapes compileShapes(std::string_view source);

} // namespace zr
