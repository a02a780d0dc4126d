/*
 * Picks the current dynamic input: the dimension input comes first, the pointer input where there
 * is none.
 */
#include "dynamicinput/CZrDimensionInput.h"
#include "dynamicinput/CZrPointerInput.h"

CZrDynInput* getPointerInputManager()
{
    return CZrPointerInput::current();
}

CZrDynInput* zredGetCurDynInputManager()
{
    if (CZrDynInput* const sizes = CZrDimensionInput::current())
        return sizes;
    return CZrPointerInput::current();
}
