/*
 * Gives gizmos their place, state and drawing, and bends input points to the way that a dragged
 * gizmo allows. pointerIsOn lights a part, press makes it hot, and inputPointFilter then works
 * until reset. All of this hangs on the constraint, a set of bits with one for each axis, which
 * the kinds narrow in their own setConstraint. Drawing works in the gizmo's coordinates, where an
 * axis is 1 long, and axisLength picks the scale that keeps its size on screen.
 */
#include "gizmos/ZrGzTransform.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "database/local_points.h"
#include "database/ZrDbUcsPlane.h"
#include "display/display_services.h"
#include "gizmos/message_names.h"
#include "gizmos/private/gizmo_input.h"
#include "gizmos/private/gizmo_pen.h"
#include "gizmos/ZrGzManager.h"
#include "requests/input_records.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "transients/transient_calls.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrGzGizmo, L"ZrTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrGzTransform, L"ZrGzGizmo", nullptr)
ZR_RX_QUEUED_CLASS(ZrGzMove, L"ZrGzTransform", nullptr)
ZR_RX_QUEUED_CLASS(ZrGzRotate, L"ZrGzTransform", nullptr)
ZR_RX_QUEUED_CLASS(ZrGzScale, L"ZrGzTransform", nullptr)

namespace
{
bool isAxis(int constraint)
{
    // Planes have two bits, kAll three and kNone none, so only single axes pass.
    return std::has_single_bit(static_cast<unsigned>(constraint));
}

double angleToLine(const ZrGeVector3d& a, const ZrGeVector3d& b)
{
    const double angle = a.angleTo(b);
    // A line has no direction, so 170 degrees counts as 10 and the result never exceeds 90.
    return std::min(angle, std::numbers::pi - angle);
}
} // namespace

ZrGePoint3d pointUnderPointer(const ZrEdInputPoint& point)
{
    return point.history() & PointHistory::ObjectSnapped ? point.osnappedPoint() : point.computedPoint();
}

// All gizmos

ZrGePoint3d ZrGzGizmo::position() const
{
    return ZrGePoint3d() + m_frame.translation();
}

ZrGeVector3d ZrGzGizmo::axis(int number) const
{
    ZrGeVector3d unit;
    unit[number] = 1;
    return m_frame * unit;
}

void ZrGzGizmo::setFrame(const ZrGeMatrix3d& frame)
{
    m_frame = frame;
    const ZrGzManager* const gizmos = currentGizmos();
    // Only the shown gizmo may cover the icon; others that the manager keeps can be moved as well.
    if (gizmos && gizmos->current() == this)
        gizmos->coverIcon();
    redraw();
}

void ZrGzGizmo::setPosition(const ZrGePoint3d& position)
{
    ZrGeMatrix3d frame = m_frame;
    frame.setTranslation(position.asVector());
    setFrame(frame);
}

void ZrGzGizmo::setOrientation(const ZrGeMatrix3d& axes)
{
    ZrGeMatrix3d frame = axes;
    frame.setTranslation(m_frame.translation());
    setFrame(frame);
}

void ZrGzGizmo::redraw()
{
    UpdateTransient(this);
}

// Those that change objects

ZrGzTransform::ZrGzTransform()
{
    GizmoInput::attach();
}

void ZrGzTransform::setConstraint(ConstraintType constraint)
{
    // Without a change there is no redraw either, so callers that alter other state redraw by
    // themselves.
    if (constraint == m_constraint)
        return;
    m_constraint = constraint;
    m_reactors.notify([=](ZrGzTransformReactor* reactor) { reactor->constraintModified(constraint); });
    redraw();
}

void ZrGzTransform::makeHot(ConstraintType constraint)
{
    // Set before setConstraint, as its reactors may ask isHot().
    m_isHot = true;
    m_isCentreLit = constraint == kNone;
    setConstraint(constraint);
    redraw();
}

void ZrGzTransform::reset()
{
    m_isHot = m_isCentreLit = false;
    setConstraint(kNone);
    redraw();
}

void ZrGzTransform::pointerIsOn(long long part)
{
    // Parts outside the range, the centre among them, light no axis. While a part is hot the
    // pointer changes nothing, so a drag keeps its constraint.
    const auto wanted = part > kNone && part <= kAll ? static_cast<ConstraintType>(part) : kNone;
    const bool isCentre = part == kCentre;
    if (m_isHot || (wanted == m_constraint && isCentre == m_isCentreLit))
        return;
    m_isCentreLit = isCentre;
    setConstraint(wanted);
    redraw();
}

void ZrGzTransform::comeToSquare(const ZrGePoint3d& place)
{
    // Noted even if nothing moves, because press() compares it with the position.
    m_square = place;
    if (position() == place)
        return;
    setPosition(place);
    redraw();
}

// True only if a drag was started here, at the prompt. During a command the part gets hot too, but
// the answer is false.
bool ZrGzTransform::press(long long part)
{
    pointerIsOn(part);
    if (m_isHot || (m_constraint == kNone && !m_isCentreLit))
        return false;
    const bool isAtPrompt = CCmdThroat::IsQuiescent();
    if (isAtPrompt && m_constraint == kNone && m_square == position())
        return false; // who clicks there means the square
    makeHot(m_constraint);
    if (isAtPrompt)
        GizmoInput::startDrag();
    return isAtPrompt;
}

void ZrGzTransform::menuItemWasChosen(GizmoItem item)
{
    m_reactors.notify([=](ZrGzTransformReactor* reactor) { reactor->contextMenuItemInvoked(item); });
}

bool ZrGzTransform::isMenuReplaced()
{
    return m_reactors.notifyUntil(
        [](ZrGzTransformReactor* reactor) { return reactor->buildCustomizeContextMenu(); });
}

ZrDbUcsPlane ZrGzTransform::workingPlane(const ZrGeVector3d& viewDirection) const
{
    // Two planes lead through an axis: the one that is seen less from its side is meant.
    const auto farther = [&](int a, int b) {
        // Seen from above with kX, Y lies at 90 degrees to the view and Z at 0, so Y is taken and
        // the plane is XY. On a tie the first wins.
        return axis(angleToLine(axis(a), viewDirection) < angleToLine(axis(b), viewDirection) ? b : a);
    };
    ZrDbUcsPlane plane;
    switch (m_constraint) {
    case kX: plane.setUcs(position(), axis(0), farther(1, 2)); break;
    case kY: plane.setUcs(position(), farther(0, 2), axis(1)); break;
    // Z is the plane's Y, on which showWayAlongGizmo relies.
    case kZ: plane.setUcs(position(), farther(0, 1), axis(2)); break;
    case kZX: plane.setUcs(position(), axis(0), axis(2)); break;
    case kYZ: plane.setUcs(position(), axis(1), axis(2)); break;
    default: plane.setUcs(position(), axis(0), axis(1)); break;
    }
    return plane;
}

// Along an axis objects go only where it leads.
void ZrGzTransform::inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result)
{
    if (!m_isHot || !isAxis(m_constraint) || !point.pointComputed())
        return;
    const ZrGeVector3d along = axis(std::countr_zero(static_cast<unsigned>(m_constraint)));
    // The way from the gizmo is projected onto the axis, which has to be of length 1. From (1, 1,
    // 0) along X, a pointer at (4, 3, 0) goes 3 and gives (4, 1, 0).
    result.setNewPoint(position() + along * along.dotProduct(placeMeant(point) - position()));
    result.setDisplayOsnapGlyph(true);
}

ZrGePoint3d ZrGzTransform::placeMeant(const ZrEdInputPoint& point)
{
    return pointUnderPointer(point);
}

double ZrGzTransform::unitInPixels()
{
    constexpr double usual = 80;
    return usual * zredGetDpiScalingValue();
}

// In perspective, what is near looks larger.
double ZrGzTransform::axisLength(const ZrViewport& viewport) const
{
    const ZrGePoint3d here = viewport.cvwtd(position());
    // One display unit across the screen is taken to the gizmo's place and projected back. If it
    // looks 2 long there, the axis is made half as long; zero counts as 1, to avoid dividing by
    // it.
    const ZrGeVector3d unit = viewport.cvwtd(position() + viewport.cvdtwv(ZrGeVector3d::kXAxis)) - here;
    const double seen = std::hypot(unit.x, unit.y);
    return unitInPixels() * viewport.scale().displayPerPixel / (seen > 0 ? seen : 1);
}

void ZrGzTransform::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    // The parts are drawn in the gizmo's coordinates, so the direction to the viewer is brought
    // there too. One pixel is 1/80 there at a scaling of 1.
    const ZrGeVector3d toViewer = frame().inverse() * viewport->cvdtwv(ZrGeVector3d::kZAxis);
    GizmoPen pen(*draw, toViewer.normal(), 1 / unitInPixels());
    draw->geometry().pushModelTransform(frame() * ZrGeMatrix3d::scaling(axisLength(*viewport)));
    drawLineThroughAll(pen);
    drawParts(pen);
    drawCentre(pen);
    draw->geometry().popModelTransform();
}

ZrGePoint3d ZrGzMove::placeMeant(const ZrEdInputPoint& point)
{
    if (point.history() & PointHistory::Typed)
        return point.computedPoint();
    const CDig& pointer = GetDocGlobals()->part<CDig>();
    const ZrPoint<int> pixel{pointer.x(), pointer.y()};
    // The first point of a drag fixes the pixel and the start; until the pointer leaves that pixel
    // the gizmo stays put.
    if (!m_heldAt || *m_heldAt == pixel) { // objects under the pointer would be snapped to
        if (!m_heldAt)
            m_start = position();
        m_heldAt = pixel;
        return m_start;
    }
    if (point.history() & PointHistory::ObjectSnapped)
        return point.osnappedPoint();
    ZrGePoint3d held; // in the plane that the user works in now
    pixelToLocal(m_heldAt->x, m_heldAt->y, held.data());
    // The distance between the gizmo and where it was grabbed is taken off, so that it doesn't
    // jump: started at 0, grabbed at 30, with the pointer at 50 it goes to 20.
    return point.computedPoint() - (inWorld(LocalPoint::ofNumbers(held)) - m_start);
}

void ZrGzMove::inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result)
{
    if (!isHot())
        m_heldAt.reset();
    else if (isAxis(constraint()))
        ZrGzTransform::inputPointFilter(point, result);
    else if (constraint() && point.pointComputed())
        result.setNewPoint(placeMeant(point));
}

ZrGzTransform::ConstraintType ZrGzTransform::axisShown() const
{
    return isAxis(m_constraint) ? m_constraint : kNone;
}

void ZrGzTransform::drawLineThroughAll(GizmoPen& pen) const
{
    if (const ConstraintType shown = axisShown()) {
        // The number of the bit is that of the axis: kZ gives 2, the third colour and the line
        // through (0, 0, 1).
        const auto number = static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(shown)));
        ZrGePoint3d through;
        through[static_cast<int>(number)] = 1;
        pen.endlessLine(GizmoPen::axisColours[number], through);
    }
}

// A grip that faces the user.
void ZrGzTransform::drawCentre(GizmoPen& pen) const
{
    const double half = getSysVarInt(L"GRIPSIZE") * pen.pixel;
    // toViewer has length 1, so up is as long as right and the area is a square.
    const ZrGeVector3d right = pen.toViewer.perpVector() * half, up = pen.toViewer.crossProduct(right);
    const ZrGePoint3d centre;
    pen.area(kCentre,
             ZrCmEntityColor::fromIndex(static_cast<short>(isCentreHot()   ? prefs().GRIPHOT
                                                           : m_isCentreLit ? prefs().GRIPHOVER
                                                                           : prefs().GRIPCOLOR)),
             {centre - right - up, centre + right - up, centre + right + up, centre - right + up});
}

// Each kind by itself

void ZrGzMove::setConstraint(ConstraintType constraint)
{
    ZrGzTransform::setConstraint(constraint == kAll ? kX : constraint);
}

void ZrGzRotate::setConstraint(ConstraintType constraint)
{
    // A plane stands for the ring that lies in it, named by the axis across: XY gives Z, ZX gives
    // Y, YZ gives X. The table ends at kAll, so larger values must not come here.
    constexpr ConstraintType ringIn[] = {kNone, kX, kY, kZ, kZ, kY, kX, kX};
    ZrGzTransform::setConstraint(ringIn[constraint]);
}

// Its Z is the axis of the ring: angles go round that counterclockwise.
ZrDbUcsPlane ZrGzRotate::workingPlane(const ZrGeVector3d&) const
{
    // The next two axes in turn: kY gives 2, so the plane has Z and X, whose cross product is Y.
    const int first = constraint() == kX ? 1 : constraint() == kY ? 2 : 0;
    ZrDbUcsPlane plane;
    plane.setUcs(position(), axis(first), axis((first + 1) % 3));
    return plane;
}

void ZrGzRotate::setStartAngle(double angle)
{
    m_start = angle;
}

void ZrGzRotate::setEndAngle(double angle)
{
    m_end = angle;
}

void ZrGzRotate::drawAngMask(bool show)
{
    m_showsAngle = show;
    redraw();
}

void ZrGzRotate::onHide()
{
    ZrGzTransform::onHide();
    // The manager shows the same object again later, which must then begin without the angle.
    drawAngMask(false);
}

void ZrGzScale::setConstraint(ConstraintType constraint)
{
    // Only axes and planes ask the manager; kNone and kAll need no answer and spare the trial
    // copies.
    ZrGzManager* const gizmos = constraint > kNone && constraint < kAll ? currentGizmos() : nullptr;
    ZrGzTransform::setConstraint(gizmos && !gizmos->canScaleNonUniform() ? kAll : constraint);
}

void ZrGzScale::inputPointFilter(const ZrEdInputPoint& point, ZrEdInputPointFilterResult& result)
{
    ZrGzManager* const gizmos = currentGizmos();
    // Told while a part is lit, before it is pressed.
    if (!isHot() && constraint() && gizmos && !gizmos->canScaleNonUniform())
        result.setNewTooltipString(rcCoreMsg(Message::ScalesOnlyAsWhole));
    ZrGzTransform::inputPointFilter(point, result);
}

void ZrGzScale::setScaleFactor(double factor)
{
    m_factor = factor;
    redraw();
}

void ZrGzScale::onHide()
{
    ZrGzTransform::onHide();
    // Back to 1 for the next showing, as the manager reuses the object.
    m_factor = 1;
}

ZrGeMatrix3d ZrGzScale::scaling(double factor) const
{
    // A negative factor doesn't mirror: -2 with kX gives 2, 1, 1.
    const auto along = [=, this](int axis) { return constraint() & axis ? std::abs(factor) : 1; };
    // Into the gizmo's coordinates, scaled there and back, so that its position stays fixed: with
    // an unturned gizmo at x 10, a factor of 2 along X takes 13 to 16.
    return frame() * ZrGeMatrix3d::scaling(ZrGeScale3d(along(kX), along(kY), along(kZ))) * frame().inverse();
}
