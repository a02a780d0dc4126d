// The least honest answers of list programs and their selection sets, until those are built.
#include "scripting/lisp_requests.h"
#include "scripting/selection_sets.h"

bool enableLisp()
{
    return false;
}

int ssgetback(SSet&, int, const wchar_t*)
{
    return -1;
}
