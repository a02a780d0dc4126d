// -BLOCK makes a block of objects, -INSERT shows one, EXPLODE takes it apart.
#pragma once

void ccBLOCK();
void cchBLOCK();
void ccINSERT();
void cchINSERT();
void minsertCmd(); // in rows and columns
void explodeCmd();
void xClip(); // references show a part of their block
