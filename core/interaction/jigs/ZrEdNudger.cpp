/*
 * Moves the picked objects a step at a time with Ctrl and the arrow keys, and gathers the steps
 * into one undo group. onKeyDown opens the group with its first step, and end closes it, whether a
 * key release or the destructor calls it; m_isNudging says that it is open. stepOf chooses between
 * the snap raster and a distance in pixels, whose unit is shared by all nudgers.
 */
#include "jigs/ZrEdNudger.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "display/display_queue.h"
#include "documents/ZrAxDocLock.h"
#include "geometry/matrices.h"
#include "notices/editor_notices.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selection/selection_update.h"
#include "throat/CCmdThroat.h"
#include "undo/undo_records.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int usualUnit = 3;
int unit = usualUnit;

bool isArrow(unsigned key)
{
    return key == zr::Key::Left || key == zr::Key::Right || key == zr::Key::Up || key == zr::Key::Down;
}

// The one of the raster's four steps that goes most where the key points.
ZrGeVector3d snapStep(const ViewportSettings& settings, const ZrGeVector3d& towards)
{
    constexpr int top = 1;
    ZrGeVector2d spacing = settings.snapUnit;
    // A spacing of (4, 3) becomes (2, 3) for the top pair and (2, 6) for the others.
    if (settings.isometricSnap) {
        spacing.x /= 2;
        spacing.y *= settings.snapIsoPair == top ? 1 : 2;
    }
    const double cosine = std::cos(settings.snapAngle), sine = std::sin(settings.snapAngle);
    const ZrGeVector3d along = ZrGeVector3d(cosine, sine, 0) * spacing.x,
                       across = ZrGeVector3d(-sine, cosine, 0) * spacing.y;
    // Unit vectors are compared, so unequal spacing doesn't sway the choice. With the raster
    // turned by 90 degrees, Right gives 0 along and -1 across, and the step is one y spacing to
    // the right.
    const double isAlong = along.normal().dotProduct(towards), isAcross = across.normal().dotProduct(towards);
    return std::abs(isAlong) >= std::abs(isAcross) ? along * std::copysign(1, isAlong)
                                                   : across * std::copysign(1, isAcross);
}
} // namespace

int ZrEdNudger::nudgeUnit()
{
    return unit;
}

int ZrEdNudger::setNudgeUnit(int pixels)
{
    // Zero and negative numbers bring back the usual 3.
    return unit = pixels > 0 ? pixels : usualUnit;
}

ZrGeVector3d ZrEdNudger::stepOf(unsigned key)
{
    // There must be a current viewport; onKeyDown checks that before it calls this.
    const ZrViewport& viewport = *GetCurVP();
    const ZrGeVector3d towards(key == zr::Key::Left    ? -1
                               : key == zr::Key::Right ? 1
                                                       : 0,
                               key == zr::Key::Down ? -1
                               : key == zr::Key::Up ? 1
                                                    : 0,
                               0);
    if (viewport.settings().snapOn)
        return inWorld(LocalVector::ofNumbers(snapStep(viewport.settings(), towards)));
    const double way = unit * viewport.scale().displayPerPixel;
    // Subtracting two converted points cancels the offset of the display's origin and leaves a
    // vector.
    return viewport.cvdtw(ZrGePoint3d() + towards * way) - viewport.cvdtw(ZrGePoint3d());
}

bool ZrEdNudger::onKeyDown(unsigned key)
{
    const DocumentSelections* const selections = documentSelections();
    if (!isArrow(key) || !Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control) || !selections ||
        selections->picked.is_empty() || !GetCurVP() || !CCmdThroat::IsQuiescent())
        return false;
    SSet objects = selections->picked;
    constexpr const wchar_t* name = L"NUDGE";
    const ZrAxDocLock lock(curDwg, name);
    // A refusal here comes before the objects move or an undo group opens. The start notice is the
    // last test, since from then on zredSendCommandEnded has to follow.
    if (!objects.chkreject(RejectBit::ForEditing, false) || lock.lockStatus() != Zorv::eOk ||
        !zredSendCommandWillStart(name))
        return false;
    // Has to precede the move, or the first step would lie outside the group. Further key presses
    // find it open.
    if (!m_isNudging)
        uscan(true, name);
    m_isNudging = true;
    sset_upd(objects, ZrGeMatrix3d::translation(stepOf(key)), 0);
    zredSendCommandEnded(name);
    pickedLookDifferent.tell();
    synchZorvDisplay(true);
    return true;
}

void ZrEdNudger::onKeyUp(unsigned key)
{
    if (isArrow(key) || key == zr::Key::Control)
        end();
}

void ZrEdNudger::end()
{
    if (m_isNudging && GetDocGlobals()) // the drawing may have been closed
        uscan(false, nullptr);
    m_isNudging = false;
}
