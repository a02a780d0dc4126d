// Measures that follow the pointer: how long the lines round it are, how far apart, at which angles, and how
// large the areas that the user clicks into.
#pragma once

class MeasuredMarks;

bool canMeasureQuickly(); // only where the drawing is seen from above
// Until a keyword of MEASUREGEOM is typed, whose number it answers; else a UDStatus.
int measureQuickly(MeasuredMarks& marks);

void startQuickMeasuring(); // QUICKMEASUREENABLED tells whether it can be done
void stopQuickMeasuring();
