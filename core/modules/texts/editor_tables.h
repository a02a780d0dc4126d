// Lists that a host shows beside an open text: symbols, languages, spacings, columns and heights.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

void IPEGetSymbolCount(int& count);
unsigned IPEGetSymbol(int row); // a letter, or a SymbolRow; 0: there is no such row

// The user's own symbols, "name\tcontents". False: there are none, and those that were read last stay.
bool get_custom_macros(ZrArray<ZrString>& list);
ZrString IPEGetCustomMacro(int number); // contents, from 1; as they were read last

// Character sets, as fonts name them.
int IPEGetLanguageId(int row);        // the first one, if there is no such row
int IPEGetLanguageIndex(int charset); // -1: it isn't listed

const double* IPEGetLineSpacings(double& count);
const int* IPEGetStaticColumns(int& count);
const double* IPEGetTextHeightHistory(double& count); // the newest first
bool IPESaveTextHeight(double height);                // false: it is there already

// Lengths as the drawing shows them. False: it is none.
bool IPEStringToNumber(const ZrString& text, double& number);
bool IPENumberToString(double number, ZrString& text);
