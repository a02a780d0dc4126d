// What plot devices answer, beyond what everything answers.
#pragma once

#include "runtime/status.h"

namespace PlotStatus
{
// Each status is a number cast to Zorv::ErrorStatus, so that it travels through the same return
// type as eOk and compares with it directly. Two names with one number couldn't be told apart by
// callers.
inline constexpr auto MediaNotMade = static_cast<Zorv::ErrorStatus>(337);
inline constexpr auto MissingData = static_cast<Zorv::ErrorStatus>(431);
// Data::readOutput answers this when a device lacks its capabilities, its configuration or a part
// of them that it needs.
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
// What an engine answers.
inline constexpr auto SheetCancelled = static_cast<Zorv::ErrorStatus>(515);
inline constexpr auto PlotCancelled = static_cast<Zorv::ErrorStatus>(516);
inline constexpr auto OutOfTurn = static_cast<Zorv::ErrorStatus>(517);
// With BackgroundPlotRuns, one of the two reasons that ZrPlPlotPipelineLockImp::anyLock gives.
inline constexpr auto AnotherPlotRuns = static_cast<Zorv::ErrorStatus>(518);
inline constexpr auto SheetNotChecked = static_cast<Zorv::ErrorStatus>(520);
inline constexpr auto NothingDrawn = static_cast<Zorv::ErrorStatus>(523);
inline constexpr auto NotTransferred = static_cast<Zorv::ErrorStatus>(524);
inline constexpr auto OnlyToFile = static_cast<Zorv::ErrorStatus>(525);
inline constexpr auto BackgroundPlotRuns = static_cast<Zorv::ErrorStatus>(527);
// Out of numeric order: 522 lies between SheetNotChecked, 520, and NothingDrawn, 523.
inline constexpr auto LayoutNotCurrent = static_cast<Zorv::ErrorStatus>(522);
} // namespace PlotStatus
