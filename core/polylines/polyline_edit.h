// PEDIT: changes a polyline as a whole.
#pragma once

void peditCmd();
