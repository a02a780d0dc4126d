// Photos are picked by clicks into them, also where blocks show them.
#pragma once

#include <memory>
#include <vector>

#include "runtime/forward.h"

class ZrGeCurve3d;

// Round what is seen of them, in the world: an odd number of sides lies on the way out. None: it is no photo
// and shows none.
std::vector<std::unique_ptr<ZrGeCurve3d>> sidesOfPhotos(const ZrDbStub& entity);
