// Numbers of variables that people read and type as words.
#pragma once

#include "variables/AbstractSysVar.h"

ZrString keywordsOfValues(const AbstractSysVar& variable); // empty: numbers only
// The keyword's number counts from 1.
bool valueOfKeyword(const AbstractSysVar& variable, int keyword, int& value);
ZrString wordOfValue(const AbstractSysVar& variable, int value); // empty: shown as a number
