// Between the kernel's curves and surfaces and our numbers.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <memory>
#include <optional>

#include "modeler/shape.h"

namespace zr::kernel
{

struct Span { // of a parameter
    double first = 0, last = 0;
};

struct FaceSpan { // the part of its surface that a face uses
    Span u, v;
};

// None: a kind that has no form; the shape is made of splines then.
std::optional<Form> formOf(const Handle(Geom_Curve) & curve, double first, double last);
std::optional<Form> formOf(const Handle(Geom2d_Curve) & curve, double first, double last);
std::optional<Form> formOf(const Handle(Geom_Surface) & surface, const FaceSpan& used);

// As the rest of the program has it. Null: there is no such curve.
std::unique_ptr<ZrGeCurve3d> ownCurve(Handle(Geom_Curve) curve, double first, double last);

// These throw what the kernel throws when the numbers make no sense.
Handle(Geom_Curve) curveOf(const Form& form);
Handle(Geom2d_Curve) flatCurveOf(const Form& form);
Handle(Geom_Surface) surfaceOf(const Form& form);

} // namespace zr::kernel
