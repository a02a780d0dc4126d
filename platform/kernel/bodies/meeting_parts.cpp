/*
 * Sorts the solids of two shapes into groups that may have to be combined, walking from each
 * unplaced solid to whatever it may touch. Each solid becomes a Part, and pairs are tried by ever
 * closer boxes: about the whole solid, then about its faces, rough before exact. Face boxes are
 * made late and kept, so the tests change the parts. A pair the boxes can't part counts as
 * meeting.
 */
#include "kernel/bodies/meeting_parts.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include <Bnd_Box.hxx>
#include <Bnd_OBB.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// The box about a face, leaning as that does. About splines the quick one is too large.
class FaceRoom
{
public:
    FaceRoom(const TopoDS_Face& face, double gap) : m_face(face), m_gap(gap), m_rough(boxAbout(false)) {}

    bool mayMeet(FaceRoom& other) { return !m_rough.IsOut(other.m_rough) && !exact().IsOut(other.exact()); }

private:
    Bnd_OBB boxAbout(bool isExact) const
    {
        constexpr double inexact = 1e-4; // of its size
        Bnd_OBB box;
        BRepBndLib::AddOBB(m_face, box, false, isExact, true);
        // Both boxes of a pair grow by the gap, so faces nearly twice the gap apart can still
        // count as meeting.
        box.Enlarge(m_gap + inexact * std::sqrt(box.SquareExtent()));
        return box;
    }

    const Bnd_OBB& exact()
    {
        if (!m_exact)
            m_exact = boxAbout(true);
        return *m_exact;
    }

    TopoDS_Face m_face;
    double m_gap;
    Bnd_OBB m_rough;
    std::optional<Bnd_OBB> m_exact; // only where it is needed
};

// Spokes, struts and rafters lean: the boxes about them overlap where they lie far apart, those about their
// faces don't.
class Part
{
public:
    Part(const TopoDS_Shape& solid, bool isOfBlank, double gap)
        : solid(solid), isOfBlank(isOfBlank), m_gap(gap), m_room(roomAround(solid))
    {
        m_room.Enlarge(gap);
    }

    bool mayMeet(Part& other)
    {
        // Only a solid of the blank and one of the tool pair up; two of the blank share a group
        // only through the tool's.
        return isOfBlank != other.isOfBlank && !m_room.IsOut(other.m_room) &&
               (mayHold(other) || other.mayHold(*this) || facesMayMeet(other));
    }

    TopoDS_Shape solid;
    bool isOfBlank, isPlaced = false;

private:
    // Finds a solid sunk wholly in another, whose faces may lie far from the other's. One corner
    // outside the box ends the search; a solid without corners counts as held.
    bool mayHold(const Part& other) const
    {
        TopExp_Explorer corner(other.solid, TopAbs_VERTEX);
        while (corner.More() && !m_room.IsOut(BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()))))
            corner.Next();
        return !corner.More();
    }

    bool facesMayMeet(Part& other)
    {
        // At most 100 faces each makes 10,000 pairs of boxes; with 101 on either side the answer
        // is yes, untested.
        constexpr std::size_t most = 100;
        std::vector<FaceRoom>&own = faces(), &others = other.faces();
        return own.size() > most || others.size() > most || std::ranges::any_of(own, [&](FaceRoom& face) {
                   return std::ranges::any_of(others, [&](FaceRoom& each) { return face.mayMeet(each); });
               });
    }

    std::vector<FaceRoom>& faces()
    {
        if (m_faces.empty())
            for (const TopoDS_Face& face : facesOf(solid))
                m_faces.emplace_back(face, m_gap);
        return m_faces;
    }

    double m_gap;
    Bnd_Box m_room;
    std::vector<FaceRoom> m_faces; // only where they are needed
};

std::vector<Part> partsOf(const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    std::vector<Part> parts;
    for (const bool isOfBlank : {true, false})
        for (TopExp_Explorer solid(isOfBlank ? blank : tool, TopAbs_SOLID); solid.More(); solid.Next())
            parts.emplace_back(solid.Current(), isOfBlank, gap);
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
        // Solids are marked when they go on the list, not when they leave it, so none enters
        // twice. The pointers hold because parts no longer grows. If blanks A and B both meet tool
        // T, A brings in T and T brings in B: one group of three.
        std::vector<Part*> reached{&first};
        first.isPlaced = true;
        while (!reached.empty()) {
            Part& part = *reached.back();
            reached.pop_back();
            (part.isOfBlank ? group.ofBlank : group.ofTool).push_back(part.solid);
            for (Part& next : parts)
                if (!next.isPlaced && part.mayMeet(next)) {
                    next.isPlaced = true;
                    reached.push_back(&next);
                }
        }
    }
    return groups;
}
} // namespace zr::kernel
