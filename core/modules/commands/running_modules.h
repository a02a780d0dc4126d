// For modules that clear the way, or bring others in.
#pragma once

int zredEatCommandThroat(); // drops what was typed ahead and cancels what runs. 0: there is no command line
int ZrEdDemandLoadedCmd(const wchar_t* command,
                        bool isInsideAnother); // ZorvAppInfo::LoadResult of who has it
void zredUnloadAllApps(bool asCommand);
