#pragma once

#include <optional>

// Menus open a dialog at a tab, and give its number behind the command. Nothing: cancelled.
std::optional<int> askDialogTab();
