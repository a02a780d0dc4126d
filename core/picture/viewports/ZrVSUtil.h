// Visual styles by name and kind, for modules. Without a drawing the current one is meant.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

namespace ZrVSUtil
{
inline constexpr auto NotThere = static_cast<Zorv::ErrorStatus>(20065);
inline constexpr auto Yes = static_cast<Zorv::ErrorStatus>(20066);
inline constexpr auto No = static_cast<Zorv::ErrorStatus>(20067);

inline constexpr int FlatType = 4; // lines alone, as ever; others fill faces or hide what is behind them

Zorv::ErrorStatus getVSIdByName(ZrDbObjectId& id, const wchar_t* name, const ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus getVSNameById(ZrString& name, ZrDbObjectId id);
Zorv::ErrorStatus getVSTypeById(int& type, ZrDbObjectId id);
int typeOf(ZrDbObjectId id); // the flat one if it isn't a style

// Yes, No, or why that can't be told.
Zorv::ErrorStatus isVS2dType(ZrDbObjectId id);
} // namespace ZrVSUtil
