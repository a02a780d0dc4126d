// CHPROP and CHANGE: give the selected objects other properties.
#pragma once

void cprop();
void changeSelectedProperties(); // of the document's selection
void changeCmd();                // CHANGE: also places and sizes
