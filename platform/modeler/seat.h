// How flat sections lie on the path along which they become solids.
#pragma once

#include <optional>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr
{

struct SectionSeat {                      // a frame and its seal keep their places to each other
    std::optional<ZrGePoint3d> base = {}; // what of them follows the path; none: the middle of each
    bool isOnPath = false;                // it passes through them there, and they stand across it
    bool isOnePiece = true;               // they touch each other
    bool isOfOpenLines = false; // side by side; where they keep their direction, each stays in its place

    bool isAtStartOf(const ZrGeCurve3d& path) const;
};
// At the path's beginning, or wherever it passes through them: a ring begins where nobody sees it.
SectionSeat seatOf(const std::vector<SharedShape>& areas, const ZrGeCurve3d& path);
SectionSeat seatOfLines(const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                        const ZrGeVector3d& onPaper); // open ones, such as sheet metal; the paper's right
// In the plane of several lines, unless these are lanes in one line, or below or above a single one that runs
// to the paper's right.
bool tellsHeights(const ZrGePoint3d& base, const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                  const ZrGeVector3d& onPaper);
// Straight lines on the plan are lanes seen from above, whichever way they run there: the longest one lies
// flat beside the path as it does now, and kerbs stand on it. Near the paper's right they are a section, with
// a fall, unless the base of a level one lies on the path: then that was drawn in its place. One that falls
// in space stays on its side, too. Several that have slopes are a section as well, and stay together.
ZrGeVector3d rightOfLines(const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                          const ZrGeVector3d& onPaper, const ZrGePoint3d* base);
// For sections that stay where they are: an open path comes to them, unless it begins there.
SectionSeat stayingSeat(const SectionSeat& seat, const ZrGeCurve3d& path);

// Which way round a closed path runs nobody has chosen, nor does he see it: beside one that runs clockwise a
// section looks back, so that two frames of one moulding are alike. None: it is open.
std::optional<bool> runsClockwise(const ZrGeCurve3d& path);

// Of the plane in which a line lies. None: it runs straight, or winds in space.
std::optional<ZrGeVector3d> normalOf(const Curves& line);

} // namespace zr
