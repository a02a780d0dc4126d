// What is drawn over and around viewports: frames, icons, markers.
#pragma once

#include "base/forward.h"

class ZrVportUiElementsMgr
{
public:
    static void initialize();
    static void terminate();
};
