// DIST, AREA, STATUS and TIME.
#pragma once

void distcm();
void area();
void statusCommand();
void timecmd();
