// Commands that make solids of outlines.
#pragma once

void extrudeCommand();
void revolveCommand();
void sweepCommand();
void loftCommand();
