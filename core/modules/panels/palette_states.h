// Which of its palettes and windows are open: hosts say so, and programs read it in variables such as
// OPMSTATE.
#pragma once

#include "runtime/status.h"

void OPMActiveState(int isOpen); // properties
void dbConnectActiveState(int isOpen);
void CTQSetState(int isOpen);
void TPSetState(int isOpen);
void APSetState(int isOpen);
void SSMSetState(int isOpen);
void LayerManagerSetState(int isOpen);
void ParametersSetStatus(int isOpen);
void MSMSetState(int isOpen);
void DRSetState(int isOpen);
void QCSetState(int isOpen);
void ShowPaletteSetState(int isOpen);
void AppStatusBarSetState(int isOpen);
void LightListSetState(int isOpen);
void SunPropertiesSetState(int isOpen);
void MaterialEditorSetState(int isOpen);
void MaterialBrowserSetState(int isOpen);
void CleanScreenSetState(int isOpen); // the drawing alone is seen
void ERSetState(int isOpen);          // references
void RenderPrefsSetState(int isOpen);
void RenderEnvSetState(int isOpen);

// While it is on, palettes don't let the drawing shine through, whatever the user wants: the second bit of
// PALETTEOPAQUE, which nobody else changes.
Zorv::ErrorStatus ForceTransparencyOff(bool off);
