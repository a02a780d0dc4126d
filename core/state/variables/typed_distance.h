// Lengths as users type them.
#pragma once

// In the drawing's linear units, or in those given: 3 and 4 take feet, inches and fractions, as in 5'-3 1/2".
bool get1dist(const wchar_t* text, double* value);
bool get1dist1(const wchar_t* text, double* value, int units);
