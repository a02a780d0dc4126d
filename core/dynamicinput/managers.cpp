#include "dynamicinput/CZrPointerInput.h"

CZrDynInput* getPointerInputManager()
{
    return CZrPointerInput::current();
}

CZrDynInput* zredGetCurDynInputManager()
{
    return CZrPointerInput::current();
}
