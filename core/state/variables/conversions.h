// Numbers and angles to texts and back, for applications. Units as LUNITS and AUNITS have them; -1, also for
// the precision: as the drawing has it. All answer a ListStatus.
#pragma once

#include "runtime/ZrString.h"

int zrdbRToS(double value, ZrString& text, int units, int precision);
int zrdbAngToS(double angle, ZrString& text, int units, int precision);    // from the drawing's base angle
int zrdbRawAngToS(double angle, ZrString& text, int units, int precision); // as it stands
ZrString directionAsTyped(double angle); // the same, with as many decimals as it needs
int zrdbRToS(double value, int units, int precision, wchar_t* buffer, std::size_t size);
int zrdbAngToS(double angle, int units, int precision, wchar_t* buffer, std::size_t size);
int zrdbRawAngToS(double angle, int units, int precision, wchar_t* buffer, std::size_t size);

int zrdbDisToF(const wchar_t* text, int units, double* value);
int zrdbAngToF(const wchar_t* text, int units, double* angle);
int zrdbRawAngToF(const wchar_t* text, int units, double* angle);

// So many places that the text reads back as the same number, and no more.
int zrdbRToSHighPrecision(double value, ZrString& text, int units);
int zrdbAngToSHighPrecision(double angle, ZrString& text, int units);
