#include "requests/typed_sizes.h"

#include "application/ZrDocGlobals.h"

namespace
{
struct AskedSizes {
    int open = 0;
    std::optional<double> given;
};

AskedSizes& asked()
{
    static AskedSizes noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<AskedSizes>() : noDocument;
}
} // namespace

NumbersAreSizes::NumbersAreSizes()
{
    ++asked().open;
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

void NumbersAreSizes::note(double size)
{
    asked().given = size;
}
