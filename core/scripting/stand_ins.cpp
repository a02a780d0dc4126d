// The least honest answer of list programs, until those are built.
#include "scripting/lisp_requests.h"

bool enableLisp()
{
    return false;
}
