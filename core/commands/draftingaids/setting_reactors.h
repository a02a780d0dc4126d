// They listen to variables of the runtime's dictionary for as long as the core runs.
#pragma once

void initSettingsSysVarReactors();
void termSettingsSysVarReactors();

void showLooks(); // of lines and highlights, on all displays, as the user has chosen them
