// Values that people read and type as words.
#pragma once

#include "variables/AbstractSysVar.h"

// How a whole number is asked for where words stand for some values. Keywords count from 1.
struct NumberWords {
    unsigned prompt = 0;   // messages; 0: the usual one
    unsigned keywords = 0; // 0: numbers only
    unsigned expected = 0; // what the user reads after another answer
};
NumberWords numberWords(const AbstractSysVar& variable);
bool valueOfKeyword(const AbstractSysVar& variable, int keyword, int& value);
ZrString wordOfValue(const AbstractSysVar& variable, int value); // empty: shown as a number

// Of a text that "." may stand for.
ZrString explanationOfDot(const AbstractSysVar& variable); // for the prompt
ZrString wordForDot(const AbstractSysVar& variable);       // instead of ".", or itself
unsigned textKeywords(const AbstractSysVar& variable);     // a message; 0: none
ZrString textOfKeyword(const AbstractSysVar& variable, int keyword);
