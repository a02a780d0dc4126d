// Variables that are saved with the drawing. Drawings have no header yet.
#include "variables/private/value_places.h"

const ValuePlace headerPlace{[](const asymb&) { return false; }, nullptr, nullptr, nullptr, true};
