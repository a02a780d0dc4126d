// Splines that commands bend, and other curves that can become some.
#pragma once

#include <memory>

#include "runtime/ZrDbObjectId.h"

class ZrDbSpline;

std::unique_ptr<ZrDbSpline>
splineOf(ZrDbObjectId id); // a copy, or what another curve becomes; null: it can't
// Or a surface with control points. Null: the command ends.
ZrDbObjectId askSpline(unsigned question);
