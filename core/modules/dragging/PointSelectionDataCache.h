// How a jig's point was entered, for commands that look at it later.
#pragma once

#include <cstdint>

#include "input/ZrEdJigInputHelper.h"
#include "requests/upacket.h"

class PointSelectionDataCache
{
public:
    PointSelectionDataCache() = default;
    PointSelectionDataCache(unsigned resultBits, int device) { set_data(resultBits, device); }
    explicit PointSelectionDataCache(const ZrEdJigInputData& input) { set_data(input); }

    void set_data(unsigned resultBits, int device) // InputResult; 0: no device
    {
        m_resultBits = resultBits;
        m_device = device;
    }
    void set_data(const ZrEdJigInputData& input)
    {
        set_data(input.packet ? input.packet->resultBits : 0, input.device);
    }
    // The device in the upper half.
    std::uint64_t data() const
    {
        return static_cast<std::uint64_t>(static_cast<std::uint32_t>(m_device)) << 32 | m_resultBits;
    }
    static std::uint64_t convert(const ZrEdJigInputData& input)
    {
        return PointSelectionDataCache(input).data();
    }

private:
    std::uint32_t m_resultBits = 0;
    std::int32_t m_device = 0;
};
