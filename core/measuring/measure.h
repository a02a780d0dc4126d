// DIST and AREA.
#pragma once

void distcm();
void area();
