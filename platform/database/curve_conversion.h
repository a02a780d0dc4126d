// Entities from geometric curves, and back.
#pragma once

#include "geometry/tolerance.h"
#include "runtime/forward.h"
#include "runtime/status.h"

class ZrDbCurve;
class ZrGeCurve3d;
struct ZrGeVector3d;

namespace zr
{
// Of the two normals of a plane. Simple readers of exchange files know no other for what lies level, and
// would mirror it.
ZrGeVector3d lookingUp(const ZrGeVector3d& normal);
} // namespace zr

// New ones, the caller's. Flat pieces take the normal if it stands upright on them; null: their own one that
// looks up.
// eNotApplicable: there is no such entity.
Zorv::ErrorStatus zrdbConvertGelibCurveToZrDbCurve(const ZrGeCurve3d& curve, ZrDbCurve*& made,
                                                   const ZrGeVector3d* normal = nullptr,
                                                   const ZrGeTol& tol = ZrGeContext::gTol);
Zorv::ErrorStatus zrdbConvertZrDbCurveToGelibCurve(const ZrDbCurve* curve, ZrGeCurve3d*& made,
                                                   const ZrGeTol& tol = ZrGeContext::gTol);
