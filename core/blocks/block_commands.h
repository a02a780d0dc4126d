// -BLOCK makes a block of objects, -INSERT shows one.
#pragma once

void ccBLOCK();
void cchBLOCK();
void ccINSERT();
void cchINSERT();
void minsertCmd(); // in rows and columns
