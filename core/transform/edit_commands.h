// MOVE, COPY, ROTATE, SCALE and MIRROR: objects go through one transformation, and are seen at their new
// place before it is chosen.
#pragma once

void moveCmd();
void stretchCmd();
void copyCmd();
void rotateCmd();
void scaleCmd();
void mirrorCmd();
