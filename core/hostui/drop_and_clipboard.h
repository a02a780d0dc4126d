// Clipboard, drag and drop, and embedded objects.
#pragma once

#include "base/forward.h"

class CZrClipBoard
{
public:
    static bool Paste(bool first, bool keepCoordinates);
};

void DisplayWindowIfOLEAuto();

namespace Quenlark::Zorvexa::Core
{
void onOlePreviewReady();
}
