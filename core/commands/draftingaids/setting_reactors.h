// They listen to variables of the runtime's dictionary for as long as the core runs.
#pragma once

void initSettingsSysVarReactors();
void termSettingsSysVarReactors();
