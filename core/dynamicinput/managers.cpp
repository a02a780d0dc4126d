#include "dynamicinput/CZrDynInput.h"

CZrDynInput* getPointerInputManager()
{
    return nullptr;
}

CZrDynInput* zredGetCurDynInputManager()
{
    return nullptr;
}
