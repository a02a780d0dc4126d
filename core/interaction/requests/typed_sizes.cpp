/*
 * Keeps the open count, the sign rule and the size given with each document, so that whoever reads
 * the answer can note a size without having the object.
 */
#include "requests/typed_sizes.h"

#include "application/ZrDocGlobals.h"

namespace
{
struct AskedSizes {
    int open = 0;
    NumbersAreSizes::Sign sign{};
    std::optional<double> given;
};

AskedSizes& asked()
{
    static AskedSizes noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<AskedSizes>() : noDocument;
}
} // namespace

NumbersAreSizes::NumbersAreSizes(Sign sign)
{
    ++asked().open;
    asked().sign = sign;
    asked().given.reset();
}
NumbersAreSizes::~NumbersAreSizes()
{
    --asked().open;
}

std::optional<double> NumbersAreSizes::given() const
{
    return asked().given;
}

bool NumbersAreSizes::areSo()
{
    return asked().open > 0;
}

bool NumbersAreSizes::note(double size)
{
    // With IsOfPointer 0 and -5 are refused and the earlier size stays; with Counts both are kept.
    const bool isPossible = size > 0 || asked().sign == Sign::Counts;
    if (isPossible)
        asked().given = size;
    return isPossible;
}
