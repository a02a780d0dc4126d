/*
 * Sorts tools into groups, given as indices, so that those which may cross within the blank come
 * together. Faces become B-spline patches that are halved again and again; a pair is dropped once
 * its boxes are apart or meet where the blank isn't. What can't be ruled out counts as crossing,
 * so a group may be larger than needed. Halves of patches and regions clear of the blank's skin
 * are kept and used again for later pairs.
 */
#include "kernel/bodies/crossing_tools.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <utility>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepTools.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <GeomConvert.hxx>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/probes.h"

namespace zr::kernel
{
namespace
{
double sizeOf(const Bnd_Box& room)
{
    return std::sqrt(room.SquareExtent());
}

bool holds(const Bnd_Box& room, const Bnd_Box& other)
{
    return !room.IsOut(other.CornerMin()) && !room.IsOut(other.CornerMax());
}

// The boxes must overlap, or low would lie beyond high; mayCross tests that first. Along one axis,
// 0 to 4 and 3 to 9 give 3 to 4.
Bnd_Box common(const Bnd_Box& one, const Bnd_Box& other)
{
    gp_Pnt low = one.CornerMin(), high = one.CornerMax();
    const gp_Pnt from = other.CornerMin(), to = other.CornerMax();
    for (int axis = 1; axis <= 3; ++axis) {
        low.SetCoord(axis, std::max(low.Coord(axis), from.Coord(axis)));
        high.SetCoord(axis, std::min(high.Coord(axis), to.Coord(axis)));
    }
    return {low, high};
}

// Moves each side out by the diagonal: a plain cube of edge 1 becomes one of about 4.46.
Bnd_Box grown(Bnd_Box room)
{
    room.Enlarge(sizeOf(room));
    return room;
}

// Part of a face. It lies within its control points.
class Patch
{
public:
    explicit Patch(Handle(Geom_BSplineSurface) net) : m_net(std::move(net))
    {
        constexpr double touch = 1e-6;
        for (int u = 1; u <= m_net->NbUPoles(); ++u)
            for (int v = 1; v <= m_net->NbVPoles(); ++v)
                m_room.Add(m_net->Pole(u, v));
        m_room.Enlarge(touch);
    }
    const Bnd_Box& room() const { return m_room; }
    bool isLong() const // as the sides of threads are
    {
        constexpr int most = 32; // knots
        return std::max(m_net->NbUKnots(), m_net->NbVKnots()) > most;
    }

    // Cuts the wider way in the middle, the lower half first: 0 to 8 gives 0 to 4, then 4 to 8.
    // Filled once and not changed later, so the pointers that searches keep to the halves stay
    // good.
    const std::vector<Patch>& halves() const
    {
        if (m_halves.empty()) {
            std::array<double, 4> all{};
            m_net->Bounds(all[0], all[1], all[2], all[3]);
            const std::size_t way = widthAlong(true) > widthAlong(false) ? 0 : 2;
            for (const std::size_t cut : {way + 1, way}) {
                std::array<double, 4> part = all;
                part[cut] = (all[way] + all[way + 1]) / 2;
                const auto half = Handle(Geom_BSplineSurface)::DownCast(m_net->Copy());
                half->Segment(part[0], part[1], part[2], part[3]);
                m_halves.emplace_back(half);
            }
        }
        return m_halves;
    }

private:
    // Follows the middle row of control points, a cheap measure that is enough to pick a
    // direction.
    double widthAlong(bool isU) const
    {
        const int count = isU ? m_net->NbUPoles() : m_net->NbVPoles(),
                  middle = (1 + (isU ? m_net->NbVPoles() : m_net->NbUPoles())) / 2;
        const auto at = [&](int i) { return isU ? m_net->Pole(i, middle) : m_net->Pole(middle, i); };
        double width = 0;
        for (int i = 2; i <= count; ++i)
            width += at(i - 1).Distance(at(i));
        return width;
    }

    Handle(Geom_BSplineSurface) m_net;
    Bnd_Box m_room;
    mutable std::vector<Patch> m_halves; // only where they are needed
};

// A face is taken as the whole rectangle that bounds it in u and v, so a patch may reach past the
// real outline. This can make tools seem to cross where they don't.
std::vector<Patch> skinOf(const TopoDS_Shape& body)
{
    std::vector<Patch> skin;
    for (const TopoDS_Face& face : facesOf(body)) {
        double fromU = 0, toU = 0, fromV = 0, toV = 0;
        BRepTools::UVBounds(face, fromU, toU, fromV, toV);
        const Handle(Geom_Surface) part =
            new Geom_RectangularTrimmedSurface(BRep_Tool::Surface(face), fromU, toU, fromV, toV);
        const Handle(Geom_BSplineSurface) net = GeomConvert::SurfaceToBSplineSurface(part);
        net->SetUNotPeriodic();
        net->SetVNotPeriodic();
        skin.emplace_back(net);
    }
    return skin;
}

class Blank
{
public:
    explicit Blank(const TopoDS_Shape& body)
        : m_body(body), m_skin(skinOf(body)), m_isThreaded(std::ranges::any_of(m_skin, &Patch::isLong)),
          m_classifier(body)
    {
        for (const Patch& patch : m_skin)
            m_room.Add(patch.room());
    }

    // Known regions are asked first, as they spare a search of the skin and a test of the solid. A
    // box that the skin doesn't reach is wholly inside or wholly outside, so its centre answers
    // for all of it.
    bool mayReach(const Bnd_Box& room)
    {
        if (m_room.IsOut(room))
            return false;
        for (const auto& [known, isInside] : m_known)
            if (holds(known, room))
                return isInside;
        if (skinMayReach(room))
            return true;
        const bool isInside = solidHolds((room.CornerMin().XYZ() + room.CornerMax().XYZ()) / 2);
        Bnd_Box known = room;
        // Widens the region while it stays clear of the skin, so that one answer serves many later
        // boxes. The last clear box is kept, not the one that reached the skin.
        for (Bnd_Box larger = grown(known); !skinMayReach(larger); larger = grown(known))
            known = larger;
        m_known.emplace_back(known, isInside);
        return isInside;
    }

private:
    bool solidHolds(const gp_Pnt& place) // off its skin
    {
        constexpr double onSkin = 1e-7;
        if (m_isThreaded)
            return isWithin(m_body, place);
        m_classifier.Perform(place, onSkin);
        return m_classifier.State() != TopAbs_OUT;
    }
    // Halves a patch until it is apart from the box or no larger than it; the latter counts as
    // reaching. Smaller boxes thus get a finer answer, for more work.
    bool skinMayReach(const Bnd_Box& room) const
    {
        const double size = sizeOf(room);
        std::vector<const Patch*> open;
        for (const Patch& patch : m_skin)
            open.push_back(&patch);
        while (!open.empty()) {
            const Patch& patch = *open.back();
            open.pop_back();
            if (patch.room().IsOut(room))
                continue;
            if (sizeOf(patch.room()) <= size)
                return true;
            for (const Patch& half : patch.halves())
                open.push_back(&half);
        }
        return false;
    }

    // Members are set up in this order, and m_isThreaded is found from m_skin, so it must stay
    // below it.
    const TopoDS_Shape m_body;
    const std::vector<Patch> m_skin;
    const bool m_isThreaded;
    Bnd_Box m_room;
    BRepClass3d_SolidClassifier m_classifier;
    std::vector<std::pair<Bnd_Box, bool>> m_known; // off its skin, and whether inside
};

struct Tool {
    std::vector<Patch> skin;
    Bnd_Box room;
};

// False only once every pair of patches was dropped. A pair that still meets when both are down to
// 0.002 of the smaller tool, which is 0.1 for sizes 50 and 200, or after 20000 steps, counts as
// crossing.
bool mayCross(const Tool& one, const Tool& other, Blank& blank)
{
    constexpr double little = 2e-3; // of the smaller one
    constexpr int most = 20000;
    const double least = little * std::min(sizeOf(one.room), sizeOf(other.room));
    std::vector<std::pair<const Patch*, const Patch*>> open;
    for (const Patch& a : one.skin)
        for (const Patch& b : other.skin)
            open.emplace_back(&a, &b);
    for (int steps = 0; !open.empty(); ++steps) {
        const auto [a, b] = open.back();
        open.pop_back();
        if (a->room().IsOut(b->room()) || !blank.mayReach(common(a->room(), b->room())))
            continue;
        const double size = sizeOf(a->room()), otherSize = sizeOf(b->room());
        if (std::max(size, otherSize) <= least || steps > most)
            return true;
        if (size > otherSize)
            for (const Patch& half : a->halves())
                open.emplace_back(&half, b);
        else
            for (const Patch& half : b->halves())
                open.emplace_back(a, &half);
    }
    return false;
}

// Asked now and then, it also lets the user see that something is being done.
class Waiting
{
public:
    void demand() const
    {
        constexpr std::chrono::milliseconds atOnce(500); // then Escape is meant for the next question
        ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
        if (host && std::chrono::steady_clock::now() - m_start > atOnce && host->userBreak(false))
            throw Refusal(Zorv::eCancelled);
    }

private:
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};
} // namespace

// Crossing is passed on: if 0 meets 1 and 1 meets 2, all three are one group, even if 0 and 2 are
// apart. Each index lands in just one group; no tools give no groups.
std::vector<std::vector<std::size_t>> groupsOfCrossing(const std::vector<TopoDS_Shape>& tools,
                                                       const TopoDS_Shape& blank)
{
    std::vector<Tool> all;
    for (const TopoDS_Shape& tool : tools) {
        all.push_back({skinOf(tool), {}});
        for (const Patch& patch : all.back().skin)
            all.back().room.Add(patch.room());
    }
    Blank around(blank);
    const Waiting user;
    std::vector<std::vector<std::size_t>> groups;
    std::vector<std::size_t> rest(tools.size());
    for (std::size_t i = 0; i < rest.size(); ++i)
        rest[i] = i;
    while (!rest.empty()) {
        std::vector<std::size_t>& group = groups.emplace_back(1, rest.back());
        rest.pop_back();
        for (std::size_t i = 0; i < group.size(); ++i) {
            user.demand();
            // Those apart stay in rest for a later group. The others move into this one, which
            // grows meanwhile and so is gone through by index.
            const auto apart = std::partition(rest.begin(), rest.end(), [&](std::size_t other) {
                const Tool &one = all[group[i]], &next = all[other];
                return one.room.IsOut(next.room) || !mayCross(one, next, around);
            });
            group.insert(group.end(), apart, rest.end());
            rest.erase(apart, rest.end());
        }
    }
    return groups;
}
} // namespace zr::kernel
