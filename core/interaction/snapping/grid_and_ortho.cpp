/*
 * Draws points to the snap grid or onto an axis through a base point. The path is the same nearly
 * throughout: local coordinates become user coordinates, GridPlane shifts and turns them into the
 * grid's own, the rounding or the choice of an axis happens there, and the result goes back the
 * same way with a height in the user's plane put in again. snapp and stepOnGrid work on the grid's
 * points, orthsnap, orthtrack and newtkbase on the axes. Results reach the caller through its own
 * numbers or through the document's tentative point. The entry points cope with a missing
 * viewport, but each in its own way.
 */
#include "snapping/grid_and_ortho.h"

#include <array>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "requests/CZrUserInputDocumentData.h"
#include "requests/DocumentInput.h"
#include "requests/input_records.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/DizuDive.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{

using Conversion = void (*)(const double*, double*);

ZrGePoint3d converted(Conversion convert, const ZrGePoint3d& point)
{
    ZrGePoint3d result;
    convert(point.data(), result.data());
    return result;
}

ZrGePoint3d pointAt(const double* point)
{
    return {point[0], point[1], point[2]};
}

// Rounds half away from zero. Answers which multiple it is.
double roundTo(double& value, double step)
{
    // A step of zero, or one too small to change the value, ends here with the value as it was;
    // this also keeps the divisions below from a zero step.
    const double moved = value + std::copysign(step / 2, value);
    if (moved == value)
        return 0;
    // With value 7.04 and step 0.1, moved is 7.09 and the multiple 70; parts is 10 and 10 * 0.1 is
    // 1, so the value becomes 70 / 10. With step 0.3, parts is 3 and 3 * 0.3 isn't 1, so the
    // multiple is multiplied by the step instead.
    const double multiple = std::trunc(moved / step), parts = std::round(1 / step);
    value = parts * step == 1 ? multiple / parts : multiple * step; // 70 steps of 0.1 are 7, not a bit more
    return multiple;
}

// The user's plane as the snap grid lies in it: moved to its base and turned.
class GridPlane
{
public:
    // The settings are held by reference and must outlive the plane. The sine and cosine are taken
    // once, so a later change of the angle doesn't reach this object.
    explicit GridPlane(const ViewportSettings& settings)
        : m_settings(settings), m_x(std::cos(settings.snapAngle), std::sin(settings.snapAngle))
    {
    }

    // Turns backwards by the snap angle. At 90 degrees m_x is (0, 1), and a point 5 above the base
    // becomes (5, 0).
    ZrGePoint2d from(const ZrGePoint3d& user) const
    {
        const ZrGeVector2d d = ZrGePoint2d(user.x, user.y) - m_settings.snapBase;
        return {d.x * m_x.x + d.y * m_x.y, d.y * m_x.x - d.x * m_x.y};
    }
    // The inverse turn, for directions: the base isn't added. The overload for points adds it and
    // takes the height from the caller, as the grid knows none.
    ZrGeVector2d toUser(ZrGeVector2d v) const
    {
        return {v.x * m_x.x - v.y * m_x.y, v.x * m_x.y + v.y * m_x.x};
    }
    ZrGePoint3d toUser(ZrGePoint2d p, double z) const
    {
        const ZrGePoint2d user = m_settings.snapBase + toUser(p.asVector());
        return {user.x, user.y, z};
    }

    // Rows come first, because in the isometric grid every odd row is shifted by half a unit. With
    // units 2 and 1, (1.2, 0.9) falls on row 1; x becomes 2.2, rounds to 2 and goes back to 1.
    void snap(ZrGePoint2d& p) const
    {
        const double row = roundTo(p.y, m_settings.snapUnit.y);
        const bool isOdd = std::fmod(row, 2) != 0;
        const double shift = m_settings.isometricSnap && isOdd ? m_settings.snapUnit.x / 2 : 0;
        p.x += shift;
        roundTo(p.x, m_settings.snapUnit.x);
        p.x -= shift;
    }

    // Each isometric step ends on a point that snap would leave alone: one row up or down goes
    // with half a unit sideways, and a step straight up covers two rows, where the shift is the
    // same again.
    ZrGeVector2d steps(int right, int up) const
    {
        enum { LeftPlane = 0, TopPlane = 1 };
        const ZrGeVector2d unit = m_settings.snapUnit;
        if (!m_settings.isometricSnap)
            return {right * unit.x, up * unit.y};
        const double falls = m_settings.snapIsoPair == LeftPlane ? -1 : 1;
        const ZrGeVector2d across(unit.x / 2, falls * unit.y);
        const ZrGeVector2d upwards = m_settings.snapIsoPair == TopPlane ? ZrGeVector2d(-unit.x / 2, unit.y)
                                                                        : ZrGeVector2d(0, 2 * unit.y);
        return across * right + upwards * up;
    }

    // Where the two axes through the base pass the point.
    using Feet = std::array<ZrGePoint2d, 2>;
    // Splits the way from the base to the point into its parts along the two axes, and answers
    // where each part ends. Without isometric snap the first foot is on the vertical axis and the
    // second on the horizontal one; callers keep this order as an index.
    Feet feet(ZrGePoint2d base, ZrGePoint2d p) const
    {
        constexpr double slope = 0.5773502691896256; // of the isometric axes
        enum { LeftPlane = 0, TopPlane = 1 };
        if (!m_settings.isometricSnap)
            return {{{base.x, p.y}, {p.x, base.y}}};
        // Both axes slant here, one rising and one falling. For a point 4 to the right of the
        // base, across is 4 and up is 0, so both parts are 2 and the feet lie 2 to the right,
        // about 1.155 above and below.
        if (m_settings.snapIsoPair == TopPlane) {
            const double across = p.x - base.x, up = (p.y - base.y) / slope;
            const double rising = (across + up) / 2, falling = (across - up) / 2;
            return {
                {{base.x + rising, base.y + slope * rising}, {base.x + falling, base.y - slope * falling}}};
        }
        // One axis stays vertical and the other slants. In the plane that rises, a point at (10,
        // 10) from the base has a drop of 5.77; its feet are at (0, 4.23) and (10, 5.77).
        const double drop = (m_settings.snapIsoPair == LeftPlane ? -slope : slope) * (p.x - base.x);
        return {{{base.x, p.y - drop}, {p.x, base.y + drop}}};
    }
    // Measures by the larger of the two differences and answers an index into the feet. From base
    // (0, 0), point (5, 2) is 5 from the first foot and 2 from the second, so the second wins; a
    // tie goes to the first.
    static int nearer(const Feet& feet, ZrGePoint2d p)
    {
        const auto distance = [&](ZrGePoint2d foot) {
            return std::max(std::abs(foot.x - p.x), std::abs(foot.y - p.y));
        };
        return distance(feet[1]) < distance(feet[0]);
    }

private:
    const ViewportSettings& m_settings;
    const ZrGeVector2d m_x;
};

// Null unless somebody listens, so that nothing is converted or recorded for nobody.
InputPointEvent* watchedPoint()
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    return manager && manager->hasFiltersOrMonitors() ? &manager->pointInfo() : nullptr;
}

void tellWatchers(const ZrGePoint3d& point, int history)
{
    if (InputPointEvent* watched = watchedPoint()) {
        watched->computedPoint = converted(cvltw, point);
        // Added to the history, not put in its place: one point can be snapped to the grid and
        // then drawn to an axis.
        watched->history |= history;
    }
}

class Ortho
{
public:
    // Copies base and point, so that writing the tentative point later can't change what is
    // calculated here.
    Ortho(const double* base, const double* point, const ZrViewport& viewport, DizuDive& snaps)
        : m_base(pointAt(base)), m_point(pointAt(point)), m_viewport(viewport), m_snaps(snaps),
          m_plane(viewport.settings())
    {
    }

    // Local coordinates.
    ZrGePoint3d run(bool noZAngle)
    {
        // A plane seen from its edge has no usable place under the pointer. Both ways that project
        // the picture onto the plane are therefore closed then, and inPlane, which doesn't
        // project, is left.
        const bool isEdgeOn = isSeenFromEdge(m_viewport);
        if (m_snaps.isAngleOverRide() && !isEdgeOn)
            return alongAngle();
        const bool isSpatial = !m_viewport.settings().isometricSnap && !m_viewport.isPlanView() &&
                               !isEdgeOn && !noZAngle && m_snaps.AllowZAngle();
        return isSpatial ? alongNearestAxis() : inPlane();
    }

private:
    ZrGePoint2d inPicture(const ZrGePoint3d& local) const
    {
        const ZrGePoint3d display = m_viewport.cvltd(local);
        return {display.x, display.y};
    }
    // What the user sees at the point lies there in his plane. User coordinates.
    ZrGePoint3d projected(const ZrGePoint3d& local) const
    {
        return converted(cvltu, m_viewport.cvuvtl(inPicture(local), 0));
    }

    // Only the part of the movement along the angle counts: at angle 0 a move of (3, 4) becomes
    // (3, 0). A pointer behind the base gives a negative part and so a point on the other side.
    // The way is converted as a vector, without the origin, and added to the base, which keeps its
    // height.
    ZrGePoint3d alongAngle()
    {
        const double angle = m_snaps.OverRideAng();
        const ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
        const ZrGeVector3d way = direction * (projected(m_point) - projected(m_base)).dotProduct(direction);
        ZrGeVector3d local;
        cvutlv(&way.x, &local.x);
        return m_base + local;
    }

    // The point's own height is dropped; the result lies as high as the base in user coordinates.
    ZrGePoint3d inPlane() const
    {
        const ZrGePoint3d base = converted(cvltu, m_base);
        const ZrGePoint2d p = m_plane.from(converted(cvltu, m_point));
        const GridPlane::Feet feet = m_plane.feet(m_plane.from(base), p);
        return converted(cvutl, m_plane.toUser(feet[GridPlane::nearer(feet, p)], base.z));
    }

    // In a view from the side the Z axis is a direction too: the one that the pointer is nearest to wins.
    ZrGePoint3d alongNearestAxis()
    {
        constexpr double clearly = 1e-6;
        const ZrGePoint3d user = converted(cvltu, m_base);
        const ZrGePoint2d base = m_plane.from(projected(m_base)), p = m_plane.from(projected(m_point));
        const ZrGePoint3d above = converted(cvutl, {user.x, user.y, user.z + 1});
        // What one unit of Z looks like when its picture is laid into the user's plane. Its length
        // later turns a way in the picture into a height.
        const ZrGeVector2d up = m_plane.from(projected(above)) - base;
        // When Z points at the eye, up has hardly any length. The lower limit avoids a division by
        // zero, and the axis left over is so short that it can't win below.
        const ZrGeVector2d axes[] = {{1, 0}, {0, 1}, up / std::max(up.length(), clearly)};
        int best = 0;
        double bestDistance = 0, way = 0;
        for (int i = 0; i < 3; ++i) {
            const double along = (p - base).dotProduct(axes[i]);
            const double distance = (base + axes[i] * along).distanceTo(p);
            // A later axis must be nearer by a clear margin, so ties go to X before Y and to both
            // before Z.
            if (i && distance + clearly >= bestDistance)
                continue;
            best = i;
            bestDistance = distance;
            way = along;
        }
        constexpr int zAxis = 2;
        if (best != zAxis) {
            const ZrGeVector2d move = m_plane.toUser(axes[best] * way);
            return converted(cvutl, {user.x + move.x, user.y + move.y, user.z});
        }
        // If a unit of Z looks 0.5 long, a way of 3 in the picture is a height of 6.
        return converted(cvutl, {user.x, user.y, user.z + way / std::max(up.length(), clearly)});
    }

    const ZrGePoint3d m_base, m_point;
    const ZrViewport& m_viewport;
    DizuDive& m_snaps;
    const GridPlane m_plane;
};

// The flags belong to the current level of nested input; null where no command throat is active or
// the level is beyond the array.
short* trackingWord()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat && calldepth < CZrUserInputDocumentData::Levels ? &throat->inputData().trackFlags[calldepth]
                                                                  : nullptr;
}

} // namespace

// The direction of sight, in local coordinates, has no height worth mentioning. The tolerance is
// relative to its length, so the scale of the view doesn't matter.
bool isSeenFromEdge(const ZrViewport& viewport)
{
    constexpr double tolerance = 1e-10;
    const ZrGeVector3d sight = viewport.cvdtwv(ZrGeVector3d::kZAxis);
    ZrGeVector3d local;
    cvwtlv(&sight.x, &local.x);
    return std::abs(local.z) <= tolerance * local.length();
}

// Leaves both numbers alone when there is no viewport, the grid is off or SNAPTYPE isn't 0. The
// height for the conversion is the current elevation, as the caller gives none.
void snapp(double* x, double* y)
{
    const ZrViewport* viewport = GetCurVP();
    if (!viewport || !viewport->settings().snapOn || getSysVarInt(L"SNAPTYPE"))
        return;
    const GridPlane plane(viewport->settings());
    const ZrGePoint3d user = converted(cvltu, {*x, *y, currentElevation()});
    ZrGePoint2d p = plane.from(user);
    plane.snap(p);
    const ZrGePoint3d local = converted(cvutl, plane.toUser(p, user.z));
    *x = local.x;
    *y = local.y;
    if (InputPointEvent* watched = watchedPoint())
        watched->cartesianSnappedPoint = converted(cvltw, local);
    tellWatchers(local, PointHistory::GridSnapped);
}

bool stepOnGrid(double* point, int right, int up)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->settings().snapOn || getSysVarInt(L"SNAPTYPE"))
        return false;
    // The test above is the one in snapp, so this call does round. Starting from a grid point
    // makes the steps end on one as well; the point's height is kept, as snapp writes only x and
    // y.
    snapp(&point[0], &point[1]);
    const GridPlane plane(viewport->settings());
    const ZrGePoint3d user = converted(cvltu, pointAt(point));
    const ZrGePoint3d there =
        converted(cvutl, plane.toUser(plane.from(user) + plane.steps(right, up), user.z));
    std::copy_n(there.data(), 3, point);
    return true;
}

bool snapgridlegacy()
{
    return getSysVarInt(L"SNAPGRIDLEGACY") != 0;
}

void orthsnap(const double* base, const double* point, bool noZAngle)
{
    DocumentInput& input = *documentInput();
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    const ZrViewport* viewport = GetCurVP();
    // Set before the calculation and also without a viewport, so the state is up to date either
    // way. An angle that overrides takes the place of ortho.
    snaps.SetOrthoHot(getSysVarInt(L"ORTHOMODE") && !(snaps.control() & DizuDiveControl::Drew) &&
                      !snaps.isAngleOverRide());
    if (viewport) {
        input.tentativePoint.numbers() = Ortho(base, point, *viewport, snaps).run(noZAngle);
        tellWatchers(input.tentativePoint.numbers(), PointHistory::Ortho);
    } else {
        input.tentativePoint.numbers() = pointAt(point);
    }
}

bool orthtrack(const double* basePoint, const double* point)
{
    short* word = trackingWord();
    const ZrViewport* viewport = GetCurVP();
    if (!word || !(*word & TrackingFlag::Runs) || !viewport)
        return false;
    constexpr double nearInView = 14, nearOnGrid = 1.59;
    const ViewportSettings& settings = viewport->settings();
    const GridPlane plane(settings);
    const ZrGePoint3d user = converted(cvltu, pointAt(basePoint));
    const ZrGePoint2d base = plane.from(user), p = plane.from(converted(cvltu, pointAt(point)));
    // In a view 140 high, near is 10. With the grid on and units of 10 it grows to 15.9, so that
    // more than one step of the grid is still near.
    double near = settings.view.height / nearInView;
    if (settings.snapOn)
        near = std::max(near, nearOnGrid * std::max(settings.snapUnit.x, settings.snapUnit.y));

    const GridPlane::Feet feet = plane.feet(base, p);
    const bool isFar = base.distanceTo(p) > near;
    // Near the base the axis is chosen anew at each call. The first call from farther away chooses
    // once more and sets the flag, which holds the axis until the pointer comes back. The word is
    // written whole, so only these flags remain in it.
    if (!isFar || !(*word & TrackingFlag::AxisIsChosen))
        *word = static_cast<short>(TrackingFlag::Runs | (isFar ? TrackingFlag::AxisIsChosen : 0) |
                                   (GridPlane::nearer(feet, p) ? TrackingFlag::SecondAxis : 0));
    documentInput()->tentativePoint.numbers() =
        converted(cvutl, plane.toUser(feet[(*word & TrackingFlag::SecondAxis) != 0], user.z));
    return true;
}

// Here the caller decides on the axis and no state is touched. Without a viewport the output keeps
// its old numbers.
void newtkbase(double* out, const double* basePoint, const double* point, bool onSecondAxis)
{
    const ZrViewport* viewport = GetCurVP();
    if (!viewport)
        return;
    const GridPlane plane(viewport->settings());
    const ZrGePoint3d user = converted(cvltu, pointAt(basePoint));
    const GridPlane::Feet feet = plane.feet(plane.from(user), plane.from(converted(cvltu, pointAt(point))));
    const ZrGePoint3d local = converted(cvutl, plane.toUser(feet[onSecondAxis], user.z));
    std::copy_n(local.data(), 3, out);
}
