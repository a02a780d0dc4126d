// Patterns of hatches, and the text files that define them:
//     *NAME, description
//     angle, x, y, dx, dy[, dashes]       one line for each family of parallel lines
// Angles stand in degrees there, dx along the lines; a semicolon begins a comment.
#pragma once

#include <functional>
#include <vector>

#include "geometry/points.h"
#include "gi/ZrGiFill.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbHatch;

using ZrDbHatchLines = std::vector<ZrGiHatchPattern::Line>;

// A pattern that is ready to be used.
struct pd_pat {
    short islandStyle = 0; // ZrDbHatch::HatchStyle
    bool keepAsHatch = true;
    ZrDbHatchLines lines;
};

namespace zr
{

inline constexpr int mostHatchDashes = 6;

enum class PatternFault { None, NoFile, NotFound, BadNumber, TooManyDashes, NoLines };

struct PatternReading {
    PatternFault fault = PatternFault::None;
    ZrDbHatchLines lines; // as the file has them, but in radians and with offsets in the plane
    int lineNumber = 0;   // where the fault is
    ZrString line;
};

// Files are found as all that drawings name. Names ignore case.
PatternReading readHatchPattern(const ZrString& file, const ZrString& name);
// The one for drawings of its measurement, then the one called like the pattern.
PatternReading findHatchPattern(const ZrString& name, const ZrDbDatabase* drawing, bool& isOfItsOwnFile);
ZrString hatchPatternFile(const ZrDbDatabase* drawing);

struct PatternHeader {
    ZrString name, description; // the name in capitals
    ZrString nextLine;          // which may say for what drawings the pattern is
};
// Until it answers false. False: there is no such file.
bool forEachHatchPattern(const ZrString& file, const std::function<bool(const PatternHeader&)>& take);

// How the lines of a hatch lie, whatever they are like.
struct PatternPlace {
    double scale = 1, angle = 0;
    ZrGePoint2d origin;
};
PatternPlace placeOf(const ZrDbHatch& hatch);
ZrDbHatchLines movedPattern(ZrDbHatchLines lines, const PatternPlace& from, const PatternPlace& to);
// After its scale, angle, origin or crossing was changed: its lines follow from where they lay. They are its
// own, as they may be stretched, and their file may be missing.
Zorv::ErrorStatus movePattern(ZrDbHatch& hatch, const PatternPlace& from);
ZrDbHatchLines placedPattern(ZrDbHatchLines lines, double scale, double angle, ZrGePoint2d origin);
// Whether they come from the mirror image of the pattern: each next line lies on the other side.
bool isMirrored(const ZrDbHatchLines& placed, const ZrDbHatchLines& pattern);
ZrDbHatchLines mirrored(ZrDbHatchLines pattern); // from top to bottom, before it is placed
// Its drawing reads patterns for another measurement than when it was made: the scale tells how large its
// lines are in these.
void useScaleOfMeasurement(ZrDbHatch& hatch);
ZrDbHatchLines evenLines(double spacing, double angle, bool isDouble, ZrGePoint2d origin);
void crossLines(ZrDbHatchLines& even, bool isDouble, ZrGePoint2d origin); // or leaves the first ones alone

} // namespace zr
