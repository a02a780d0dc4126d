// An edit ends when the user presses Escape, and when it has taken longer than anybody waits for it. The
// kernel can't always be stopped at once: it works on a thread of its own, which is left alone then.
#pragma once

#include <chrono>
#include <functional>

#include <Message_ProgressIndicator.hxx>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// What changes a face or an edge, and what gives a whole skin another place.
constexpr std::chrono::milliseconds forParts(3000), forSkins(20000);
// Bodies of thousands of faces take longer where all goes well, too, and so do the rims of wheels.
std::chrono::milliseconds forPartsOf(const Shape& shape, std::size_t blendedEdges = 0);

// The work owns what it needs and shares it with nobody, as another edit may begin while it still runs.
ShapeResult donePatiently(std::function<ShapeResult()> work, std::chrono::milliseconds most = forParts);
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
