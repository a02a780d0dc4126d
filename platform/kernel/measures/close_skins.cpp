/*
 * Finds where a face of one body bulges just barely through a face of the other, and lays a probe
 * line through the top of each bulge. Side spreads a grid of places over a face and can drop a
 * point square onto it. Heights measures one Side's grid over another's surface, picks the places
 * that may be near a peak, climbs to the top and builds the probe. probesThroughCaps pairs the
 * faces of both bodies, passes over pairs whose boxes lie apart, and keeps the lowest bulges. A
 * Side is built on first use and stays in its Part, which must outlive the Heights that refers to
 * it.
 */
#include "kernel/measures/close_skins.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <iterator>
#include <optional>
#include <utility>

#include <Bnd_Box.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/smooth_pieces.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// By a step at both ends, so that a seam lies within.
void goOnRound(std::vector<double>& places)
{
    // Needs two places at least. {0, 1, 2} becomes {-1, 0, 1, 2, 3}: addCaps leaves out the
    // outermost columns and rows, so a top right on the seam would be passed over without these
    // steps.
    places.insert(places.begin(), 2 * places[0] - places[1]);
    places.push_back(2 * places.back() - places[places.size() - 2]);
}

// One of a body's faces, without what is cut out of it, and places spread over it.
class Side
{
public:
    explicit Side(const TopoDS_Face& face) : m_surface(face)
    {
        double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
        BRepTools::UVBounds(face, u1, u2, v1, v2);
        m_us = placesAcross(m_surface, false, u1, u2);
        m_vs = placesAcross(m_surface, true, v1, v2);
        if (m_surface.IsUPeriodic())
            goOnRound(m_us);
        if (m_surface.IsVPeriodic())
            goOnRound(m_vs);
        // On a periodic surface these limits take in the added steps, so that footOf can walk past
        // the seam instead of being held there.
        m_from = {m_us.front(), m_vs.front()};
        m_to = {m_us.back(), m_vs.back()};
        for (const double u : m_us)
            for (const double v : m_vs)
                m_spots.push_back({{u, v}, at({u, v})});
    }

    std::size_t columns() const { return m_us.size(); }
    std::size_t rows() const { return m_vs.size(); }
    double widestStep() const
    {
        double widest = 0;
        // Places are stored column by column: i + 1 is the next row, i + rows() the next column.
        // With 3 rows, place 2 ends its column; 3 % 3 is 0, so 3 is skipped, while 5 counts.
        for (std::size_t i = 0; i < m_spots.size(); ++i)
            for (const std::size_t next : {i + 1, i + rows()})
                if (next < m_spots.size() && (next > i + 1 || next % rows() > 0))
                    widest = std::max(widest, m_spots[i].point.Distance(m_spots[next].point));
        return widest;
    }
    gp_XY place(std::size_t column, std::size_t row) const { return {m_us[column], m_vs[row]}; }
    gp_Pnt at(const gp_XY& place) const { return m_surface.Value(place.X(), place.Y()); }
    gp_Vec normalAt(const gp_XY& place) const
    {
        gp_Pnt point;
        gp_Vec u, v;
        m_surface.D1(place.X(), place.Y(), point, u, v);
        return u.Crossed(v);
    }

    struct Foot {
        gp_Dir normal;
        double height; // of the point over the surface
    };
    // None: the point lies beside the surface.
    std::optional<Foot> footOf(const gp_Pnt& point) const
    {
        constexpr int most = 10;
        constexpr double near = 1e-6;
        const Spot& first = *std::ranges::min_element(
            m_spots, {}, [&](const Spot& spot) { return spot.point.SquareDistance(point); });
        gp_XY place = first.place;
        for (int step = 0; step < most; ++step) {
            gp_Pnt foot;
            gp_Vec u, v;
            m_surface.D1(place.X(), place.Y(), foot, u, v);
            const gp_Vec up(foot, point);
            const double uu = u * u, uv = u * v, vv = v * v, size = uu * vv - uv * uv;
            if (size <= 0)
                return {};
            // The step in u and v that covers the part of up lying in the tangent plane. With u =
            // (2, 0, 0), v = (0, 1, 0) and up = (1, 0, 3), size is 4 and way is (0.5, 0).
            const gp_XY way(((up * u) * vv - (up * v) * uv) / size, ((up * v) * uu - (up * u) * uv) / size);
            if ((u * way.X() + v * way.Y()).Magnitude() < near) {
                const gp_Dir normal = u.Crossed(v);
                return Foot{normal, up * gp_Vec(normal)};
            }
            const gp_XY next(std::clamp(place.X() + way.X(), m_from.X(), m_to.X()),
                             std::clamp(place.Y() + way.Y(), m_from.Y(), m_to.Y()));
            // Held at the border and unable to move on: the foot would lie outside.
            if (next.IsEqual(place, 0))
                return {};
            place = next;
        }
        return {};
    }

private:
    struct Spot {
        gp_XY place;
        gp_Pnt point;
    };
    const BRepAdaptor_Surface m_surface;
    gp_XY m_from, m_to;
    std::vector<double> m_us, m_vs;
    std::vector<Spot> m_spots;
};

struct Found {
    ProbeLine probe;
    double height;
};

// How far a side reaches over another one, or under it. NAN: it lies beside that.
class Heights
{
public:
    Heights(const Side& side, const Side& ground, const Bnd_Box& room)
        : m_side(side), m_ground(ground), m_room(room)
    {
        for (std::size_t column = 0; column < side.columns(); ++column)
            for (std::size_t row = 0; row < side.rows(); ++row)
                m_all.push_back(at(side.place(column, row)));
    }

    void addCaps(double highest, std::vector<Found>& found) const
    {
        constexpr double thinnest = 1e-4; // what is thinner counts for nothing
        for (std::size_t column = 1; column + 1 < m_side.columns(); ++column)
            for (std::size_t row = 1; row + 1 < m_side.rows(); ++row)
                for (const double sign : {1., -1.}) {
                    if (!mayRise(column, row, sign, highest))
                        continue;
                    const gp_XY step = (m_side.place(column + 1, row + 1) - m_side.place(column, row)) / 2,
                                top = topFrom(m_side.place(column, row), step, sign);
                    // The comparisons fail for NAN, so isLevel, which takes a foot for granted,
                    // runs only where there is one.
                    if (const double height = sign * at(top);
                        height > thinnest && height < highest && isLevel(top))
                        found.push_back({probeAt(top, step, sign), height});
                }
    }

private:
    double at(const gp_XY& place) const
    {
        const gp_Pnt point = m_side.at(place);
        const auto foot = m_room.IsOut(point) ? std::nullopt : m_ground.footOf(point);
        return foot ? foot->height : NAN;
    }

    // It is higher than all around it, or as high, and the top beside it may lie over the ground.
    bool mayRise(std::size_t column, std::size_t row, double sign, double highest) const
    {
        // A NAN here fails the test at the end, while one beside it changes neither least nor
        // most.
        const double height = sign * m_all[column * m_side.rows() + row];
        double least = height, most = height;
        for (std::size_t i = column - 1; i <= column + 1; ++i)
            for (std::size_t j = row - 1; j <= row + 1; ++j) {
                least = std::min(least, sign * m_all[i * m_side.rows() + j]);
                most = std::max(most, sign * m_all[i * m_side.rows() + j]);
            }
        // The real top is taken to rise above this place by no more than this one does above its
        // lowest neighbour. At -0.2 with a least of -0.5 it may reach 0.1 and is tried; with a
        // least of -0.3 it gets to -0.1 and is not.
        return most == height && height < highest && height + (height - least) > 0;
    }

    gp_XY topFrom(gp_XY place, gp_XY step, double sign) const
    {
        constexpr int halvings = 10;
        double height = sign * at(place);
        // The steps add up to less than twice the first one, so the climb stays within the
        // distance to the next column and row. It does not move to places beside the ground, as
        // NAN is not greater than anything.
        for (int i = 0; i < halvings; ++i, step /= 2)
            for (const gp_XY& way : {gp_XY(1, 0), gp_XY(-1, 0), gp_XY(0, 1), gp_XY(0, -1)}) {
                const gp_XY next = place + way.Multiplied(step);
                if (const double there = sign * at(next); there > height) {
                    place = next;
                    height = there;
                }
            }
        return place;
    }

    // Else it goes on rising beyond the border, and a line may run along the side.
    bool isLevel(const gp_XY& place) const
    {
        constexpr double slope = 0.05;
        const gp_Vec up = m_ground.footOf(m_side.at(place))->normal, normal = m_side.normalAt(place);
        // The cross product is the sine of the angle between both normals times the length of the
        // side's own, which need not be 1. So 0.05 allows about 3 degrees, whichever way the
        // normals point.
        return up.Crossed(normal).Magnitude() < slope * normal.Magnitude();
    }

    ProbeLine probeAt(const gp_XY& top, const gp_XY& step, double sign) const
    {
        const gp_Dir way = m_ground.footOf(m_side.at(top))->normal;
        const double clearly = sign * at(top) / 2;
        ProbeLine probe{gp_Lin(m_side.at(top), way), {}};
        std::size_t count = 0;
        // Slantwise: a rounding's top is its border, often in line with a face of the other body, and what
        // runs along a face tells nothing.
        for (const gp_XY& along : {gp_XY(1, 1), gp_XY(1, -1)}) {
            gp_XY aside = along.Multiplied(step);
            // This ends because the top itself is twice as high as clearly, and addCaps lets only
            // heights above 0 come here. A neighbour beside the ground gives NAN, fails the test
            // and is drawn in too.
            while (!(sign * at(top + aside) > clearly && sign * at(top - aside) > clearly))
                aside /= 2;
            probe.neighbours[count++] = gp_Lin(m_side.at(top + aside), way);
            probe.neighbours[count++] = gp_Lin(m_side.at(top - aside), way);
        }
        return probe;
    }

    const Side &m_side, &m_ground;
    const Bnd_Box m_room;
    std::vector<double> m_all; // at the places of the side
};

struct Part {
    explicit Part(const TopoDS_Face& face)
        : face(face), kind(BRepAdaptor_Surface(face, false).GetType()), room(roomAround(face))
    {
    }
    const Side& side()
    {
        if (!m_side)
            m_side.emplace(face);
        return *m_side;
    }

    TopoDS_Face face;
    GeomAbs_SurfaceType kind;
    Bnd_Box room;

private:
    std::optional<Side> m_side; // only where it is needed
};

std::deque<Part> partsOf(const std::vector<TopoDS_Shape>& bodies)
{
    std::deque<Part> parts;
    for (const TopoDS_Shape& body : bodies)
        for (const TopoDS_Face& face : facesOf(body))
            parts.emplace_back(face);
    return parts;
}

// For the crossings of others the kernel has formulas.
bool isBent(GeomAbs_SurfaceType kind)
{
    // Relies on the order of the enumeration: planes, cylinders, cones and spheres come before the
    // torus, free forms after it. So the greater of two kinds tells whether either is bent.
    return kind >= GeomAbs_Torus;
}

bool areBent(const std::vector<TopoDS_Shape>& bodies) // some of their faces
{
    return std::ranges::any_of(bodies, [](const TopoDS_Shape& body) {
        return std::ranges::any_of(facesOf(body), [](const TopoDS_Face& face) {
            return isBent(BRepAdaptor_Surface(face, false).GetType());
        });
    });
}
} // namespace

std::vector<ProbeLine> probesThroughCaps(const std::vector<TopoDS_Shape>& bodies,
                                         const std::vector<TopoDS_Shape>& others)
{
    constexpr std::size_t most = 24;
    constexpr double close = 0.01; // of the smaller side
    if (!areBent(bodies) && !areBent(others))
        return {};
    std::deque<Part> own = partsOf(bodies), foreign = partsOf(others);
    std::vector<Found> found;
    for (Part& a : own)
        for (Part& b : foreign) {
            if (!isBent(std::max(a.kind, b.kind)) || a.room.IsOut(b.room))
                continue;
            // Boxes with diagonals of 20 and 50 allow 0.2; what reaches further is not taken for a
            // cap.
            const double highest = close * std::sqrt(std::min(a.room.SquareExtent(), b.room.SquareExtent()));
            for (const auto& [side, ground] : {std::pair(&a, &b), std::pair(&b, &a)}) {
                if (!isBent(side->kind))
                    continue;
                Bnd_Box room = ground->room;
                // A cap can be smaller than the grid, with its nearest places outside the box of
                // the ground. These still need a height, or mayRise would not see that a top may
                // lie between them.
                room.Enlarge(side->side().widestStep());
                Heights(side->side(), ground->side(), room).addCaps(highest, found);
            }
        }
    std::ranges::sort(found, {}, &Found::height);
    found.resize(std::min(found.size(), most));
    std::vector<ProbeLine> probes;
    std::ranges::transform(found, std::back_inserter(probes), &Found::probe);
    return probes;
}
} // namespace zr::kernel
