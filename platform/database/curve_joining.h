// Curves that become one, and which ones can.
#pragma once

#include <utility>
#include <vector>

#include "database/ZrDbCurve.h"
#include "geometry/curve_net.h"
#include "gi/colour.h"

// What lines, splines and polylines answer when others are to be joined to them. The
// source must be open for writing, the others stay as they are; the caller erases those that were joined.
class ZrDbJoinEntityPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbJoinEntityPE)

public:
    // Numbers of the joined ones among the others. eNotApplicable: none fits.
    virtual Zorv::ErrorStatus joinEntities(ZrDbEntity* source, const ZrArray<ZrDbEntity*>& others,
                                           ZrArray<int>& joined,
                                           const ZrGeTol& tol = ZrGeContext::gTol) const = 0;
};

// One polyline of all of them, as the first looks; the caller's. eNotApplicable: one of them doesn't touch.
Zorv::ErrorStatus zrdbJoinEntities(const ZrArray<ZrDbEntity*>& entities, ZrDbEntity*& joined,
                                   const ZrGeTol& tol = ZrGeContext::gTol);

// What machines go by: on one layer, in one color or linetype, lies what they cut, on others what they fold.
struct ZrDbCurveLook {
    ZrDbObjectId layer, linetype;
    ZrCmEntityColor color;

    bool operator==(const ZrDbCurveLook& other) const = default;
};
ZrDbCurveLook zrdbLookOf(const ZrDbEntity& curve);

// Curves that touch end to end, each chain in its order: where several meet, those go on that look alike,
// else the first ones. Closed and endless ones stand alone, and so do those that lie on another one; others
// are none. eCancelled: it was given up.
Zorv::ErrorStatus zrdbGetCurveChains(const ZrDbObjectIdArray& ids, const ZrGeTol& tol,
                                     ZrArray<ZrDbObjectIdArray>& chains, ZrDbObjectIdArray& alone,
                                     ZrDbObjectIdArray& others, const zr::GivesUp& givesUp = {});

// One lies along the other, or along a part of it, and runs the other way there.
bool runAgainstEachOther(const ZrDbCurve& one, const ZrDbCurve& other);

// A new entity with the properties of the old one; the caller's. eNotApplicable: it has no such form.
Zorv::ErrorStatus zrdbConvertEntityToPolyline(const ZrDbEntity* entity, ZrDbEntity*& made);
Zorv::ErrorStatus zrdbConvertEntityTo3dPolyline(const ZrDbEntity* entity, ZrDbEntity*& made);
Zorv::ErrorStatus zrdbConvertEntityToSpline(const ZrDbEntity* entity, ZrDbEntity*& made);

// Arcs of one circle, or of one ellipse.
bool zrdbiJoinOnCircle(const ZrDbEntity* entity, const ZrGePoint3d& center, const ZrGeVector3d& normal,
                       double radius);
bool zrdbiJoinOnEllipse(const ZrDbEntity* entity, const ZrGePoint3d& center, const ZrGeVector3d& normal,
                        const ZrGeVector3d& majorAxis, double axisRatio);
void zrdbiJoinNormalizeArc(double& start, double& end); // 0 <= start < a full turn, start < end
// Wider, so that it holds all others, too: only the widest gap between them stays, if there is one.
void zrdbiJoinExpandArc(double& start, double& end, std::vector<std::pair<double, double>> others);

// eNotApplicable: its kind has none.
Zorv::ErrorStatus zrdbGetEntityThickness(const ZrDbEntity* entity, double& thickness, ZrGeVector3d& normal);
