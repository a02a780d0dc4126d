// What plot devices answer, beyond what everything answers.
#pragma once

#include "runtime/status.h"

namespace PlotStatus
{
inline constexpr auto MediaNotMade = static_cast<Zorv::ErrorStatus>(337);
inline constexpr auto MissingData = static_cast<Zorv::ErrorStatus>(431);
inline constexpr auto DeviceFailed = static_cast<Zorv::ErrorStatus>(503);
inline constexpr auto DeviceFileMissing = static_cast<Zorv::ErrorStatus>(504);
// A sheet that can't be plotted.
inline constexpr auto NoLayout = static_cast<Zorv::ErrorStatus>(507);
inline constexpr auto SettingsOfOtherSpace = static_cast<Zorv::ErrorStatus>(508);
inline constexpr auto DevicePlotsNothing = static_cast<Zorv::ErrorStatus>(509);
inline constexpr auto NoSuchPaper = static_cast<Zorv::ErrorStatus>(510);
inline constexpr auto ViewOfOtherSpace = static_cast<Zorv::ErrorStatus>(511);
inline constexpr auto EmptyWindow = static_cast<Zorv::ErrorStatus>(512);
inline constexpr auto SheetOfModel = static_cast<Zorv::ErrorStatus>(513);
inline constexpr auto PaperNotMade = static_cast<Zorv::ErrorStatus>(514);
inline constexpr auto LayoutNotCurrent = static_cast<Zorv::ErrorStatus>(522);
} // namespace PlotStatus
