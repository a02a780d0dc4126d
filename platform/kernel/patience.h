// An edit ends when the user presses Escape, and when it has taken longer than anybody waits for it. The
// kernel can't always be stopped at once: it works on a thread of its own, which is left alone then.
#pragma once

#include <functional>

#include <Message_ProgressIndicator.hxx>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// The work owns what it needs and shares it with nobody, as another edit may begin while it still runs.
ShapeResult donePatiently(std::function<ShapeResult()> work);
SharedShape ownCopy(const SharedShape& shape); // for it

void demandPatience(); // throws once it is over

// For makers that ask now and then whether they may go on.
Handle(Message_ProgressIndicator) newWatch();

template <class Maker> void buildPatiently(Maker& maker)
{
    const Handle(Message_ProgressIndicator) watch = newWatch();
    maker.Build(watch->Start());
    demandPatience();
}
} // namespace zr::kernel
