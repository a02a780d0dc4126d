// What somebody clicks on to measure it.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/local_points.h"

class ZrGeCurve3d;

struct MeasuredArea {
    double area = 0;
    double length = 0;
    unsigned lengthName = 0; // a message: of circles it is called otherwise. 0: faces have none
    std::vector<LocalPoint> outline;
    std::vector<LocalPoint> facets = {}; // of a bent face, which has no outline: three corners each
    double volume = 0;                   // of solids, whose area is that of all faces

    void addLoop(std::vector<LocalPoint> loop);
};
// Asked until an object has an area, or where volumes are wanted one of these. None: the user wants no more.
enum class MeasuredSize { Area, Volume };
std::optional<MeasuredArea> pickArea(MeasuredSize wanted);

// The line or arc that lies there, also of a polyline or of something in a block. World coordinates; the
// point is on it. Null: the user pressed Enter, or cancelled.
// From a sheet also one behind it, for who can tell it from others: points on that one lie in the model.
std::unique_ptr<ZrGeCurve3d> pickCurve(unsigned question, ZrGePoint3d& point, bool* isBehindSheet = nullptr);
