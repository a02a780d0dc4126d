// -LAYER: makes layers and changes how their objects look.
#pragma once

void ccLAYER();
void cchLAYER();
void ccCOLOR();
void cchCOLOR();
void ccLWEIGHT();
void cchLWEIGHT();
