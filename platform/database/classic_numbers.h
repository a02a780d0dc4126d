// Numbers and angles as users type them. False: the text is none, and the value stays.
#pragma once

bool scannat(const wchar_t* text, int* value);                     // a whole number from 0 on
bool scanrval(const wchar_t* text, double* value, bool fractions); // fractions: "3-1/2" too

// How much of the drawing's settings counts; more "<" before an angle count less.
namespace AngleMode
{
inline constexpr int Drawing = 1; // units, base angle and direction
inline constexpr int Degrees = 2; // from the X axis, counter-clockwise
inline constexpr int Units = 3;   // the same in the drawing's units
} // namespace AngleMode

// Radians; raw: as typed. Units as AUNITS has them; -1: the drawing's.
bool getang(const wchar_t* text, int mode, double* angle, double* raw = nullptr, int units = -1);
