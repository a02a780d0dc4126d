// What constraints mean, as equations.
#pragma once

#include "database/assoc/equations.h"
#include "database/assoc/flat_figures.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"

namespace zr
{

// With the elements that it is about, and its value: a length, or an angle in radians. None: it can't apply
// to these.
std::vector<Equation> equationsOf(const ZrDbAssocConstraint& constraint, FlatElement first,
                                  FlatElement second, double value);
// It stays where the values are.
std::vector<Equation> equationsOfFix(const FlatElement& element, ZrDbConstrainedGeometry::Place place,
                                     const std::vector<double>& values);
// Where a dimension shows the value.
std::vector<ZrGePoint2d> measuredPoints(const Equation& equation, const std::vector<double>& values);
std::vector<Equation> equationsOfArc(const FlatElement& arc); // its ends lie on its circle

} // namespace zr
