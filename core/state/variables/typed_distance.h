// Lengths as users type them.
#pragma once

// In the drawing's linear units, or in those given: 3 and 4 take feet, inches and fractions, as in 5'-3 1/2".
bool scanDistance(const wchar_t* text, double* value);
bool scanDistanceIn(const wchar_t* text, double* value, int units);
