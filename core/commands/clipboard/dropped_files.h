// Files and texts that the user drops on a drawing.
#pragma once

#include <vector>

#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

enum class DropMeans { Open, Insert, Refer }; // for drawings; templates are always opened

bool isDrawingToDrop(const ZrString& file); // for which that counts

// In the current drawing, at a place in pixels of its window.
void dropFiles(const std::vector<ZrString>& files, const ZrPoint<int>& place, DropMeans means);
void dropText(const ZrString& text, const ZrPoint<int>& place); // nothing while a command runs
