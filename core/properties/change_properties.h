// CHPROP: gives the selected objects other properties.
#pragma once

void cprop();
