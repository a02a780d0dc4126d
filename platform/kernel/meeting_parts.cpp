/*
 * Sorts the solids of both shapes into groups, judged by their boxes alone. partsOf boxes each
 * solid; meetingParts then starts a group at each one not yet placed and spreads from blank to
 * tool and back wherever boxes touch, so two solids of the blank come together only by way of the
 * tool. A solid that meets nothing gets a group with one list empty.
 */
#include "kernel/meeting_parts.h"

#include <Bnd_Box.hxx>
#include <BRepBndLib.hxx>
#include <TopExp_Explorer.hxx>

namespace zr::kernel
{
namespace
{
struct Part {
    TopoDS_Shape solid;
    bool isOfBlank;
    Bnd_Box room;
    bool isPlaced = false;

    bool mayMeet(const Part& other) const { return isOfBlank != other.isOfBlank && !room.IsOut(other.room); }
};

std::vector<Part> partsOf(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    std::vector<Part> parts;
    for (const bool isOfBlank : {true, false})
        for (TopExp_Explorer solid(isOfBlank ? blank : tool, TopAbs_SOLID); solid.More(); solid.Next()) {
            Bnd_Box room;
            BRepBndLib::Add(solid.Current(), room, false);
            // Both boxes grow, so solids up to twice the gap apart can meet: with 0.1, those 0.15
            // apart do.
            room.Enlarge(gap);
            parts.push_back({solid.Current(), isOfBlank, room});
        }
    return parts;
}
} // namespace

std::vector<MeetingParts> meetingParts(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    std::vector<Part> parts = partsOf(blank, tool, gap);
    std::vector<MeetingParts> groups;
    for (Part& first : parts) {
        if (first.isPlaced)
            continue;
        MeetingParts& group = groups.emplace_back();
        std::vector<const Part*> reached{&first};
        first.isPlaced = true;
        while (!reached.empty()) {
            const Part& part = *reached.back();
            reached.pop_back();
            (part.isOfBlank ? group.ofBlank : group.ofTool).push_back(part.solid);
            for (Part& next : parts)
                if (!next.isPlaced && part.mayMeet(next)) {
                    // Marked when it is queued, or it could be queued twice.
                    next.isPlaced = true;
                    reached.push_back(&next);
                }
        }
    }
    return groups;
}
} // namespace zr::kernel
