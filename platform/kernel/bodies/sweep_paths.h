// The way along which areas become solids.
#pragma once

#include <numbers>
#include <optional>
#include <vector>

#include <BRepAdaptor_CompCurve.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
TopoDS_Wire wireOf(const Curves& curves); // throws when they don't hang together
// Of an area with holes, or in several pieces; or one line, which may be open. Else it throws.
std::vector<TopoDS_Wire> outlinesOf(const Curves& curves);
TopoDS_Wire inPlainPieces(const TopoDS_Wire& wire); // with lines and arcs where splines are such
TopoDS_Wire pathOf(const Curves& curves);           // the same

// 75 degrees, as handrails climb round a well: steeper paths have no upright.
constexpr double steepestUpright = 0.966;

struct Course { // at a place of the path; at a corner both directions
    gp_Pnt point;
    gp_Vec before, after;

    Course(const BRepAdaptor_CompCurve& path, double at)
    {
        constexpr double beside = 1e-6;
        gp_Pnt other;
        path.D1(std::max(at - beside, path.FirstParameter()), other, before);
        path.D1(std::min(at + beside, path.LastParameter()), other, after);
        point = path.Value(at);
    }
    double bend() const // 0 where it goes on smoothly
    {
        constexpr double least = 0.01;
        const double angle = before.Angle(after);
        return angle > least ? angle : 0;
    }
    bool isSeenFromAbove() const // else it only climbs otherwise from there on
    {
        constexpr double least = 0.01;
        for (const gp_Vec& way : {before, after})
            if (std::abs(way.Z()) > steepestUpright * way.Magnitude())
                return false;
        const double turn = std::atan2(after.Y(), after.X()) - std::atan2(before.Y(), before.X());
        return std::fabs(std::remainder(turn, 2 * std::numbers::pi)) > least;
    }
};

double nearestOn(const BRepAdaptor_CompCurve& path, const gp_Pnt& point); // of equal places the first
std::vector<double> cornersOf(const BRepAdaptor_CompCurve& path);         // and its ends
// Where one piece ends and another begins, such as a bend behind a straight one. Corners are among them.
std::vector<double> jointsOf(const BRepAdaptor_CompCurve& path);
// As roads are surveyed and drawn: straight from point to point, and turning a little at most of them.
bool isCurveInChords(const BRepAdaptor_CompCurve& path);
std::optional<gp_Dir> uprightOf(const BRepAdaptor_CompCurve& path); // to which sections stay upright; none:
                                                                    // they only follow the path
bool isHelix(const BRepAdaptor_CompCurve& path);                    // round a cylinder
// Always to the same side, or slowly to another: else sections that lean with it would tumble.
bool bendsSteadily(const BRepAdaptor_CompCurve& path);
double turnBetween(const BRepAdaptor_CompCurve& path, double from, double to); // altogether, however it winds
} // namespace zr::kernel
