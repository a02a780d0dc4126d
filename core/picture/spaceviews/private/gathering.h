// What faces and lines are gathered from.
#pragma once

#include <functional>
#include <span>

#include "database/stub.h"

class ZrGiContextImp;
class ZrViewport;

using StubSpan = std::span<ZrDbStub* const>;

// What is drawn now. Samples, which belong to no drawing, lie on no layer.
bool isOnHiddenLayer(const ZrGiContextImp& context, const ZrViewport& viewport);

// All that lies in the space which the viewport shows, the lowest first. False: the user interrupts, or
// `take` has answered false. `expect` hears of a few hundred objects before they come.
bool takeDrawnObjects(const ZrViewport& viewport, const std::function<bool(ZrDbStub* object)>& take,
                      const std::function<void(StubSpan next)>& expect = {});
