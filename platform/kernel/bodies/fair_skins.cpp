#include "kernel/bodies/fair_skins.h"

#include <algorithm>

#include <BSplCLib.hxx>
#include <GeomFill_Profiler.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/forms/points.h"

namespace zr::kernel
{
namespace
{
using Poles = std::vector<gp_XYZ>; // of an edge, one behind the other

// The same edge of all sections, with the same knots.
struct Strip {
    Strip(const std::vector<Spline>& edges, const LoftWishes& wishes)
    {
        constexpr double sameKnot = 1e-9;
        GeomFill_Profiler alike;
        for (const Spline& edge : edges)
            alike.AddCurve(edge);
        alike.Perform(sameKnot);
        degree = alike.Degree();
        knots.Resize(1, alike.NbKnots(), false);
        multiplicities.Resize(1, alike.NbKnots(), false);
        alike.KnotsAndMults(knots, multiplicities);
        TColgp_Array1OfPnt poles(1, alike.NbPoles());
        for (int i = 1; i <= static_cast<int>(edges.size()); ++i) {
            alike.Poles(i, poles);
            Poles& section = sections.emplace_back();
            for (const gp_Pnt& pole : poles)
                section.push_back(pole.XYZ());
        }
        if (wishes.startTip)
            sections.insert(sections.begin(), Poles(poles.Size(), pointOf(*wishes.startTip).XYZ()));
        if (wishes.endTip)
            sections.emplace_back(poles.Size(), pointOf(*wishes.endTip).XYZ());
    }

    int degree = 0;
    TColStd_Array1OfReal knots;
    TColStd_Array1OfInteger multiplicities;
    std::vector<Poles> sections;
};

// As a parabola through three sections leaves the first one: it follows round shapes as well as a line that
// is free there, and swings half as far where a section differs. Where the ends of two sections lie close to
// each other and the others far apart, as at a leaning stem, it would set out backwards, and the skin would
// fold.
gp_XYZ speedAt(const gp_XYZ& end, const gp_XYZ& next, const gp_XYZ& third, double step, double nextStep)
{
    constexpr double mostBack = 0.5, mostAside = 2; // of the speed straight to the next section
    const gp_XYZ straight = (next - end) / step,
                 bend = (straight - (third - next) / nextStep) * (step / (step + nextStep));
    const double speed = straight.Modulus(), aside = bend.Modulus(), back = -bend.Dot(straight);
    double share = 1;
    if (aside > mostAside * speed)
        share = mostAside * speed / aside;
    if (back > mostBack * speed * speed)
        share = std::min(share, mostBack * speed * speed / back);
    return straight + bend * share;
}

Poles speedsAt(const Poles& end, const Poles& next, const Poles& third, double step, double nextStep)
{
    Poles speeds;
    for (std::size_t i = 0; i < end.size(); ++i)
        speeds.push_back(speedAt(end[i], next[i], third[i], step, nextStep));
    return speeds;
}

// Of third degree, and evenly bent at each section.
Handle(Geom_BSplineSurface) patchOver(const Strip& strip, const std::vector<double>& places)
{
    constexpr int degree = 3;
    const std::vector<Poles>& sections = strip.sections;
    const std::size_t last = sections.size() - 1;
    std::vector<Poles> rows = sections; // and behind the first and before the last one how fast it is there
    rows.insert(rows.begin() + 1,
                speedsAt(sections[0], sections[1], sections[2], places[1], places[2] - places[1]));
    rows.insert(rows.end() - 1,
                speedsAt(sections[last], sections[last - 1], sections[last - 2],
                         places[last - 1] - places[last], places[last - 2] - places[last - 1]));
    const int along = static_cast<int>(sections.front().size()), across = static_cast<int>(rows.size());
    TColStd_Array1OfReal knots(1, across - 2), parameters(1, across), flat(1, across + degree + 1);
    TColStd_Array1OfInteger multiplicities(1, across - 2), derivatives(1, across);
    std::ranges::copy(places, knots.begin());
    multiplicities.Init(1);
    multiplicities.ChangeFirst() = multiplicities.ChangeLast() = degree + 1;
    BSplCLib::KnotSequence(knots, multiplicities, flat);
    std::ranges::copy(places, parameters.begin() + 1);
    parameters.ChangeFirst() = places.front();
    parameters.ChangeLast() = places.back();
    derivatives.Init(0);
    derivatives(2) = derivatives(across - 1) = 1;
    Poles poles;
    for (const Poles& row : rows)
        poles.insert(poles.end(), row.begin(), row.end());
    int problem = 0;
    BSplCLib::Interpolate(degree, flat, parameters, derivatives, 3 * along, poles.front().ChangeCoord(1),
                          problem);
    if (problem != 0)
        throw Standard_DomainError("no result");
    TColgp_Array2OfPnt net(1, along, 1, across);
    for (int row = 0; row < across; ++row)
        for (int i = 0; i < along; ++i)
            net(i + 1, row + 1) = gp_Pnt(poles[static_cast<std::size_t>(row * along + i)]);
    return new Geom_BSplineSurface(net, strip.knots, knots, strip.multiplicities, multiplicities,
                                   strip.degree, degree);
}
} // namespace

std::vector<Handle(Geom_BSplineSurface)> fairPatches(const std::vector<TopoDS_Wire>& sections,
                                                     const LoftWishes& wishes,
                                                     const std::vector<double>& parameters)
{
    std::vector<std::vector<Spline>> edges; // of each section
    for (const TopoDS_Wire& section : sections)
        edges.push_back(linesOf(section, Arcs::Even));
    std::vector<Handle(Geom_BSplineSurface)> patches;
    for (std::size_t i = 0; i < edges.front().size(); ++i) {
        std::vector<Spline> same;
        for (const std::vector<Spline>& each : edges)
            same.push_back(each.at(i));
        patches.push_back(patchOver(Strip(same, wishes), parameters));
    }
    return patches;
}
} // namespace zr::kernel
