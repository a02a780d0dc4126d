// Entities from curves that were found on solids and surfaces.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbCurve.h"
#include "modeler/shape_kernel.h"

using Curve = std::unique_ptr<ZrDbCurve>;

// Flat ones take the normal if it fits. Null: there is no such entity.
Curve curveOf(const ZrGeCurve3d& curve, const ZrGeVector3d* normal = nullptr);
std::vector<Curve> curvesOf(const zr::FaceCurves& curves, const ZrGeVector3d* normal = nullptr);
// Of lines and arcs in one plane that touch end to end. Null: they aren't such.
Curve polylineOf(const std::vector<Curve>& curves);

// That one alone, where there is one; splines that touch end to end are one each.
std::vector<Curve> merged(std::vector<Curve> curves);
std::vector<Curve> mergedInPlane(std::vector<Curve> curves); // a polyline for each piece of a section

// Of one curve that fell to pieces on uneven ground: what touches end to end is one again.
std::vector<Curve> chained(std::vector<Curve> curves);
