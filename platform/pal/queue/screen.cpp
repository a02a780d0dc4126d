#include "pal/screen.h"

#include "pal/Seat.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <vector>

namespace
{
// One light palette, by the numbers that callers ask with: scroll bar, desktop, titles, menu, window …
std::array<std::uint32_t, 31> palette{0xC8C8C8, 0x000000, 0xD1B499, 0xDBCDBF, 0xF0F0F0, 0xFFFFFF, 0x646464,
                                      0x000000, 0x000000, 0x000000, 0xB4B4B4, 0xFCF7F4, 0xABABAB, 0xD77800,
                                      0xFFFFFF, 0xF0F0F0, 0xA0A0A0, 0x6D6D6D, 0x000000, 0x000000, 0xFFFFFF,
                                      0x696969, 0xE3E3E3, 0x000000, 0xE1FFFF, 0x000000, 0xCC6600, 0xEAD1B9,
                                      0xF2E4D7, 0xD77800, 0xF0F0F0};

constexpr double InchPixels = 96;
} // namespace

namespace zr
{
std::uint32_t Seat::systemColour(int index) const
{
    return index >= 0 && index < static_cast<int>(palette.size()) ? palette[index] : 0;
}

} // namespace zr

namespace Quenlark::Zorvexa::PAL
{
using zr::Seat;

unsigned int Color::getSysColor(int index)
{
    return Seat::get().systemColour(index);
}

bool DeviceCaps::initDeviceCaps()
{
    return true;
}

double DeviceCaps::getDpiScalingValue()
{
    return Seat::get().screen().scale;
}

int DeviceCaps::getLogicalPixelsX()
{
    return static_cast<int>(InchPixels * Seat::get().screen().scale);
}

int DeviceCaps::getLogicalPixelsY()
{
    return getLogicalPixelsX();
}

double GetBackingScaleFactor()
{
    return Seat::get().screen().scale;
}

ZrPoint<int> OnCanvasUI::getDynamicInputOffset()
{
    const tagPOINT offset = Seat::get().screen().dynamicInputOffset;
    return {offset.x, offset.y};
}

void OnCanvasUI::getDynamicInputPosition(ZrPoint<int>&) {}

unsigned int Clipboard::registerClipboardFormat(const wchar_t* name)
{
    constexpr unsigned int First = 0xC000;
    static std::mutex mutex;
    static std::vector<ZrString> names;
    const std::lock_guard lock(mutex);
    const auto known = std::find_if(names.begin(), names.end(),
                                    [name](const ZrString& each) { return each.equalsNoCase(name); });
    const auto place = static_cast<unsigned int>(known - names.begin());
    if (known == names.end())
        names.push_back(name);
    return First + place;
}
} // namespace Quenlark::Zorvexa::PAL
