/*
 * Finds which of several separate sheets have their front on the other side than their neighbours.
 * bordersOf gives each sheet one front and collects its free edges, meetingAt looks for the one
 * border that lies at the middle of another, and lookingAway spreads the answers from sheet to
 * sheet. Sheets are known by their place in the given list throughout.
 */
#include "kernel/sheets/neighbours.h"

#include <cmath>
#include <optional>

#include <Bnd_Box.hxx>
#include <BRepBndLib.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/sheets/face_border.h"
#include "kernel/sheets/fronts.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
struct Border {
    Border(std::size_t owner, const TopoDS_Edge& edge, const TopoDS_Face& face)
        : sheet(owner), line(edge, face), isReversed(face.Orientation() == TopAbs_REVERSED)
    {
        constexpr double near = 1e-5; // of its size: what was drawn to the same points may differ a little
        BRepBndLib::Add(edge, room);
        // The extent is the diagonal of the box, so a straight edge 100 long allows about 0.001.
        // The box grows by the same amount, to let the quick test with IsOut pass what the exact
        // one would accept.
        tolerance = near * std::sqrt(room.SquareExtent());
        room.Enlarge(tolerance);
    }

    // Round which it would turn to lie down on its front.
    gp_Vec hinge(const FaceBorder::Place& place) const
    {
        // Runs along the edge and is 1 long. For two flat sheets with normal z, one going out to x
        // and the other to -x, it is y and -y. Turn the second one over and both are y, which is
        // how meetingAt tells them apart.
        return place.normal.Crossed(place.outwards) * (isReversed ? -1 : 1);
    }

    std::size_t sheet;
    FaceBorder line;
    bool isReversed;
    Bnd_Box room;
    double tolerance;
};

// Where a face runs out into one, it may have a side without a length.
bool isPoint(const TopoDS_Edge& edge)
{
    constexpr double shortest = 1e-6;
    Bnd_Box room;
    BRepBndLib::Add(edge, room);
    return room.SquareExtent() < shortest * shortest;
}

std::vector<Border> bordersOf(const std::vector<SharedShape>& sheets)
{
    std::vector<Border> borders;
    for (std::size_t i = 0; i < sheets.size(); ++i) {
        // With one front per sheet, a single border can speak for the whole of it.
        const TopoDS_Shape sheet = sheets[i] ? withOneFront(bodyOf(*sheets[i])) : TopoDS_Shape();
        for (const TopoDS_Edge& edge : freeEdgesOf(sheet))
            if (!isPoint(edge))
                borders.emplace_back(i, edge, faceBeside(sheet, edge));
    }
    return borders;
}

struct Meeting {
    std::size_t sheet, other;
    bool isAway; // their fronts are on different sides
};

// The border must be an element of the list itself, as it is passed over by its address.
std::optional<Meeting> meetingAt(const Border& border, const std::vector<Border>& all)
{
    constexpr double almost = 0.9999;
    const FaceBorder::Place middle = border.line.at(0.5);
    const gp_Vec hinge = border.hinge(middle);
    std::optional<Meeting> found;
    for (const Border& other : all) {
        if (&other == &border || other.room.IsOut(middle.point))
            continue;
        const FaceBorder::Foot foot = other.line.footOf(middle.point);
        if (foot.distance > other.tolerance)
            continue;
        const FaceBorder::Place there = other.line.at(foot.share);
        const double turn = hinge.Dot(other.hinge(there));
        // A cosine, as both are 1 long: edges more than about 0.8 degrees apart don't count as
        // common.
        if (std::fabs(turn) < almost) // it only crosses there
            continue;
        // A second match, or a sheet that lies on this one, leaves no clear answer.
        if (found || middle.outwards.Dot(there.outwards) > almost)
            return {};
        found = {border.sheet, other.sheet, turn > 0};
    }
    return found;
}
} // namespace

std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets)
{
    std::vector<std::vector<Meeting>> meetings(sheets.size());
    const std::vector<Border> borders = bordersOf(sheets);
    for (const Border& border : borders)
        if (const auto met = meetingAt(border, borders)) {
            meetings[met->sheet].push_back(*met);
            // Noted for both: the middle of a short border lies on a long one, but the long one's
            // middle may miss the short one.
            meetings[met->other].push_back({met->other, met->sheet, met->isAway});
        }
    std::vector<bool> isKnown(sheets.size()), isAway(sheets.size());
    for (std::size_t first = 0; first < sheets.size(); ++first) {
        std::vector<std::size_t> reached;
        if (!isKnown[first])
            reached.push_back(first);
        isKnown[first] = true;
        while (!reached.empty()) {
            const std::size_t sheet = reached.back();
            reached.pop_back();
            for (const Meeting& met : meetings[sheet]) {
                if (isKnown[met.other])
                    continue;
                isKnown[met.other] = true;
                // If 1 looks away from 0 and 2 away from 1, then 1 is true and 2 is false again.
                // The first of each group stays false.
                isAway[met.other] = isAway[sheet] != met.isAway;
                reached.push_back(met.other);
            }
        }
    }
    return isAway;
}
} // namespace zr::kernel
