#include "kernel/edits/chosen_lines.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/edits/known_borders.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6, longestMitre = 2; // of the reach

// How steeply the body rises there beyond the face, or how it bends where it goes on smoothly.
double riseBeyond(const TopoDS_Face& face, const TopoDS_Edge& border, const TopoDS_Face& next)
{
    const FaceBorder own(border, face);
    const gp_Vec up = own.at(0.5).normal * (own.isReversed() ? -1 : 1);
    const FaceBorder::Place beyond = FaceBorder(border, next).at(0.5);
    const double rises = -beyond.outwards.Dot(up);
    return std::fabs(rises) > tolerance ? rises : beyond.bend.Dot(up);
}
} // namespace

ChosenLines::ChosenLines(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    BRepFilletAPI_MakeFillet maker(bodyOf(solid)); // it only tells
    const KnownBorders known(bodyOf(solid));
    TopExp::MapShapesAndUniqueAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
    for (const EdgeRadius& each : edges) {
        const TopoDS_Edge edge = edgeAt(solid, each.edge);
        if (maker.Contour(edge) == 0)
            maker.Add(edge);
        for (int i = static_cast<int>(m_lines.size()) + 1; i <= maker.NbContours(); ++i) {
            Line& line = m_lines.emplace_back();
            line.radius = each.radius;
            for (int k = 1; k <= maker.NbEdges(i); ++k) {
                line.edges.push_back(maker.Edge(i, k));
                m_lineOfEdge.Bind(maker.Edge(i, k), i - 1);
            }
            if (!maker.Closed(i))
                line.ends = {maker.FirstVertex(i), maker.LastVertex(i)};
        }
    }
}

const ChosenLines::Line* ChosenLines::lineOf(const TopoDS_Edge& edge) const
{
    const int* const line = m_lineOfEdge.Seek(edge);
    return line ? &m_lines[static_cast<std::size_t>(*line)] : nullptr;
}

const TopTools_ListOfShape& ChosenLines::facesAt(const TopoDS_Edge& edge) const
{
    return m_facesOfEdge.FindFromKey(edge);
}

std::vector<EdgeRadius> radiiReaching(const Shape& solid, const std::vector<int>& edges, double distance)
{
    const KnownBorders known(bodyOf(solid));
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndUniqueAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    const auto radiusAt = [&](int number) {
        const TopoDS_Edge edge = edgeAt(solid, number);
        const TopTools_ListOfShape& faces = facesOfEdge.FindFromKey(edge);
        const FaceBorder::Place one = FaceBorder(edge, TopoDS::Face(faces.First())).at(0),
                                other = FaceBorder(edge, TopoDS::Face(faces.Last())).at(0);
        return distance * std::tan(one.outwards.Angle(other.outwards) / 2);
    };
    std::vector<EdgeRadius> radii;
    for (const int edge : edges)
        radii.push_back({edge, guarded([&] { return radiusAt(edge); }, distance)});
    return radii;
}

FlatRim::FlatRim(const TopoDS_Edge& rim, const TopoDS_Face& face, const TopoDS_Face& other, double radius)
    : edge(rim), flat(face), side(other), m_room(roomAround(rim))
{
    const FaceBorder one(rim, face), two(rim, other);
    const auto cornerAt = [&](double share) {
        const FaceBorder::Place place = one.at(share);
        return SharpCorner{place.point, -place.outwards, -two.at(share).outwards};
    };
    start = cornerAt(0);
    up = one.at(0).normal * (one.isReversed() ? -1 : 1);
    isHollow = start.intoOther.Dot(up) > 0;
    for (const double share : {0., 0.2, 0.4, 0.6, 0.8})
        reach = std::max(reach, cornerAt(share).reach(radius));
    if (isFlat(flat) && isFlat(side))
        return;
    const TouchedSide ownSide(one), otherSide(two);
    for (const double share : {0., 0.2, 0.4, 0.6, 0.8})
        if (const auto arc = arcIn(cornerAt(share), ownSide, otherSide, isHollow ? radius : -radius))
            reach = std::max({reach, arc->onOne.Distance(cornerAt(share).place),
                              arc->onOther.Distance(cornerAt(share).place)});
}

// Round the corner of a square hole roundings run on up to the mitre where they meet.
bool FlatRim::reachesBeyondCorner(const TopoDS_Edge& border, const ChosenLines& lines) const
{
    const auto into = [&](const TopoDS_Edge& from, const TopoDS_Vertex& end) {
        const bool isFirst = TopExp::FirstVertex(from).IsSame(end);
        return -FaceBorder(from, flat).at(isFirst ? 0 : 1).outwards;
    };
    for (const TopoDS_Vertex& end : {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)})
        for (TopExp_Explorer each(flat, TopAbs_EDGE); each.More(); each.Next()) {
            const TopoDS_Edge& next = TopoDS::Edge(each.Current());
            const bool isThere =
                TopExp::FirstVertex(next).IsSame(end) || TopExp::LastVertex(next).IsSame(end);
            if (!isThere || next.IsSame(edge) || !lines.lineOf(next))
                continue;
            const gp_Vec own = into(edge, end) * reach, other = into(next, end) * reach;
            const double share = 2 * reach * reach / (own + other).SquareMagnitude();
            if (own.IsParallel(other, tolerance) || share > longestMitre)
                continue;
            const gp_Pnt corner = BRep_Tool::Pnt(end);
            BRepBuilderAPI_MakePolygon mitred(corner, corner.Translated(own),
                                              corner.Translated((own + other) * share),
                                              corner.Translated(other), true);
            if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeFace(mitred.Wire(), true).Face(), border)
                    .Value() < tolerance)
                return true;
        }
    return false;
}

FlatRim::Border FlatRim::borderAt(const TopoDS_Edge& border, const TopoDS_Face& face,
                                  const ChosenLines& lines) const
{
    TopoDS_Vertex common;
    const ChosenLines::Line* const other = lines.lineOf(border);
    const double most = other ? reach + other->radius : reach;
    if (m_room.Distance(roomAround(border)) >= longestMitre * most ||
        TopExp::CommonVertex(edge, border, common) ||
        (BRepExtrema_DistShapeShape(edge, border).Value() > most + tolerance &&
         !reachesBeyondCorner(border, lines)))
        return Border::OutOfReach;
    return beyond(border, face, lines);
}

FlatRim::Border FlatRim::beyond(const TopoDS_Edge& border, const TopoDS_Face& face,
                                const ChosenLines& lines) const
{
    for (const TopoDS_Shape& next : lines.facesAt(border))
        if (!next.IsSame(face)) {
            const double rises = riseBeyond(face, border, TopoDS::Face(next));
            if (std::fabs(rises) > tolerance)
                return (rises > 0) == isHollow ? Border::Stop : Border::Gap;
        }
    return Border::Unknown;
}
} // namespace zr::kernel
