// Solids that an older modeller left in drawings: a block reference shows each, and remembers how it is made.
#pragma once

void lgsConvertCommand(); // LGSCONVERT
