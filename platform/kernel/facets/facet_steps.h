// Places along bent lines, so close together that what runs straight between them is as fine as was asked
// for.
#pragma once

#include <vector>

#include <Adaptor3d_Curve.hxx>
#include <gp_Vec.hxx>
#include <IMeshTools_Parameters.hxx>

namespace zr::kernel
{
// A range of a parameter in pieces, and how many steps for each unit each of them needs.
struct Pieces {
    std::vector<double> ends; // one more than there are pieces
    std::vector<double> needed;

    explicit Pieces(const std::vector<double>& knots);
    double length(std::size_t piece) const { return ends[piece + 1] - ends[piece]; }
    double middle(std::size_t piece) const { return (ends[piece] + ends[piece + 1]) / 2; }
    double count() const;                          // of steps
    std::vector<double> steps(double count) const; // with both ends. More than are needed lie evenly
};

// Of a line with these derivatives.
double stepsNeeded(const gp_Vec& first, const gp_Vec& second, const IMeshTools_Parameters& fineness);

std::vector<double> stepsAlong(const Adaptor3d_Curve& curve, const IMeshTools_Parameters& fineness);
} // namespace zr::kernel
