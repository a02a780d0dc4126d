// When a viewport shows the icon of its coordinate system.
#pragma once

#include "viewports/ZrViewport.h"

inline constexpr short kIconOn = 1, kIconAtOrigin = 2; // bits of UCSICON

bool isIconAllowed(ZrViewport::Context context); // users may switch it off for all views of a kind
