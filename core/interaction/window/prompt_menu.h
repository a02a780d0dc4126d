// The menu of the right mouse button in a host that has none of its own.
#pragma once

#include <vector>

class ZrContextMenuAddOnProvider;

// What the prompt offers, or commands when none runs. It is Enter where the user wants no menu
// (SHORTCUTMENU). False: nothing was chosen.
bool answerByMenu(const std::vector<ZrContextMenuAddOnProvider*>& additions);
