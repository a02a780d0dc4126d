/*
 * Holds what object snap and tracking remember while points are asked: state bits, passed centres,
 * offered places and the segment from which relative angles count. A change of viewport resets
 * part of it through a reactor. adraft_relative and countAnglesFrom both set the start of the
 * segment, which relativeStart() hands out only while the flag beside it is on.
 */
#include "snapping/DizuDive.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "variables/system_variables.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
// What was collected for tracking was seen in the viewport before.
class ViewportFollower : public ZrViewportReactor
{
public:
    ViewportFollower() { ZrViewportReactorMgr::instance().addReactor(this); }
    void becameCurrent(ZrViewport*) override
    {
        if (ZrDocGlobals* const globals = GetDocGlobals())
            globals->part<DizuDive>().ResetAsnap();
    }
};
// Nothing calls this object; constructing it at program start is what registers the reactor.
[[maybe_unused]] ViewportFollower followsViewport;
} // namespace

void DizuDive::ResetAsnap()
{
    // The offered places, the open curve and the relative segment stay, as they are not bound to
    // the request that has ended.
    m_control = 0;
    m_centres.clear();
    m_custom = nullptr;
    m_orthoHot = m_angleOverride = false;
}

bool DizuDive::smartsnapOK(double*)
{
    constexpr int anyAid = 0x1F; // marker, tip, magnet, polar and snap tracking
    return (getSysVarInt(L"DIZUDIVE") & anyAid) && !(m_control & DizuDiveControl::Suppressed);
}

// From its other end; from a place on it, from the end that is seen further to the left.
void DizuDive::adraft_relative(int mode, const double* place)
{
    const ZrViewport* const viewport = GetCurVP();
    if (osnpoint.savedKind != 1 || !viewport)
        return;
    const ZrGePoint3d &from = osnpoint.savedStart, &to = osnpoint.savedEnd;
    const ZrGePoint3d point(place[0], place[1], place[2]);
    if (mode & (SnapMode::Midpoint | SnapMode::Nearest)) {
        // Left and right are judged in display coordinates, since a turned view may swap them. For
        // two ends at the same x, the lower one is taken.
        const ZrGePoint3d a = viewport->cvltd(from), b = viewport->cvltd(to);
        SetRelLastPnt(a.x < b.x || (a.x == b.x && a.y < b.y) ? from : to);
    } else if ((mode & SnapMode::Endpoint) && (point == from || point == to)) {
        SetRelLastPnt(point == from ? to : from);
    } else {
        return;
    }
    SetDoRelAng(true);
}

bool DizuDive::AddToCenterPtList(const Centre& centre)
{
    // With six centres held, a new one pushes out the oldest. A known centre returns before that,
    // so passing it again costs no other its place.
    constexpr std::size_t most = 6;
    const auto isKnown = [&](const Centre& known) {
        return known.entity == centre.entity && known.marker == centre.marker && known.point == centre.point;
    };
    if (std::ranges::any_of(m_centres, isKnown))
        return false;
    if (m_centres.size() == most)
        m_centres.erase(m_centres.begin());
    m_centres.push_back(centre);
    return true;
}

void DizuDive::AddArbitraryOsnapPoint(const double* point, int modes)
{
    m_offered.push_back({{point[0], point[1], point[2]}, modes});
}

void DizuDive::RemoveArbitraryOsnapPoint(const double* point, int modes)
{
    // Takes away one equal entry, so a place that was offered twice has to be removed twice. Point
    // and modes must both match exactly.
    const auto place =
        std::ranges::find(m_offered, ArbitraryOsnapPoint{{point[0], point[1], point[2]}, modes});
    if (place != m_offered.end())
        m_offered.erase(place);
}

void countAnglesFrom(const LocalPoint* start)
{
    ZrDocGlobals* const globals = GetDocGlobals(); // the drawing may have been closed
    if (!globals)
        return;
    // The pointer serves as the flag: null switches relative angles off and leaves the stored
    // start alone.
    globals->part<DizuDive>().SetDoRelAng(start);
    if (start)
        globals->part<DizuDive>().SetRelLastPnt(start->numbers());
}
