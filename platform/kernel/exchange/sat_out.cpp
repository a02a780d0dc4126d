// Records refer to each other by number, and the surfaces must come before the curves that lie on them: so
// they get their final numbers when all are there.
#include "kernel/exchange/sat_out.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <ctime>
#include <map>
#include <numeric>

#include <BRep_Tool.hxx>
#include <BRepLib.hxx>
#include <BRepTools.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom2dConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <ShapeCustom.hxx>
#include <Standard_Failure.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/exchange/sat_colours.h"
#include "kernel/forms/as_splines.h"
#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
namespace
{

// A record before it is known: no other.
constexpr int none = -1;

// Holds the place of a record in Writer's list, not its final number; a default one is written as
// $-1, which stands for no record.
struct Pointer {
    int record = none;
};

// The data of a record, or a part of them.
class Words
{
public:
    // The space after the word is needed: appendNumbered cuts the text at spaces, and without a
    // last one its search would wrap round to 0 and the loop would not end.
    Words& operator<<(const char* word)
    {
        text += word;
        text += ' ';
        return *this;
    }
    Words& operator<<(int value) { return *this << std::to_string(value).c_str(); }
    // Digits come from to_chars, so they don't depend on the locale and are the shortest that read
    // back as the same value: 0.1 stays 0.1. The last char of the buffer is kept back so that the
    // text ends in a 0.
    Words& operator<<(double value)
    {
        char digits[32] = {};
        std::to_chars(digits, std::end(digits) - 1, value == 0 ? 0 : value); // without a sign of 0
        return *this << digits;
    }
    // Written as text like the rest, with the number the record has now; appendNumbered finds it
    // again by its $ and puts the final number in.
    Words& operator<<(Pointer to) { return *this << ("$" + std::to_string(to.record)).c_str(); }
    Words& operator<<(const gp_Pnt& p) { return *this << p.X() << p.Y() << p.Z(); }
    Words& operator<<(const gp_Dir& d) { return *this << d.X() << d.Y() << d.Z(); }
    Words& operator<<(const gp_Vec& v) { return *this << v.X() << v.Y() << v.Z(); }
    // No space is added, since a part that isn't empty already ends in one.
    Words& operator<<(const Words& part)
    {
        text += part.text;
        return *this;
    }

    std::string text;
};

const char* senseOf(bool isForward)
{
    return isForward ? "forward" : "reversed";
}

// Pairs of a knot and its multiplicity. A cubic with the knots 0 and 1, each there 4 times, gives
// 0 3 1 3. That the degree can be written for the ends rests on curveBlock having given them
// degree + 1 before.
template <class Spline> Words knotsOf(const Spline& spline)
{
    Words words;
    for (int i = 1; i <= spline.NbKnots(); ++i) { // those at the ends stand there once less often than here
        const bool isEnd = i == 1 || i == spline.NbKnots();
        words << spline.Knot(i) << (isEnd ? spline.Degree() : spline.Multiplicity(i));
    }
    return words;
}

template <class Spline> Words polesOf(const Spline& spline)
{
    Words words;
    for (int i = 1; i <= spline.NbPoles(); ++i) {
        const auto pole = spline.Pole(i);
        words << pole.X() << pole.Y();
        // Only curves in space have a Z; those on a surface are Geom2d ones and get two
        // coordinates for a pole.
        if constexpr (std::is_same_v<Spline, Geom_BSplineCurve>)
            words << pole.Z();
        if (spline.IsRational())
            words << spline.Weight(i);
    }
    return words;
}

// Its ends count as often as its degree tells, which those of periodic ones don't, even after SetNotPeriodic.
template <class Spline> Words curveBlock(Spline& spline)
{
    // Segment over the spline's own range leaves the shape as it is but fills up the end knots. It
    // changes the spline that was handed in, and the numbers of knots and poles with it, so it
    // must come before these are written.
    if (spline.Multiplicity(1) <= spline.Degree() || spline.Multiplicity(spline.NbKnots()) <= spline.Degree())
        spline.Segment(spline.FirstParameter(), spline.LastParameter());
    return Words() << (spline.IsRational() ? "nurbs" : "nubs") << spline.Degree()
                   << (spline.IsClosed() ? "closed" : "open") << spline.NbKnots() << knotsOf(spline)
                   << polesOf(spline);
}

// Where a side shrinks to a point.
const char* singularOf(const Geom_BSplineSurface& net, bool ofU)
{
    // For U, a side is one row of poles with a fixed u, and along counts the poles in v. In a net
    // of 3 by 5 poles the sides are u = 1 and u = 3 with 5 poles each; if the 5 of u = 1 alone
    // coincide, the answer is low.
    const int along = ofU ? net.NbVPoles() : net.NbUPoles(), last = ofU ? net.NbUPoles() : net.NbVPoles();
    const auto isPoint = [&](int side) {
        const auto pole = [&](int i) { return ofU ? net.Pole(side, i) : net.Pole(i, side); };
        for (int i = 2; i <= along; ++i)
            if (pole(i).Distance(pole(1)) > 1e-7)
                return false;
        return true;
    };
    const bool low = isPoint(1), high = isPoint(last);
    return low && high ? "both" : low ? "low" : high ? "high" : "none";
}

// Changes the net it is given when the ends are loose, so hand in a copy. The counts and the
// closed or open words are read only after that.
Words netBlock(Geom_BSplineSurface& net)
{
    // The smaller of both end multiplicities decides: a net of degree 3 in u needs 4 at its first
    // and at its last u knot, and a 3 at either is enough to be cut anew.
    const bool hasLooseEnds =
        std::min(net.UMultiplicity(1), net.UMultiplicity(net.NbUKnots())) <= net.UDegree() ||
        std::min(net.VMultiplicity(1), net.VMultiplicity(net.NbVKnots())) <= net.VDegree();
    if (hasLooseEnds) {
        double uFirst = 0, uLast = 0, vFirst = 0, vLast = 0;
        net.Bounds(uFirst, uLast, vFirst, vLast);
        net.Segment(uFirst, uLast, vFirst, vLast);
    }
    // Weights belong to a pole, not to a direction, so one rational direction makes the whole net
    // rational and each pole gets its weight.
    const bool isRational = net.IsURational() || net.IsVRational();
    Words words;
    words << (isRational ? "nurbs" : "nubs") << net.UDegree() << net.VDegree();
    if (isRational)
        words << "both";
    words << (net.IsUClosed() ? "closed" : "open") << (net.IsVClosed() ? "closed" : "open")
          << singularOf(net, true) << singularOf(net, false) << net.NbUKnots() << net.NbVKnots();
    for (int i = 1; i <= net.NbUKnots(); ++i)
        words << net.UKnot(i) << (i == 1 || i == net.NbUKnots() ? net.UDegree() : net.UMultiplicity(i));
    for (int i = 1; i <= net.NbVKnots(); ++i)
        words << net.VKnot(i) << (i == 1 || i == net.NbVKnots() ? net.VDegree() : net.VMultiplicity(i));
    // The poles run through u first: with 2 by 2 poles they come as (1,1), (2,1), (1,2), (2,2).
    // Swapping the loops would turn the net over without changing its length.
    for (int v = 1; v <= net.NbVPoles(); ++v)
        for (int u = 1; u <= net.NbUPoles(); ++u) {
            words << net.Pole(u, v);
            if (isRational)
                words << net.Weight(u, v);
        }
    return words;
}

// Serves twice: as the number written after each spline, and in cutToFace as the largest
// difference at which two parameter ranges count as the same.
constexpr double tolerance = 1e-6;

// Looks through a rectangular trim, so that the tests for planes, round surfaces and splines see
// what lies beneath. The bounds of the trim are lost here; the range of a face comes from
// BRepTools::UVBounds where it matters.
Handle(Geom_Surface) surfaceOfFace(const TopoDS_Face& face)
{
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface);
    return trimmed.IsNull() ? surface : trimmed->BasisSurface();
}

// Flat, round and spline faces are all that there is in such texts.
TopoDS_Shape ofKnownForms(const TopoDS_Shape& body)
{
    // Extrusions, revolutions and offsets become splines; the last false leaves planes as they
    // are.
    TopoDS_Shape known = ShapeCustom::ConvertToBSpline(body, true, true, true, false);
    for (TopExp_Explorer face(known, TopAbs_FACE); face.More(); face.Next()) {
        const Handle(Geom_Surface) surface = surfaceOfFace(TopoDS::Face(face.Current()));
        // One face of another kind is enough to send the whole body through asSplines, and it
        // starts from the body as given, not from the half converted one.
        if (!surface->IsKind(STANDARD_TYPE(Geom_ElementarySurface)) &&
            !surface->IsKind(STANDARD_TYPE(Geom_BSplineSurface))) {
            known = asSplines(body);
            break;
        }
    }
    // writeCurve reads the curves in space, but an edge may have only those on its surfaces.
    // Without this step such an edge would be written with no curve.
    BRepLib::BuildCurves3d(known);
    return known;
}

// Collects records for one text. Each add makes the records of a body and links them by their
// places in m_records; text then sorts them by rank, gives them their final numbers and rewrites
// the links. A record is mostly made first and filled later, since those that point to each other
// must all have a place before one of them can be written.
class Writer
{
public:
    explicit Writer(const ColourWords& colours) : m_colours(colours) {}

    void add(const DressedShape& given)
    {
        const TopoDS_Shape body = ofKnownForms(bodyOf(*given.shape));
        m_looks = &given.looks;
        // Faces and edges are counted anew for each body, because the looks of a body go by its
        // own numbers.
        m_faces = 0;
        m_numberedEdges.Clear();
        TopExp::MapShapes(body, TopAbs_EDGE, m_numberedEdges);
        // Made before its lumps, which point back to it, and filled after them, when the first
        // lump is known.
        const int record = make(Rank::Body, "body");
        std::vector<std::pair<int, TopoDS_Shape>> lumps;
        // Makes the records only. All lumps must exist before the first is written, as each one
        // names the next.
        const auto addLumps = [&](TopAbs_ShapeEnum kind, TopAbs_ShapeEnum butNotIn) {
            for (TopExp_Explorer piece(body, kind, butNotIn); piece.More(); piece.Next())
                lumps.emplace_back(make(Rank::Topology, "lump"), piece.Current());
        };
        // The three calls take solids, then shells outside solids, then faces outside shells, so
        // that no face goes into two kinds of lump. A compound of a solid and a loose face gives
        // two lumps.
        addLumps(TopAbs_SOLID, TopAbs_SHAPE);
        addLumps(TopAbs_SHELL, TopAbs_SOLID);
        addLumps(TopAbs_FACE, TopAbs_SHELL);
        for (std::size_t i = 0; i < lumps.size(); ++i)
            writeLump(lumps[i].first, i + 1 < lumps.size() ? lumps[i + 1].first : none, record,
                      lumps[i].second);
        fill(record) << Pointer{lumps.empty() ? none : lumps.front().first} << Pointer{} << Pointer{};
        // Must wait until all lumps are done: an edge names the uses of all faces round it, and
        // these are gathered while the faces are written.
        writeEdges();
        ++m_bodies;
    }

    std::string text(double unit) const // in millimetres
    {
        // Two tables, each the reverse of the other: order tells which record stands at a place,
        // numbers tells the place of a record. If a face, a plane and a loop were made as 0, 1 and
        // 2, the order is 0, 2, 1 and the plane gets the number 2.
        std::vector<int> order(m_records.size()), numbers(m_records.size());
        std::iota(order.begin(), order.end(), 0);
        // It must be stable: spline surfaces have to stay in the order they were made in, because
        // curves on them refer to them by their count and not by a pointer.
        std::ranges::stable_sort(order, {}, [this](int i) { return at(i).rank; });
        for (std::size_t i = 0; i < order.size(); ++i)
            numbers[static_cast<std::size_t>(order[i])] = static_cast<int>(i);
        std::string all = head(unit);
        for (std::size_t i = 0; i < order.size(); ++i) {
            const Record& record = at(order[i]);
            all += "-" + std::to_string(i) + " " + record.name + " ";
            Words start;
            // Each record starts with its attribute and a -1; all but the attributes themselves
            // have one more empty pointer before their own data.
            start << Pointer{record.attribute} << -1;
            if (record.rank != Rank::Attribute)
                start << Pointer{};
            appendNumbered(all, (start << record.data).text, numbers);
            all += "#\n";
        }
        return all + "End-of-ACIS-data\n";
    }

private:
    // The order of the names is the order in the text, as text sorts by it. Surfaces must stay
    // before Curve, where the curves on spline surfaces refer back to them.
    enum class Rank { Body, Topology, Surface, Border, Curve, Point, Attribute };
    // The name is a bare pointer, so it must live as long as the record: it is a literal, or the
    // colour name kept in m_colours.
    struct Record {
        Rank rank;
        const char* name;
        Words data{};
        int attribute = none;
    };
    // One use of an edge by a loop. Its record is filled only in writeEdges, from what is kept
    // here.
    struct Coedge {
        int record, loop, curve; // the last on its surface, or none
        TopoDS_Edge edge;        // as it is used
        int next = none, previous = none;
    };
    // Stands at the index of its edge in m_edges less 1, and collects the uses from all faces that
    // share the edge.
    struct EdgeRecord {
        int record = none;
        std::vector<std::size_t> uses; // in m_coedges
        double first = 0, last = 0;    // of edges without a curve
    };

    std::string head(double unit) const
    {
        // The last char is kept free, so the ending 0 has room behind the longest number.
        char inMillimetres[32] = "";
        *std::to_chars(inMillimetres, std::end(inMillimetres) - 1, unit).ptr = 0;
        const std::time_t now = std::time(nullptr);
        char date[32] = "";
        // The text has 24 characters, as the @24 before it tells: names of three letters, a day of
        // two digits and a year of four. Another pattern needs another count there.
        std::strftime(date, sizeof date, "%a %b %d %H:%M:%S %Y", std::gmtime(&now));
        return "700 0 " + std::to_string(m_bodies) + " 0\n@4 zorv @8 ACIS 7.0 @24 " + date + "\n" +
               inMillimetres + " 9.9999999999999995e-007 1e-010\n";
    }

    // Pointers were written before the records had their places.
    static void appendNumbered(std::string& all, const std::string& data, const std::vector<int>& numbers)
    {
        for (std::size_t start = 0; start < data.size();) {
            const std::size_t end = data.find(' ', start) + 1;
            // Words that start with $ and a digit are pointers; $-1 points nowhere and is copied.
            // With numbers[5] = 9, the word $5 becomes $9. No other word may start with a $.
            if (data[start] == '$' && data[start + 1] != '-') {
                const auto record = static_cast<std::size_t>(std::stoi(data.substr(start + 1)));
                all += "$" + std::to_string(numbers[record]) + " ";
            } else {
                all.append(data, start, end - start);
            }
            start = end;
        }
    }

    const Record& at(int record) const { return m_records[static_cast<std::size_t>(record)]; }
    // The place returned stays good for the life of the Writer. A reference got from fill or at
    // doesn't: the list may move when the next record is made.
    int make(Rank rank, const char* name)
    {
        m_records.push_back({rank, name});
        return static_cast<int>(m_records.size()) - 1;
    }
    Words& fill(int record) { return m_records[static_cast<std::size_t>(record)].data; }

    // Links both ways: the attribute names its owner, and the owner the attribute. An owner has
    // room for one, so a second call would replace the first.
    void writeColour(int owner, PartLook::Kind kind, int number)
    {
        const PartLook* const look = findLook(*m_looks, kind, number);
        // A part without a look of its own, or with the colour of its layer, gets no attribute.
        if (!look || look->colour.isByLayer())
            return;
        const int record = make(Rank::Attribute, m_colours.name.c_str());
        fill(record) << Pointer{} << Pointer{} << Pointer{owner} << m_colours.of(look->colour).c_str();
        m_records[static_cast<std::size_t>(owner)].attribute = record;
    }

    void writeLump(int record, int next, int body, const TopoDS_Shape& piece)
    {
        // A solid has a record for each of its shells. A loose shell or a loose face is taken as
        // the one shell of its lump, and writeFaces finds the face in either case.
        const bool isSolid = piece.ShapeType() == TopAbs_SOLID;
        std::vector<std::pair<int, TopoDS_Shape>> shells;
        if (isSolid)
            for (TopExp_Explorer shell(piece, TopAbs_SHELL); shell.More(); shell.Next())
                shells.emplace_back(make(Rank::Topology, "shell"), shell.Current());
        else
            shells.emplace_back(make(Rank::Topology, "shell"), piece);
        for (std::size_t i = 0; i < shells.size(); ++i) {
            const int face = writeFaces(shells[i].first, shells[i].second, isSolid);
            // In this order: the next shell, none, the first face, none, the lump.
            fill(shells[i].first) << Pointer{i + 1 < shells.size() ? shells[i + 1].first : none} << Pointer{}
                                  << Pointer{face} << Pointer{} << Pointer{record};
        }
        fill(record) << Pointer{next} << Pointer{shells.front().first} << Pointer{body};
    }

    int writeFaces(int shell, const TopoDS_Shape& of, bool isSolid)
    {
        std::vector<std::pair<int, TopoDS_Face>> faces;
        for (TopExp_Explorer face(of, TopAbs_FACE); face.More(); face.Next())
            faces.emplace_back(make(Rank::Topology, "face"), TopoDS::Face(face.Current()));
        for (std::size_t i = 0; i < faces.size(); ++i) {
            const auto& [record, face] = faces[i];
            // The count goes up for each face, coloured or not; otherwise the colours after a
            // plain face would slip to the wrong ones.
            writeColour(record, PartLook::Face, m_faces++);
            bool isDirect = true;
            const int surface = writeSurface(face, isDirect);
            // The name tells whether writeSurface has just written a spline. If so, it has raised
            // m_splines, and the number of this surface is one less.
            const bool isSpline = std::string_view(at(surface).name) == "spline-surface";
            const int loop = writeLoops(record, face, isSpline ? m_splines - 1 : none);
            // The sense is forward when the turn of the face and that of the written surface
            // agree. A reversed face on a left-handed cylinder is forward: both are turned, and
            // the two cancel out.
            fill(record) << Pointer{i + 1 < faces.size() ? faces[i + 1].first : none} << Pointer{loop}
                         << Pointer{shell} << Pointer{} << Pointer{surface}
                         << senseOf((face.Orientation() == TopAbs_FORWARD) == isDirect);
            // A face of a solid has material on one side; one of a loose shell has none on either
            // and is marked as double.
            isSolid ? fill(record) << "single"
                    : fill(record) << "double"
                                   << "out";
        }
        return faces.empty() ? none : faces.front().first;
    }

    // `isDirect`: its normal is that of the kernel's surface.
    int writeSurface(const TopoDS_Face& face, bool& isDirect)
    {
        const Handle(Geom_Surface) surface = surfaceOfFace(face);
        const auto elementary = Handle(Geom_ElementarySurface)::DownCast(surface);
        if (elementary.IsNull())
            return writeNet(face, surface);
        const gp_Ax3 frame = elementary->Position();
        const gp_Dir x = frame.XDirection(), z = frame.Direction();
        constexpr const char* unbounded = "I I I I";
        if (surface->IsKind(STANDARD_TYPE(Geom_Plane))) {
            const int record = make(Rank::Surface, "plane-surface");
            // The normal is made from X and Y, so it is right in a left-handed frame too. That is
            // why isDirect stays true for planes.
            fill(record) << frame.Location() << x.Crossed(frame.YDirection()) << x << "forward_v"
                         << unbounded;
            return record;
        }
        // Round surfaces are written with the frame's Z and no word on its hand. In a left-handed
        // frame the kernel's normal points the other way, which writeFaces makes good in the sense
        // of the face.
        isDirect = frame.Direct();
        if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(surface)) {
            const int record = make(Rank::Surface, "sphere-surface");
            fill(record) << frame.Location() << sphere->Radius() << x << z << "forward_v" << unbounded;
            return record;
        }
        if (const auto torus = Handle(Geom_ToroidalSurface)::DownCast(surface)) {
            const int record = make(Rank::Surface, "torus-surface");
            fill(record) << frame.Location() << z << torus->MajorRadius() << torus->MinorRadius() << x
                         << "forward_v" << unbounded;
            return record;
        }
        // Cylinders are cones here, with a sine of 0 and a cosine of 1.
        const int record = make(Rank::Surface, "cone-surface");
        double radius = 0, sine = 0, cosine = 1;
        gp_Pnt centre = frame.Location();
        if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface)) {
            double u1, u2, v1, v2;
            BRepTools::UVBounds(face, u1, u2, v1, v2);
            sine = std::sin(cone->SemiAngle());
            cosine = std::cos(cone->SemiAngle());
            const auto radiusAt = [&](double v) { return cone->RefRadius() + v * sine; };
            // The circle that defines the cone is taken at the wider end of the face. With a
            // radius of 5 at v = 0, a sine of 0.5 and a face from v = -10 to 2, the radii are 0
            // and 6: so v is 2, the centre moves by 2 times the cosine along Z, and the radius is
            // 6.
            const double v = std::abs(radiusAt(v1)) > std::abs(radiusAt(v2)) ? v1 : v2; // not at the tip
            centre.Translate(gp_Vec(z) * (v * cosine));
            radius = std::abs(radiusAt(v));
            // Beyond the tip the radius by the formula is negative and the cone narrows along Z.
            // With 5 and 0.5 as before and a face from v = -20 to -10, the radius is 5 at v = -20
            // and the sine becomes -0.5.
            sine = radiusAt(v) < 0 ? -sine : sine;
        } else {
            radius = Handle(Geom_CylindricalSurface)::DownCast(surface)->Radius();
        }
        fill(record) << centre << z << gp_Vec(x) * radius << 1.0 << "I I" << sine << cosine << radius
                     << "forward" << unbounded;
        return record;
    }

    int writeNet(const TopoDS_Face& face, const Handle(Geom_Surface) & surface)
    {
        // A copy, since cutToFace and netBlock both change the net, and the surface belongs to the
        // shape.
        const auto net = Handle(Geom_BSplineSurface)::DownCast(surface->Copy());
        if (net.IsNull())
            throw Standard_Failure("no spline");
        cutToFace(*net, face);
        const int record = make(Rank::Surface, "spline-surface");
        fill(record) << "forward {"
                     << "exactsur"
                     << "full" << netBlock(*net) << tolerance << "0 0 0 0 0 0 } I I I I";
        // Counts in step with the surfaces made. writeFlatCurve writes this number after ref, so
        // each spline surface must raise it exactly once.
        ++m_splines;
        return record;
    }

    // Faces may lie across the end of a period, which is a mere end there. What closes in itself ends where
    // the face does: a whole ellipse that is turned round its own axis would cover everything twice.
    static void cutToFace(Geom_BSplineSurface& net, const TopoDS_Face& face)
    {
        struct Range {
            double first = 0, last = 0;
            bool operator==(const Range& other) const
            {
                return std::abs(first - other.first) < tolerance && std::abs(last - other.last) < tolerance;
            }
        };
        Range u, v, wholeU, wholeV;
        BRepTools::UVBounds(face, u.first, u.last, v.first, v.last);
        net.Bounds(wholeU.first, wholeU.last, wholeV.first, wholeV.last);
        // Only directions in which the net closes are cut, and only if the face takes up less than
        // the whole or lies elsewhere. Others keep their full range.
        const bool isPartOfU = net.IsUClosed() && !(u == wholeU),
                   isPartOfV = net.IsVClosed() && !(v == wholeV);
        // Segment can't go past the end of a net that isn't periodic. With one closed over 0 to 1
        // and a face from 0.75 to 1.25, the periodic form lets it cut right across the 1.
        if (isPartOfU && !net.IsUPeriodic())
            net.SetUPeriodic();
        if (isPartOfV && !net.IsVPeriodic())
            net.SetVPeriodic();
        if (!isPartOfU)
            u = wholeU;
        if (!isPartOfV)
            v = wholeV;
        if (isPartOfU || isPartOfV)
            net.Segment(u.first, u.last, v.first, v.last);
    }

    // `spline`: which of the spline surfaces the face lies on. Round surfaces have no seams here.
    int writeLoops(int face, const TopoDS_Face& of, int spline)
    {
        std::vector<std::vector<TopoDS_Edge>> loops;
        for (TopoDS_Iterator wire(of); wire.More(); wire.Next()) {
            std::vector<TopoDS_Edge> edges;
            for (TopoDS_Iterator each(wire.Value()); each.More(); each.Next()) {
                const TopoDS_Edge edge = TopoDS::Edge(each.Value());
                const bool isPoint = BRep_Tool::Degenerated(edge);
                // Such an edge gets a loop of its own that runs along it and back, so it has two
                // uses on this face.
                if (edge.Orientation() == TopAbs_INTERNAL) // another part of the solid touches the face there
                    loops.push_back({TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)),
                                     TopoDS::Edge(edge.Oriented(TopAbs_REVERSED))});
                else if (spline != none || (!isPoint && !isSeam(edge, of)))
                    edges.push_back(edge);
                else if (isPoint && surfaceOfFace(of)->IsKind(STANDARD_TYPE(Geom_ConicalSurface)))
                    loops.push_back({edge}); // the tip
            }
            for (std::vector<TopoDS_Edge>& loop : chained(std::move(edges), of, spline != none))
                loops.push_back(std::move(loop));
        }
        // All loops get their records first, because each one names the next.
        std::vector<int> records;
        for (std::size_t i = 0; i < loops.size(); ++i)
            records.push_back(make(Rank::Topology, "loop"));
        for (std::size_t i = 0; i < loops.size(); ++i) {
            const int first = writeUses(records[i], loops[i], of, spline);
            fill(records[i]) << Pointer{i + 1 < loops.size() ? records[i + 1] : none} << Pointer{first}
                             << Pointer{face};
        }
        return records.empty() ? none : records.front();
    }

    // Where a seam parts two faces it is a border of both.
    static bool isSeam(const TopoDS_Edge& edge, const TopoDS_Face& face)
    {
        // Closed here means that the edge has two curves on the surface. That alone isn't enough:
        // if the surface is split along its seam, each face uses the edge once, so the uses are
        // counted below.
        if (surfaceOfFace(face)->IsKind(STANDARD_TYPE(Geom_Plane)) || !BRep_Tool::IsClosed(edge, face))
            return false;
        int uses = 0;
        for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
            uses += each.Current().IsSame(edge);
        return uses > 1;
    }

    // Where an edge begins and ends in the parameters of the face's surface. At the end of a seam several
    // edges may go on, and only this tells which one does.
    struct FlatEnds {
        gp_Pnt2d start, end;
    };
    static FlatEnds flatEndsOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
    {
        FlatEnds ends;
        BRep_Tool::UVPoints(edge, face, ends.start, ends.end);
        // UVPoints follows the curve; the ends are swapped so that they are those of the edge as
        // it is used.
        if (edge.Orientation() == TopAbs_REVERSED)
            std::swap(ends.start, ends.end);
        return ends;
    }

    // Without its seams a border falls into several loops. With them it is one.
    static std::vector<std::vector<TopoDS_Edge>> chained(std::vector<TopoDS_Edge> edges,
                                                         const TopoDS_Face& face, bool hasSeams)
    {
        // The true makes these heed the orientation: the first vertex of a reversed edge is the
        // one where its curve ends.
        const auto startOf = [](const TopoDS_Edge& edge) { return TopExp::FirstVertex(edge, true); };
        const auto endOf = [](const TopoDS_Edge& edge) { return TopExp::LastVertex(edge, true); };
        std::vector<std::vector<TopoDS_Edge>> loops;
        // Each round takes the first edge left and follows it from end to start until none goes
        // on. As a loop begins with an edge, none is empty, which writeUses relies on.
        while (!edges.empty()) {
            std::vector<TopoDS_Edge> loop;
            for (auto next = edges.begin(); next != edges.end();) {
                loop.push_back(*next);
                edges.erase(next);
                const TopoDS_Vertex end = endOf(loop.back());
                next = edges.end();
                // With seams this test would end too soon: the circle at the foot of a closed net
                // returns to its own vertex at once, though the seam has still to follow.
                if (!hasSeams && end.IsSame(startOf(loop.front())))
                    break;
                double nearest = INFINITY;
                const gp_Pnt2d flatEnd = hasSeams ? flatEndsOf(loop.back(), face).end : gp_Pnt2d();
                for (auto each = edges.begin(); each != edges.end(); ++each) {
                    if (!startOf(*each).IsSame(end))
                        continue;
                    // In a closed net over 0 to 1 the way up the seam ends at (1,1). The top
                    // circle starts there with a gap of 0, the way down the seam at (0,1) with a
                    // gap of 1, though all meet in one vertex: so the circle is next. Without
                    // seams all gaps are 0 and the first edge that fits is taken.
                    const double gap = hasSeams ? flatEnd.Distance(flatEndsOf(*each, face).start) : 0;
                    if (gap < nearest) {
                        next = each;
                        nearest = gap;
                    }
                }
            }
            loops.push_back(std::move(loop));
        }
        return loops;
    }

    int writeUses(int loop, const std::vector<TopoDS_Edge>& edges, const TopoDS_Face& face, int spline)
    {
        const std::size_t first = m_coedges.size(), count = edges.size();
        for (const TopoDS_Edge& edge : edges) {
            Coedge use{make(Rank::Border, "coedge"), loop, none, edge};
            // The map takes no notice of orientation, so the second face at an edge gets the index
            // the first one made, and both uses meet in one record.
            const auto index = static_cast<std::size_t>(m_edges.Add(edge));
            if (m_edgeRecords.size() < index)
                m_edgeRecords.resize(index);
            EdgeRecord& record = m_edgeRecords[index - 1];
            // Only the first use makes the record and its colour; later ones just add themselves.
            if (record.record == none) {
                record.record = make(Rank::Border, "edge");
                // The map counts from 1, the looks from 0.
                writeColour(record.record, PartLook::Edge, m_numberedEdges.FindIndex(edge) - 1);
            }
            // The index the use will have; this must stay before the push_back below.
            record.uses.push_back(m_coedges.size());
            if (spline != none)
                use.curve = writeFlatCurve(edge, face, spline, record);
            m_coedges.push_back(use);
        }
        // The uses form a ring: of three, the first has the second as its next and the third as
        // its previous. A single edge is its own neighbour on both sides.
        for (std::size_t i = 0; i < count; ++i) {
            m_coedges[first + i].next = m_coedges[first + (i + 1) % count].record;
            m_coedges[first + i].previous = m_coedges[first + (i + count - 1) % count].record;
        }
        return m_coedges[first].record;
    }

    int writeFlatCurve(const TopoDS_Edge& edge, const TopoDS_Face& face, int spline, EdgeRecord& of)
    {
        // Sets the range in the edge's record as well, which writeEdges starts from.
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, of.first, of.last);
        if (curve.IsNull())
            throw Standard_Failure("no curve on a surface");
        const Handle(Geom2d_BSplineCurve) flat =
            Geom2dConvert::CurveToBSplineCurve(new Geom2d_TrimmedCurve(curve, of.first, of.last));
        const int record = make(Rank::Curve, "pcurve");
        // The curve runs as the edge does when forward, so a reversed use says reversed instead of
        // turning the spline round.
        fill(record) << 0 << senseOf(edge.Orientation() == TopAbs_FORWARD) << "{"
                     << "exppc" << curveBlock(*flat) << tolerance << "spline forward { ref" << spline
                     << "} I I I I } 0 0";
        return record;
    }

    // When all faces have named their edges.
    void writeEdges()
    {
        // Goes on where the last body stopped, so that no edge is filled twice.
        for (; m_written < m_edgeRecords.size(); ++m_written) {
            const EdgeRecord& record = m_edgeRecords[m_written];
            // Forward, so that the start, the end and the parameters follow the curve; how a loop
            // runs along the edge is told by each use.
            const TopoDS_Edge edge =
                TopoDS::Edge(m_edges(static_cast<int>(m_written) + 1).Oriented(TopAbs_FORWARD));
            double first = record.first, last = record.last;
            const int curve = writeCurve(edge, first, last);
            const int start = vertexOf(TopExp::FirstVertex(edge), record.record),
                      end = vertexOf(TopExp::LastVertex(edge), record.record);
            fill(record.record) << Pointer{start} << first << Pointer{end} << last
                                << Pointer{m_coedges[record.uses.front()].record} << Pointer{curve}
                                << "forward @7 unknown";
            // The uses of an edge point round in a ring: two name each other, of three the last
            // names the first. An edge with one use is an open border and has no partner.
            for (std::size_t i = 0; i < record.uses.size(); ++i) {
                const Coedge& use = m_coedges[record.uses[i]];
                const int partner = record.uses.size() < 2
                                        ? none
                                        : m_coedges[record.uses[(i + 1) % record.uses.size()]].record;
                fill(use.record) << Pointer{use.next} << Pointer{use.previous} << Pointer{partner}
                                 << Pointer{record.record}
                                 << senseOf(use.edge.Orientation() == TopAbs_FORWARD) << Pointer{use.loop}
                                 << Pointer{use.curve};
            }
        }
    }

    // Lines, circles and ellipses keep their form; all other curves, parabolas and hyperbolas
    // among them, become splines over the range of the edge. The range goes back to the caller,
    // which writes it into the edge.
    int writeCurve(const TopoDS_Edge& edge, double& first, double& last)
    {
        Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
        if (curve.IsNull())
            return none; // the tip of a cone, a pole
        if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve))
            curve = trimmed->BasisCurve();
        if (const auto line = Handle(Geom_Line)::DownCast(curve)) {
            const int record = make(Rank::Curve, "straight-curve");
            fill(record) << line->Position().Location() << line->Position().Direction() << "I I";
            return record;
        }
        if (const auto conic = Handle(Geom_Conic)::DownCast(curve);
            conic &&
            (conic->IsKind(STANDARD_TYPE(Geom_Circle)) || conic->IsKind(STANDARD_TYPE(Geom_Ellipse)))) {
            const auto ellipse = Handle(Geom_Ellipse)::DownCast(conic);
            const double major =
                ellipse ? ellipse->MajorRadius() : Handle(Geom_Circle)::DownCast(conic)->Radius();
            const int record = make(Rank::Curve, "ellipse-curve");
            // The size is in the long axis, and the short one is told as a part of it: radii of 4
            // and 2 give an axis of length 4 and 0.5, a circle gives 1.
            fill(record) << conic->Position().Location() << conic->Position().Direction()
                         << gp_Vec(conic->Position().XDirection()) * major
                         << (ellipse ? ellipse->MinorRadius() / major : 1.0) << "I I";
            return record;
        }
        const Handle(Geom_BSplineCurve) spline =
            GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last));
        const int record = make(Rank::Curve, "intcurve-curve");
        fill(record) << "forward {"
                     << "exactcur"
                     << "full" << curveBlock(*spline) << tolerance
                     << "null_surface null_surface nullbs nullbs I I 0 0 0 } I I";
        return record;
    }

    int vertexOf(const TopoDS_Vertex& vertex, int edge)
    {
        const auto index = static_cast<std::size_t>(m_vertices.Add(vertex));
        // The index exceeds the size only if the vertex was new to the map, so each gets one
        // record and one point. It names the edge that asked first.
        if (m_vertexRecords.size() < index) {
            const int record = make(Rank::Border, "vertex"), point = make(Rank::Point, "point");
            fill(record) << Pointer{edge} << Pointer{point};
            fill(point) << BRep_Tool::Pnt(vertex);
            m_vertexRecords.push_back(record);
        }
        return m_vertexRecords[index - 1];
    }

    // The attribute records point into its name, so it must not change or go before them.
    const ColourWords m_colours;
    std::vector<Record> m_records;
    std::vector<Coedge> m_coedges;
    // Kept over all bodies, unlike m_numberedEdges, as the lists of records they index are.
    TopTools_IndexedMapOfShape m_edges, m_vertices;
    const PartLooks* m_looks = nullptr; // of the present body, whose parts have the numbers of its tables
    TopTools_IndexedMapOfShape m_numberedEdges;
    int m_faces = 0;
    std::vector<EdgeRecord> m_edgeRecords;
    std::vector<int> m_vertexRecords;
    std::size_t m_written = 0; // edges
    int m_splines = 0;         // surfaces
    int m_bodies = 0;
};

} // namespace

// One Writer takes all bodies, so that records and spline surfaces are counted through the whole
// text. A Standard_Failure from a body isn't caught here and leaves the caller without a text.
std::string satText(const std::vector<DressedShape>& bodies, double unit, std::string_view coloursAsIn)
{
    Writer writer(colourWordsIn(coloursAsIn));
    for (const DressedShape& body : bodies)
        writer.add(body);
    return writer.text(unit);
}

} // namespace zr::kernel
