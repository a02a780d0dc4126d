// LINETYPE: loads linetypes from files, lists them, writes new ones, and chooses that of new objects.
#pragma once

void ccLINETYPE();
void cchLINETYPE();
void listLinetypes(); // of the drawing
