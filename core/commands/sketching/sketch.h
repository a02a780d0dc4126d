// SKETCH draws what the pointer draws.
#pragma once

void sketchCmd();
