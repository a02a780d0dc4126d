// What drawings in millimetres begin with. The header itself has the settings for inches.
#pragma once

#include <set>

#include "runtime/ZrString.h"

class ZrDbHeader;

void zrdbSetMetricDimensions(ZrDbHeader& header, const std::set<ZrString>& butThese = {});
