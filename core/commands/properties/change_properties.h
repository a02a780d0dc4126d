// CHPROP and CHANGE: give the selected objects other properties.
#pragma once

void cprop();
bool selectToChange();           // false: nothing was selected
void changeSelectedProperties(); // of the document's selection
void changeCmd();                // CHANGE: also places and sizes
