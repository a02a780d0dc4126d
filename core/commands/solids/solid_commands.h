#pragma once

void boxCommand();
void wedgeCommand();
void cylinderCommand();
void coneCommand();
void sphereCommand();
void torusCommand();
void pyramidCommand();
void polysolidCommand();
