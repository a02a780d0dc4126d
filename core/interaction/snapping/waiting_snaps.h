// Perpendiculars and tangents at the ends of arcs, which the arc itself decides.
#pragma once

#include "base/snap_records.h"

// In snap_point::deferral: only where the user has named the snap. Those that are always on would offer
// places where no arc leads, and hide the nearest corner.
inline constexpr unsigned OnlyNamedMayWait = 0x40000;
inline constexpr unsigned ArcEndsMayWait = TangentToLineMayWait | OnlyNamedMayWait;
