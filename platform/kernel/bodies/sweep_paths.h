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
};

double nearestOn(const BRepAdaptor_CompCurve& path, const gp_Pnt& point); // of equal places the first
std::vector<double> cornersOf(const BRepAdaptor_CompCurve& path);         // and its ends
// Where one piece ends and another begins, such as a bend behind a straight one. Corners are among them.
std::vector<double> jointsOf(const BRepAdaptor_CompCurve& path);
// To which sections stay upright: the axis of a thread, or the vertical, as handrails and roads have it.
// None: flat paths have a plane, and steep ones only lead on.
std::optional<gp_Dir> uprightOf(const BRepAdaptor_CompCurve& path);
bool isHelix(const BRepAdaptor_CompCurve& path); // round a cylinder
// Always to the same side, or slowly to another: else sections that lean with it would tumble.
bool bendsSteadily(const BRepAdaptor_CompCurve& path);
double turnBetween(const BRepAdaptor_CompCurve& path, double from, double to); // altogether, however it winds
} // namespace zr::kernel
