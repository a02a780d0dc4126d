// Entities don't draw themselves yet.
#include "regeneration/regenerate.h"

void tregenall(bool, bool, bool) {}
