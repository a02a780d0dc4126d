// From the pointer's pixel to the point of the drawing that it stands for.
#include <cmath>

#include "application/ZrDocGlobals.h"
#include "coordinates/CDig.h"
#include "coordinates/status_line.h"
#include "cursor/ZrCursor.h"
#include "dynamicinput/CZrDynInput.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/CAuxsnap.h"
#include "snapping/DizuDive.h"
#include "snapping/grid_and_ortho.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

// Brings the request's point up to the level asked for and does no step twice. At level 1 the
// point is taken from the pixel and snapped; at 2 ortho has been looked at; 3 says that orthsnap
// has moved it.
void CDig::ptrack(upacket* packet, int level)
{
    DocumentInput* input = documentInput();
    if (!input || !GetActiveCmdThroat())
        return;
    if (input->trackingLevel < level)
        track(*input, packet, level);
    applyDynInputConstraints();
}

// The first that applies wins.
void CDig::snapToAids(upacket* packet, double* point)
{
    // The other bits of the packet are looked at only together with HasExtended.
    const bool isPoint = packet && (packet->controlBits & InputControl::HasExtended);
    // The chain stops at the first aid that answers true, so its order is the order of precedence.
    // The grid comes last, and NoDynamicInput keeps it off too.
    if (!CAuxsnap::current().auxsnap_pt(packet, point) && !snap_to_grips(packet, point) &&
        !snap_to_osnappt(point) && !(isPoint && (packet->controlBits & InputControl::NoDynamicInput)))
        snapp(&point[0], &point[1]);
}

void CDig::track(DocumentInput& input, upacket* packet, int level)
{
    if (!input.trackingLevel) {
        // Points into the input itself, so the conversion and the aids below change drawingPoint
        // directly.
        double* point = input.drawingPoint.numbers().data();
        pixelToLocal(m_x, m_y, point);
        // pointerPoint and rawPoint are taken before the aids move the point; they keep the place
        // that is really under the pointer.
        input.pointerPoint = input.drawingPoint;
        cvltw(point, currentInputPointManager()->pointInfo().rawPoint.data());
        snapToAids(packet, point);
        input.tentativeIsTyped = false;
        input.trackingLevel = 1;
    }
    // Also runs straight after the block above, so one call can go from 0 to 2.
    if (level > 1 && input.trackingLevel == 1) {
        input.trackingLevel = 2;
        trackOrtho(input, packet);
    }
}

void CDig::trackOrtho(DocumentInput& input, upacket* packet)
{
    // If orthtrack answers true, the rest is left out and the level stays at 2.
    if (orthtrack(lastInputPoint().data(), input.drawingPoint.numbers().data()))
        return;
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    const bool constrains = getSysVarInt(L"ORTHOMODE") ||
                            (snaps.control() & DizuDiveControl::TrackingLines) || snaps.isAngleOverRide();
    if (!constrains || !input.orthoApplies) {
        snaps.SetOrthoHot(false);
        // Nothing constrains the point, so the tentative point is the drawing point as it is.
        input.tentativePoint = input.drawingPoint;
        return;
    }
    const bool noZAngle = packet && (packet->extendedBits & InputExtended::NoZAngles);
    orthsnap(lastInputPoint().data(), input.drawingPoint.numbers().data(), noZAngle);
    input.trackingLevel = 3;
}

void CDig::strack(upacket* packet)
{
    // With COORDS 0 the coordinates aren't even worked out, and listeners of coordinatesAreShown
    // hear nothing.
    if (getSysVarInt(L"COORDS"))
        coordline(packet);
    if (CZrDynInput* input = getPointerInputManager())
        input->setupDynamicInput(packet, true);
    if (ZrCursor* cursor = currentCursor())
        cursor->show(m_x, m_y, cursorTypeFor(packet));
}

void ptrack(upacket* packet, int level)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->part<CDig>().ptrack(packet, level);
}

void applyDynInputConstraints()
{
    if (CZrDynInput* input = getPointerInputManager())
        input->applyConstraints(documentInput()->tentativePoint.numbers().data());
}

ZrGePoint3d getTentativePointInUcs(upacket* packet)
{
    // Level 2 is needed because level 1 doesn't set tentativePoint yet. The conversion works on a
    // copy, so the input keeps its local coordinates.
    ptrack(packet, 2);
    ZrGePoint3d point = documentInput()->tentativePoint.numbers();
    cvltu(point.data(), point.data());
    return point;
}
