/*
 * Keeps, with each document, how many of these objects are open and whether a number answered as a
 * direction; the static functions reach the same record without an object.
 */
#include "requests/typed_directions.h"

#include "application/ZrDocGlobals.h"

namespace
{
struct AskedDirections {
    int open = 0;
    bool wereGiven = false;
};

AskedDirections& asked()
{
    static AskedDirections noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<AskedDirections>() : noDocument;
}
} // namespace

NumbersAreDirections::NumbersAreDirections()
{
    // A count, not a flag: when an inner object ends, 2 becomes 1 and numbers are still
    // directions.
    ++asked().open;
    asked().wereGiven = false;
}
NumbersAreDirections::~NumbersAreDirections()
{
    --asked().open;
}

bool NumbersAreDirections::wereGiven() const
{
    return asked().wereGiven;
}

bool NumbersAreDirections::isSo()
{
    return asked().open > 0;
}

void NumbersAreDirections::note()
{
    asked().wereGiven = true;
}
