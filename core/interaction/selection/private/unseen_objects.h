// What a search has found though nobody sees it, or has left out: whoever erases or moves it would hear of
// that too late.
#pragma once

#include "runtime/ZrString.h"
#include "selected/selection_codes.h"

class ZrQueryEntity;

// Behind the number of objects: ", 2 of them on layers that are off". Empty: all is seen, and nothing stays
// out.
ZrString unseenInWords(const ZrQueryEntity& query, LNSEL_TYP how);
