// Plot style tables by the names of their files.
#pragma once

#include <optional>

#include "plotters/styles/PlotStyleTable.h"
#include "runtime/ZrString.h"

std::optional<PlotStyleTable> readStyleTable(const ZrString& name); // with or without a folder; none: no such
