// LAYER: makes layers and changes how their objects look. COLOR and LWEIGHT say it for new objects.
#pragma once

void ccLAYER();
void cchLAYER();
void ccCOLOR();
void cchCOLOR();
void ccLWEIGHT();
void cchLWEIGHT();
// The dialog for widths of lines. 1: there is none, so the user is asked on the command line.
int lineweightsettings(bool invokedFromOptions);
