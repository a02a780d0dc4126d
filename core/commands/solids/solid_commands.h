#pragma once

void boxCommand();
void wedgeCommand();
void cylinderCommand();
void coneCommand();
void sphereCommand();
void torusCommand();
void pyramidCommand();
void polysolidCommand();
void presspull();   // faces of solids and areas, until Enter
void impliedface(); // one area
