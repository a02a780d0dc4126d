// Names of the plot styles that new drawings, objects and layers get.
#pragma once

#include "base/forward.h"

int getDefPlotStyle(const wchar_t*& name);
int getDefLayerZeroPlotStyle(const wchar_t*& name);
void addUniqueToPlotStyleNameDictionary(const wchar_t* name);
bool plotStyleNameExistsInDictionary(const wchar_t* name);
int plotStylePolicy(); // 0: named styles; else colours choose them
