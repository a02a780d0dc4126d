// Lines and letters in white are seen on a dark screen, and on areas of a sheet, but not on bare paper.
#pragma once

class HardVrel;

bool mayHoldWhiteInk(); // the drawing: others needn't be looked through
bool isWhiteOnPaper(const HardVrel& page, double stepsPerMillimetre);
