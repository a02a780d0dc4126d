// Papers for layouts that have no plot device.
#pragma once

#include <vector>

#include "plotters/config/media.h"
#include "runtime/ZrString.h"

struct NoneMediaInfo {
    ZrString canonical, local;
    MR_Float_XY size;             // millimetres; pixels from 0 to the size, so one less than their count
    MR_Float_Rectangle printable; // from the lower left corner of the sheet
    MR_Media_Group::Enum group = MR_Media_Group::Unknown;
};

// All of them; the sizes of screens come last.
const std::vector<NoneMediaInfo>& noneDeviceMedia();
