// From the drawing that lies on the tablet to the plane in which the user draws now.
#include <cmath>
#include <cstring>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "coordinates/status_line.h"
#include "coordinates/tablet_state.h"
#include "database/coordinates.h"
#include "documents/ZrApDocImpDocument.h"
#include "geometry/matrices.h"
#include "undo/undo_records.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{

// Undo gets the calibration as one block of bytes in the document's globals. Whatever a member
// kept outside the struct would not be in that block.
const UndoMemory mayBeUndone([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    return {&globals->part<TabletCalibration>(), sizeof(TabletCalibration)};
});

TabletCalibration& calibration()
{
    return GetDocGlobals()->part<TabletCalibration>();
}

// umode has to come before the change, while the old state is still there to be kept. When nothing
// changes, there is neither an undo record nor a new status line. modeline follows the switch
// because the user's macro may show TABMODE.
void setTabletMode(bool on)
{
    TabletCalibration& now = calibration();
    if (now.isOn == on)
        return;
    umode(now);
    now.isOn = on;
    modeline();
}

bool isSamePlane(const ZrDbUcsPlane& a, const ZrDbUcsPlane& b)
{
    return a.origin() == b.origin() && a.xAxis() == b.xAxis() && a.yAxis() == b.yAxis();
}

// Moves the points of the calibrated plane along its normal to the height of new points, and answers where
// they are in the user's system. False: the plane stands on edge there.
bool findPlaneInUcs(const ZrGeVector3d& normal, double elevation, double (&plane)[3][3])
{
    constexpr double onEdge = 1e-10;
    // Leads from the plane's own coordinates by way of the world into the user's system.
    const ZrGeMatrix3d toUcs = csps->toWorld().inverse() * ZrGeMatrix3d::planeToWorld(normal);
    const auto& a = toUcs.entry;
    // This entry tells how much the user's z changes along the plane's normal. Near 0, no shift
    // along the normal reaches the wanted height, and the divisions below would fail.
    if (std::fabs(a[2][2]) < onEdge)
        return false;
    ZrGeMatrix3d lift;
    // The row solves a20 * x + a21 * y + a22 * z + a23 = elevation for z. With 0.5, 0, 0.8, 1 and
    // elevation 5, the point x = 2 gets z = -1.25 + 5 = 3.75, and 1 + 3 + 1 is 5 again.
    lift(2, 0) = -a[2][0] / a[2][2];
    lift(2, 1) = -a[2][1] / a[2][2];
    lift(2, 2) = 0;
    lift(2, 3) = (elevation - a[2][3]) / a[2][2];
    const ZrGeMatrix3d there = toUcs * lift;
    // Points of the plane come as (x, y, 1), so the column for z is left out and the shift moves
    // into the third one.
    for (int row = 0; row < 2; ++row) {
        plane[row][0] = there(row, 0);
        plane[row][1] = there(row, 1);
        plane[row][2] = there(row, 3);
    }
    plane[2][0] = plane[2][1] = 0;
    plane[2][2] = 1;
    return true;
}

} // namespace

int gtabcal(int set, double (*matrix)[3], double* normal)
{
    if (!edcfgrec.isPossible)
        return TabletStatus::NoTablet;
    TabletCalibration& now = calibration();
    if (!set) {
        if (!now.isCalibrated)
            return TabletStatus::NotCalibrated;
        std::memcpy(matrix, now.toPlane, sizeof now.toPlane);
        std::copy_n(now.normal.data(), 3, normal);
        return TabletStatus::Done;
    }
    umode(now);
    std::memcpy(now.toPlane, matrix, sizeof now.toPlane);
    now.toPlane[2][2] = 1;
    const ZrGeVector3d given(normal[0], normal[1], normal[2]);
    // A normal without length can't be made a unit vector, so the z axis takes its place.
    now.normal = given.length() > 0 ? given.normal() : ZrGeVector3d::kZAxis;
    // No real elevation equals this value, so cvtatl keeps asking estttl until a working matrix
    // has been made.
    now.elevation = TabletCalibration::notEstablished;
    now.isCalibrated = true;
    now.isOfSheet = workingInPaperSpace();
    now.isProjective = now.toPlane[2][0] != 0 || now.toPlane[2][1] != 0;
    // Needs isCalibrated and isOfSheet as set above, since estttl looks at both before it
    // computes.
    estttl();
    return TabletStatus::Done;
}

void estttl()
{
    if (!GetDocGlobals() || !csps || !calibration().isCalibrated)
        return;
    TabletCalibration& now = calibration();
    // A calibration made on the sheet says nothing about the model, nor the other way round.
    if (now.isOfSheet != workingInPaperSpace())
        return setTabletMode(false);
    const double elevation = getSysVarReal(L"ELEVATION");
    double plane[3][3];
    now.works = findPlaneInUcs(now.normal, elevation, plane);
    if (!now.works)
        return setTabletMode(false);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            now.working[row][column] = 0;
            // The product applies toPlane first and then the way into the user's system. The
            // bottom row of plane is 0, 0, 1, so that of toPlane comes through unchanged.
            for (int i = 0; i < 3; ++i)
                now.working[row][column] += plane[row][i] * now.toPlane[i][column];
        }
    // Stored only after success: cvtatl compares both with the present state to see whether
    // working still holds.
    now.elevation = elevation;
    now.ucs = *csps;
}

int cvtatl(int x, int y, double* point)
{
    constexpr double leastWeight = 0.01;
    const TabletCalibration& now = calibration();
    const double elevation = getSysVarReal(L"ELEVATION");
    // The elevation or the user's system may have changed since the last point, so the matrix is
    // renewed on demand.
    if (now.elevation != elevation || !isSamePlane(now.ucs, *csps))
        estttl();
    if (now.isCalibrated && !now.works)
        return -1;
    const auto& w = now.working;
    const auto row = [&](int i) { return w[i][0] * x + w[i][1] * y + w[i][2]; };
    // In a projective calibration the scale changes from place to place. With a bottom row of
    // 0.001, 0, 1, x = 1000 has weight 2, and a sum of 500 becomes 250. Weights near 0 would throw
    // the point far away and are refused.
    const double weight = now.isProjective ? row(2) : 1;
    if (std::fabs(weight) < leastWeight)
        return -1;
    point[0] = row(0) / weight;
    point[1] = row(1) / weight;
    point[2] = elevation;
    return 0;
}

namespace
{

// It can't be switched on where the calibration doesn't hold.
bool b_tabmode(bool set, const asymb&, SysvarValue& value)
{
    if (!GetDocGlobals())
        return false;
    const TabletCalibration& now = calibration();
    const bool canWork =
        edcfgrec.isPossible && now.isCalibrated && now.works && now.isOfSheet == workingInPaperSpace();
    // Switching off needs no valid calibration, switching on does.
    if (set && (!value.number || canWork))
        setTabletMode(value.number != 0);
    else if (!set)
        value.number = now.isOn;
    return true;
}

} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"TABMODE", b_tabmode}});
