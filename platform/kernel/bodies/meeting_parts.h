// Bodies may be of many solids, as a row of trackers is. What touches nothing needn't be combined.
#pragma once

#include <TopoDS_Shape.hxx>
#include <vector>

namespace zr::kernel
{
struct MeetingParts { // which touch each other, or others of them; one that touches nothing stands alone
    std::vector<TopoDS_Shape> ofBlank, ofTool;
};

// By the boxes about them, so not all of them do meet.
std::vector<MeetingParts> meetingParts(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap);
} // namespace zr::kernel
