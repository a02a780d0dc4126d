// A module may bring dialogs for tolerances and dimension styles. False: there is none, or nothing was
// changed.
#pragma once

class ZrDbDatabase;
class ZrDbDimStyleTableRecord;
class ZrDbFcf;

bool zredEditToleranceInteractive(ZrDbFcf* tolerance); // open for writing
// The style is open for writing; what the options mean is up to the module.
bool zredEditDimstyleInteractive(ZrDbDatabase* drawing, ZrDbDimStyleTableRecord* style, int option);
bool zredEditDimstyleInteractiveEx(ZrDbDatabase* drawing, ZrDbDimStyleTableRecord* style, int option,
                                   const wchar_t* title, int further);
