// What the user has set, as it is while the program runs: one field a preference, with the value that system
// variables and application defaults show too. Profiles keep it between runs. Begins with the defaults.
#pragma once

#include "runtime/variable_rows.h"
#include "runtime/ZrString.h"

struct PreferenceBlock {
    using Int8 = signed char;
    using Int16 = short;
    using Int32 = int;
    using Bool = bool;
    using Buffer = ZrString;
    using String = ZrString;

#define ZR_KEPT_VARIABLE(field, kind, section, key, variable, flags) kind field = firstValue<kind>(variable);
#define ZR_SAME_VARIABLE(...)
    // A default may be given as an unsigned colour.
#define ZR_PREFERENCE(field, kind, section, key, defaultValue, least, greatest, flags)                       \
    kind field = kind(defaultValue);
#include "settings/preferences.inc"
#undef ZR_KEPT_VARIABLE
#undef ZR_SAME_VARIABLE
#undef ZR_PREFERENCE

    bool wasLoaded = false; // before that nothing is written back
};

PreferenceBlock& prefs();
