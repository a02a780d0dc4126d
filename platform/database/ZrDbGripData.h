// A grip that its maker knows again by something of his own, in place of a number.
#pragma once

#include <memory>

#include "geometry/points.h"

class ZrDbGripData
{
public:
    ZrGePoint3d point; // in the world
    std::shared_ptr<void> appData;
};
