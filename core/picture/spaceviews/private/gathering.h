// What faces and lines are gathered from.
#pragma once

#include <functional>

#include "database/stub.h"

class ZrViewport;

// All that lies in the space which the viewport shows, the lowest first. False: the user interrupts, or
// `take` has answered false.
bool takeDrawnObjects(const ZrViewport& viewport, const std::function<bool(ZrDbStub* object)>& take);
