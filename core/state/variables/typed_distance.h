// Lengths as users type them.
#pragma once

bool scanDistance(const wchar_t* text, double* value); // in the drawing's linear units
