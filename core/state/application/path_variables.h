// Folders of this user and machine as "%Names%", so that stored paths also hold elsewhere.
#pragma once

#include "runtime/forward.h"

// Lists of folders too, separated by ";". False: nothing was replaced.
bool ExpandPathVariables(ZrString& text);
bool SubstitutePathVariables(ZrString& text);
bool ExpandUserProfileVariables(ZrString& text); // the home folder alone
bool SubstituteUserProfileVariables(ZrString& text);

void regStringExpander(); // the settings store keeps the home folder as a name
void unregStringExpander();
