// What plot devices answer, beyond what everything answers.
#pragma once

#include "runtime/status.h"

namespace PlotStatus
{
inline constexpr auto MediaNotMade = static_cast<Zorv::ErrorStatus>(337);
inline constexpr auto MissingData = static_cast<Zorv::ErrorStatus>(431);
inline constexpr auto DeviceFailed = static_cast<Zorv::ErrorStatus>(503);
inline constexpr auto DeviceFileMissing = static_cast<Zorv::ErrorStatus>(504);
} // namespace PlotStatus
