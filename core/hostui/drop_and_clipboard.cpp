// Nothing can be pasted or dropped yet.
#include "hostui/drop_and_clipboard.h"

bool CZrClipBoard::Paste(bool, bool)
{
    return false;
}

void DisplayWindowIfOLEAuto() {}

void Quenlark::Zorvexa::Core::onOlePreviewReady() {}
