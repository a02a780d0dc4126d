// A program that changes the place, angle or size of a symbol in its list leaves the symbol's texts where
// they are, for older ones go on to move these themselves. At its end the user hears how many stayed behind.
#pragma once

class ZrDbObject;

void noteTextsOf(const ZrDbObject& changing); // before a list changes it
