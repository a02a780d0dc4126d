// Fields that are read key by key, with an editing of their own: a blank or Enter ends one, and inside quotes
// a blank belongs to it.
#pragma once

int mgdat(); // into tbfr; its length, or 1 when it was cancelled (tbfr holds the cancel character)

// One field as a number. False: it is none, and the value stays.
bool scandist(double* value); // a length in the drawing's units
bool scan(double* value);
bool scan(int* value);
