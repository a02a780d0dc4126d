/*
 * Sorts the chosen edges into groups of lines that share end vertices, blends each group on the
 * untouched solid, and carries what changed over to one common body. What a group took off is cut
 * from that body, and what it added is filled in. At the end the faces beside the chosen edges
 * must still have a piece left.
 */
#include "kernel/edits/lines_apart.h"

#include <algorithm>
#include <utility>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/followed_faces.h"
#include "kernel/edits/weighed_body.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
using Line = ChosenLines::Line;

bool touch(const Line& one, const Line& other)
{
    return std::ranges::any_of(one.ends, [&](const TopoDS_Vertex& end) {
        return std::ranges::any_of(other.ends, [&](const TopoDS_Vertex& each) { return each.IsSame(end); });
    });
}

// The edges of lines that touch each other.
std::vector<std::vector<EdgeRadius>> partsOf(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    const ChosenLines lines(solid, edges);
    std::vector<std::pair<const Line*, std::size_t>> partOfLine;
    for (const Line& line : lines.all())
        partOfLine.emplace_back(&line, partOfLine.size());
    // Each line starts as a part of its own, and touching parts are merged by relabelling. If 0
    // touches 1 and 1 touches 2, the labels 0, 1, 2 become 0, 0, 2 and then 0, 0, 0. The labels
    // are copied into now and before, as part and otherPart refer to entries that change during
    // the loop.
    for (const auto& [line, part] : partOfLine)
        for (const auto& [other, otherPart] : partOfLine)
            if (part != otherPart && touch(*line, *other))
                for (const std::size_t now = part, before = otherPart; auto& each : partOfLine)
                    each.second = each.second == before ? now : each.second;
    std::vector<std::vector<EdgeRadius>> parts(partOfLine.size());
    for (const EdgeRadius& each : edges)
        parts[std::ranges::find(partOfLine, lines.lineOf(edgeAt(solid, each.edge)),
                                &std::pair<const Line*, std::size_t>::first)
                  ->second]
            .push_back(each);
    // Labels that were merged into others leave empty groups behind.
    std::erase_if(parts, [](const std::vector<EdgeRadius>& part) { return part.empty(); });
    return parts;
}

// Else the radius is too large: two roundings would end in a ridge.
bool haveSides(const Shape& blended, const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    // Only faces with a chosen edge count. A strip 10 wide between two square edges, both rounded
    // with 5, has nothing flat left and fails.
    for (int face = 0; face < std::ssize(solid.tables().faces); ++face) {
        const std::vector<int> borders = solid.edgesOf(face);
        if (std::ranges::any_of(
                edges, [&](const EdgeRadius& each) { return std::ranges::count(borders, each.edge) > 0; }) &&
            facesInSurface(blended, solid, face).empty())
            return false;
    }
    return true;
}

// Null: nothing.
TopoDS_Shape onlyIn(const TopoDS_Shape& body, const TopoDS_Shape& other)
{
    // That nothing remains is an answer here, not a failure; other failures are passed on.
    const ShapeResult result = combine(Combination::Subtract, body, other);
    if (!result.shape && result.status != Zorv::eNothingThere)
        throw Refusal(result.status);
    return result.shape ? bodyOf(*result.shape) : TopoDS_Shape();
}
} // namespace

TopoDS_Shape blendLinesAlone(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                             const RoundBody& blend)
{
    const std::vector<std::vector<EdgeRadius>> parts = partsOf(*solid, edges);
    if (parts.size() < 2)
        return {};
    const TopoDS_Shape sharp = bodyOf(*solid);
    WeighedBody body(sharp);
    for (const std::vector<EdgeRadius>& part : parts) {
        // Blended on the sharp solid and not on the body so far, so the edge numbers stay valid
        // for each part.
        const TopoDS_Shape blended = blend(solid, part);
        if (const TopoDS_Shape gone = onlyIn(sharp, blended); !gone.IsNull())
            body.cut(gone);
        if (const TopoDS_Shape come = onlyIn(blended, sharp); !come.IsNull())
            body.fill(come);
        demandPatience();
    }
    // This has to wait for the whole body: two parts may each leave a strip of a face and together
    // use it up.
    if (!haveSides(*solidOf(body.result()), *solid, edges))
        throw Refusal(Zorv::eNoRoomForRounding);
    return body.result();
}
} // namespace zr::kernel
