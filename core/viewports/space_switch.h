// Between the sheet of a layout and its viewports.
#pragma once

#include "base/forward.h"

int chg_space(bool toPaper);
int chg_spac1(bool toPaper);
bool getvports();
void vportsynch();
void putvplist2();
