// Measures that follow the pointer: how long the lines round it are, how far apart, at which angles, and how
// large the areas that the user clicks into.
#pragma once

class Answer;
class MeasuredMarks;

bool canMeasureQuickly();                    // only where the drawing is seen from above
Answer measureQuickly(MeasuredMarks& marks); // until an option of MEASUREGEOM is typed, or Enter

void startQuickMeasuring(); // QUICKMEASUREENABLED tells whether it can be done
void stopQuickMeasuring();
