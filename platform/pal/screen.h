// What the screen is like.
#pragma once

#include "runtime/forward.h"

template <class T> struct ZrPoint;

namespace Quenlark::Zorvexa::PAL
{
namespace Color
{
unsigned int getSysColor(int index); // 0x00BBGGRR
}

namespace DeviceCaps
{
bool initDeviceCaps();
double getDpiScalingValue();
int getLogicalPixelsX();
int getLogicalPixelsY();
} // namespace DeviceCaps

double GetBackingScaleFactor();

namespace OnCanvasUI
{
ZrPoint<int> getDynamicInputOffset();
void getDynamicInputPosition(ZrPoint<int>& position);
} // namespace OnCanvasUI

namespace Clipboard
{
unsigned int registerClipboardFormat(const wchar_t* name); // one number a name, from 0xC000
}
} // namespace Quenlark::Zorvexa::PAL
