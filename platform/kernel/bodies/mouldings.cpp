#include "kernel/bodies/mouldings.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include <Bnd_Box.hxx>
#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <ElSLib.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <gp_Vec2d.hxx>
#include <IntTools_Context.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
gp_Vec2d leftOf(const gp_Vec2d& way)
{
    return {-way.Y(), way.X()};
}

// A line or an arc of the path, in its plane. Places on it are lengths from its start, and whatever runs
// beside it lies that far to its left.
struct Piece {
    gp_Pnt2d start;
    gp_Vec2d way;                // at its start
    double length = 0, bend = 0; // the latter is 1 / radius, below 0 to the right

    bool isStraight() const { return bend == 0; }
    gp_Pnt2d center() const { return start.Translated(leftOf(way) / bend); }
    gp_Vec2d wayAt(double place) const { return way.Rotated(place * bend); }
    gp_Pnt2d at(double place, double aside = 0) const
    {
        const gp_Vec2d left = leftOf(wayAt(place));
        return isStraight() ? start.Translated(way * place + left * aside)
                            : center().Translated(left * (aside - 1 / bend));
    }
    double asideOf(const gp_Pnt2d& point) const
    {
        if (isStraight())
            return gp_Vec2d(start, point).Dot(leftOf(way));
        return 1 / bend - std::copysign(center().Distance(point), bend);
    }
    double placeOf(const gp_Pnt2d& point, double about) const
    {
        if (isStraight())
            return gp_Vec2d(start, point).Dot(way);
        const double turn = gp_Vec2d(center(), at(about)).Angle(gp_Vec2d(center(), point));
        return about + turn / bend;
    }
};

// Where two pieces meet.
class Mitre
{
public:
    Mitre(const Piece& before, const Piece& after)
        : m_before(before), m_after(after), m_corner(after.start),
          m_turn(before.wayAt(before.length).Angle(after.way))
    {
    }

    bool isSmooth() const
    {
        constexpr double least = 1e-7; // radians
        return std::fabs(m_turn) < least;
    }
    bool isFlat() const { return m_before.isStraight() && m_after.isStraight(); }

    // Where the lines meet that run that far beside both.
    gp_Pnt2d at(double aside) const
    {
        if (isSmooth())
            return m_after.at(0, aside);
        if (isFlat())
            return m_after.at(aside * std::tan(m_turn / 2), aside);
        return m_before.isStraight()  ? lineMeets(m_before, m_after, aside)
               : m_after.isStraight() ? lineMeets(m_after, m_before, aside)
                                      : arcsMeet(aside);
    }

private:
    static double halfChord(double square)
    {
        if (square < 0)
            throw Refusal(Zorv::eBlendTooLarge);
        return std::sqrt(square);
    }

    gp_Pnt2d lineMeets(const Piece& line, const Piece& arc, double aside) const
    {
        const double abreast = line.placeOf(arc.center(), 0), away = line.asideOf(arc.center()) - aside,
                     radius = 1 / arc.bend - aside, half = halfChord(radius * radius - away * away);
        return line.at(abreast + std::copysign(half, line.placeOf(m_corner, 0) - abreast), aside);
    }

    gp_Pnt2d arcsMeet(double aside) const
    {
        const gp_Pnt2d center = m_before.center();
        const gp_Vec2d between(center, m_after.center());
        const double gap = between.Magnitude(), one = 1 / m_before.bend - aside,
                     other = 1 / m_after.bend - aside,
                     along = (one * one - other * other + gap * gap) / (2 * gap),
                     half = halfChord(one * one - along * along);
        const gp_Vec2d way = between / gap, across = leftOf(way);
        return center.Translated(way * along +
                                 across * std::copysign(half, gp_Vec2d(center, m_corner).Dot(across)));
    }

    const Piece &m_before, &m_after;
    const gp_Pnt2d m_corner;
    const double m_turn;
};

struct FlatPath {
    gp_Pln plane;
    std::vector<Piece> pieces;
    bool isRing = false;
};

// Of a ring also the one at its start, which comes first.
std::vector<Mitre> mitresOf(const FlatPath& path)
{
    std::vector<Mitre> mitres;
    for (std::size_t i = path.isRing ? 0 : 1; i < path.pieces.size(); ++i)
        mitres.emplace_back(i == 0 ? path.pieces.back() : path.pieces[i - 1], path.pieces[i]);
    return mitres;
}

struct Range {
    double low = INFINITY, high = -INFINITY;

    void add(double value)
    {
        low = std::min(low, value);
        high = std::max(high, value);
    }
    double size() const { return high - low; }
};

class Moulding
{
public:
    Moulding(const FlatPath& path, const TopoDS_Wire& section)
        : m_plane(path.plane), m_pieces(path.pieces), m_isRing(path.isRing), m_mitres(mitresOf(path)),
          m_section(section)
    {
        gp_Trsf own;
        own.SetTransformation(frameAt(m_pieces.front(), 0));
        Bnd_Box room;
        BRepBndLib::AddOptimal(BRepBuilderAPI_Transform(section, own, true).Shape(), room, false, false);
        double along = 0, end = 0;
        room.Get(m_aside.low, m_height.low, along, m_aside.high, m_height.high, end);
        m_isSquare = std::max(std::fabs(along), std::fabs(end)) < 1e-5;
        for (std::size_t i = 0; m_isSquare && i < m_pieces.size(); ++i)
            m_reaches.push_back(reachOf(m_pieces[i], mitreBefore(i), mitreBehind(i)));
    }

    bool stands() const { return m_isSquare; }

    TopoDS_Shape body(bool isSolid) const
    {
        std::vector<TopoDS_Shape> faces;
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
            addSides(i, faces);
        if (isSolid && !m_isRing)
            for (const auto& [piece, place] :
                 {std::pair(m_pieces.front(), 0.), {m_pieces.back(), m_pieces.back().length}})
                faces.push_back(BRepBuilderAPI_MakeFace(sectionAt(piece, place), true).Face());
        return sewn(faces, isSolid);
    }

private:
    const Mitre* mitreBefore(std::size_t piece) const
    {
        const Mitre* mitre = m_isRing ? &m_mitres[piece] : piece > 0 ? &m_mitres[piece - 1] : nullptr;
        return mitre && !mitre->isSmooth() ? mitre : nullptr;
    }
    const Mitre* mitreBehind(std::size_t piece) const
    {
        const std::size_t next = piece + 1;
        return next < m_pieces.size() ? mitreBefore(next) : m_isRing ? mitreBefore(0) : nullptr;
    }

    gp_Pnt inSpace(const gp_Pnt2d& point) const { return ElSLib::Value(point.X(), point.Y(), m_plane); }
    gp_Dir inSpace(const gp_Vec2d& way) const
    {
        return gp_Dir(gp_Vec(m_plane.XAxis().Direction()) * way.X() +
                      gp_Vec(m_plane.YAxis().Direction()) * way.Y());
    }

    // Looking back along the path, with its left side to the right.
    gp_Ax3 frameAt(const Piece& piece, double place) const
    {
        const gp_Vec2d way = piece.wayAt(place);
        return {inSpace(piece.at(place)), inSpace(way), inSpace(leftOf(way))};
    }

    TopoDS_Wire sectionAt(const Piece& piece, double place) const
    {
        gp_Trsf move;
        move.SetDisplacement(frameAt(m_pieces.front(), 0), frameAt(piece, place));
        return TopoDS::Wire(BRepBuilderAPI_Transform(m_section, move, true).Shape());
    }

    TopoDS_Shape sidesBetween(const Piece& piece, double from, double to) const
    {
        const TopoDS_Wire start = sectionAt(piece, from);
        if (piece.isStraight())
            return BRepPrimAPI_MakePrism(start, gp_Vec(inSpace(piece.way)) * (to - from)).Shape();
        if ((to - from) * std::fabs(piece.bend) > 2 * std::numbers::pi)
            throw Refusal(Zorv::eBlendTooLarge);
        const gp_Dir up = m_plane.Position().Direction();
        return BRepPrimAPI_MakeRevol(start,
                                     gp_Ax1(inSpace(piece.center()), piece.bend > 0 ? up : up.Reversed()),
                                     (to - from) * std::fabs(piece.bend))
            .Shape();
    }

    // Through the whole section, and a little beyond.
    TopoDS_Shape wallAt(const Mitre& mitre) const
    {
        constexpr double beyond = 0.01;
        const int parts = mitre.isFlat() ? 1 : 64;
        const double edge = beyond * m_aside.size(), rim = beyond * m_height.size();
        std::vector<gp_Pnt> points;
        std::vector<double> parameters;
        const gp_Vec up(m_plane.Position().Direction());
        for (int i = 0; i <= parts; ++i) {
            parameters.push_back(double(i) / parts);
            const double aside = std::lerp(m_aside.low - edge, m_aside.high + edge, parameters.back());
            points.push_back(inSpace(mitre.at(aside)).Translated(up * (m_height.low - rim)));
        }
        const TopoDS_Edge foot = mitre.isFlat()
                                     ? BRepBuilderAPI_MakeEdge(points.front(), points.back()).Edge()
                                     : BRepBuilderAPI_MakeEdge(interpolated(points, parameters)).Edge();
        return BRepPrimAPI_MakePrism(foot, up * (m_height.size() + 2 * rim)).Shape();
    }

    // How far the piece reaches over the whole width of the section.
    Range reachOf(const Piece& piece, const Mitre* before, const Mitre* behind) const
    {
        constexpr int samples = 32;
        Range reach;
        for (int i = 0; i <= samples; ++i) {
            const double aside = std::lerp(m_aside.low, m_aside.high, double(i) / samples),
                         from = before ? piece.placeOf(before->at(aside), 0) : 0,
                         to = behind ? piece.placeOf(behind->at(aside), piece.length) : piece.length;
            if (from >= to || aside * piece.bend >= 1)
                throw Refusal(Zorv::eBlendTooLarge);
            reach.add(from);
            reach.add(to);
        }
        return reach;
    }

    void addSides(std::size_t number, std::vector<TopoDS_Shape>& faces) const
    {
        const Piece& piece = m_pieces[number];
        const Mitre *before = mitreBefore(number), *behind = mitreBehind(number);
        const Range& reach = m_reaches[number];
        const double more = 0.1 * m_aside.size();
        const TopoDS_Shape sides =
            sidesBetween(piece, before ? reach.low - more : 0, behind ? reach.high + more : piece.length);
        if (!before && !behind) {
            faces.push_back(sides);
            return;
        }
        BRepAlgoAPI_Splitter cut;
        TopTools_ListOfShape cuttings, walls;
        cuttings.Append(sides);
        for (const Mitre* mitre : {before, behind})
            if (mitre)
                walls.Append(wallAt(*mitre));
        cut.SetArguments(cuttings);
        cut.SetTools(walls);
        cut.Build();
        if (!cut.IsDone() || cut.HasErrors())
            throw Standard_DomainError("no mitre");
        for (TopExp_Explorer face(cut.Shape(), TopAbs_FACE); face.More(); face.Next())
            if (liesBetween(TopoDS::Face(face.Current()), piece, before, behind))
                faces.push_back(face.Current());
    }

    bool liesBetween(const TopoDS_Face& face, const Piece& piece, const Mitre* before,
                     const Mitre* behind) const
    {
        gp_Pnt within;
        gp_Pnt2d flat;
        const Handle(IntTools_Context) context = new IntTools_Context;
        if (BOPTools_AlgoTools3D::PointInFace(face, within, flat, context) != 0)
            throw Standard_DomainError("it has no room");
        double u = 0, v = 0;
        ElSLib::Parameters(m_plane, within, u, v);
        const gp_Pnt2d point(u, v);
        const double aside = piece.asideOf(point), place = piece.placeOf(point, piece.length / 2);
        return (!before || place > piece.placeOf(before->at(aside), 0)) &&
               (!behind || place < piece.placeOf(behind->at(aside), piece.length));
    }

    const gp_Pln& m_plane;
    const std::vector<Piece>& m_pieces;
    const bool m_isRing;
    const std::vector<Mitre> m_mitres;
    const TopoDS_Wire m_section;
    Range m_aside, m_height;
    std::vector<Range> m_reaches;
    bool m_isSquare = false;
};

std::optional<Piece> pieceOf(const TopoDS_Edge& edge, const gp_Pln& plane)
{
    const BRepAdaptor_Curve curve(edge);
    const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
    gp_Pnt start;
    gp_Vec way;
    curve.D1(isReversed ? curve.LastParameter() : curve.FirstParameter(), start, way);
    if (isReversed)
        way.Reverse();
    way.Normalize();
    Piece piece;
    double u = 0, v = 0;
    ElSLib::Parameters(plane, start, u, v);
    piece.start = {u, v};
    piece.way = {way.Dot(plane.XAxis().Direction()), way.Dot(plane.YAxis().Direction())};
    piece.length = curve.LastParameter() - curve.FirstParameter();
    if (curve.GetType() == GeomAbs_Line)
        return piece;
    if (curve.GetType() != GeomAbs_Circle)
        return {};
    const gp_Circ circle = curve.Circle();
    const bool goesLeft = (circle.Axis().Direction().Dot(plane.Position().Direction()) > 0) != isReversed;
    piece.length *= circle.Radius();
    piece.bend = (goesLeft ? 1 : -1) / circle.Radius();
    return piece;
}

// None: it isn't flat, or has other pieces.
std::optional<FlatPath> flatPathOf(const TopoDS_Wire& path)
{
    const BRepBuilderAPI_FindPlane flat(path);
    if (!flat.Found())
        return {};
    FlatPath own{flat.Plane()->Pln(), {}, path.Closed()};
    if (!own.plane.Direct())
        own.plane.UReverse();
    for (BRepTools_WireExplorer each(path); each.More(); each.Next()) {
        const std::optional<Piece> piece = pieceOf(each.Current(), own.plane);
        if (!piece)
            return {};
        own.pieces.push_back(*piece);
    }
    return own.pieces.size() < 2 ? std::nullopt : std::optional(own);
}
} // namespace

TopoDS_Shape moulding(const TopoDS_Wire& path, const TopoDS_Wire& section, bool isSolid)
{
    const std::optional<FlatPath> flat = flatPathOf(path);
    if (!flat)
        return {};
    const Moulding whole(*flat, section);
    return whole.stands() ? guarded([&] { return whole.body(isSolid); }, TopoDS_Shape()) : TopoDS_Shape();
}

bool hasBentMitre(const TopoDS_Wire& path)
{
    const std::optional<FlatPath> flat = flatPathOf(path);
    return flat && std::ranges::any_of(mitresOf(*flat), [](const Mitre& mitre) {
               return !mitre.isSmooth() && !mitre.isFlat();
           });
}
} // namespace zr::kernel
