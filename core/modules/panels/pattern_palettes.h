// Patterns in windows of the host, for dialogs and panels of hatches.
#pragma once

#include <functional>

#include "runtime/ZrString.h"

// 0: the user has picked one; -1: he hasn't, or nobody shows them. In toggle mode a second call closes it.
int pattern_palette(const ZrString& now, ZrString& picked, bool showsCustom = false, bool toggles = false);
int toggle_pattern_palette(const ZrString& now, ZrString& picked);
void pattern_palette_show(int& type, ZrString& name); // both stay unless the user confirms others

// Under the names that people know: "ISO02W100".
bool OPMFillPatternList(const std::function<void(const ZrString& name)>& add); // false: there is no file
bool OPMGetPatName(int index, ZrString& name);
