// Commands that make solids and surfaces of lines, and one of the other.
#pragma once

void extrudeCommand();
void revolveCommand();
void sweepCommand();
void loftCommand();
void planesurfCommand();
void thickenCommand();
void convToSolidCommand();
void convToSurfaceCommand();
void ccCONVTONURBS();
