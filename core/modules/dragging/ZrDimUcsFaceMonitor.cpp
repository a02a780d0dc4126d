/*
 * Keeps the plane of the solid's face under the pointer up to date while the user moves it. The
 * constructor joins the input manager of the current document, which then reports each point to
 * monitorInputPoint; that drops tiny moves and hands the rest to look. getUcsPlaneCoordinate only
 * reads what look has left.
 */
#include "modules/dragging/ZrDimUcsFaceMonitor.h"

#include "database/local_points.h"
#include "geometry/matrices.h"
#include "modeler/solid.h"
#include "requests/drawing_face.h"

ZrDimUcsFaceMonitor::ZrDimUcsFaceMonitor() : m_manager(currentInputPointManager())
{
    if (!m_manager)
        return;
    m_document.setDocToWatch(m_manager->document(), true);
    m_manager->addPointMonitor(this);
}

ZrDimUcsFaceMonitor::~ZrDimUcsFaceMonitor()
{
    // The manager is not touched once its document is gone; that is why the constructor has the
    // document watched.
    if (m_manager && !m_document.isDestroyed())
        m_manager->removePointMonitor(this);
}

bool ZrDimUcsFaceMonitor::getUcsPlaneCoordinate(ZrGeMatrix3d& matrix) const
{
    if (m_hasPlane)
        matrix.setCoordSystem(m_plane.origin(), m_plane.xAxis(), m_plane.yAxis(), m_plane.zAxis());
    return m_hasPlane;
}

Zorv::ErrorStatus ZrDimUcsFaceMonitor::monitorInputPoint(const ZrEdInputPoint& input,
                                                         ZrEdInputPointMonitorResult&)
{
    // Measured from the last place looked at, not the last report, so slow moves add up: two steps
    // of 0.0006 the same way are skipped once, then looked at as 0.0012.
    constexpr double leastMove = 0.001;
    if (!m_isEnabled || !input.pointComputed()) {
        m_hasPlane = false;
        m_last = nowhere; // the next place counts, wherever it is
    } else if (!(input.rawPoint().distanceTo(m_last) < leastMove)) {
        m_last = input.rawPoint();
        // The raw point decides whether the pointer has moved, but the face is sought where the
        // snap has put the point.
        const bool isSnapped = input.history() & PointHistory::ObjectSnapped;
        look(isSnapped ? input.osnappedPoint() : input.rawPoint());
    }
    return Zorv::eOk;
}

// From one face to a level one the axes stay: what is dragged must not turn.
void ZrDimUcsFaceMonitor::look(const ZrGePoint3d& pointer)
{
    const std::optional<DrawingFace> face = faceUnder(LocalPoint::fromWorld(pointer).numbers());
    // The last id of the path is the innermost object, so a solid within nested references is
    // recognised as well.
    const ZrRxClass* const kind = face ? face->path.objectIds().last().objectClass() : nullptr;
    if (!kind || !kind->isDerivedFrom(ZrDb3dSolid::desc())) {
        m_face = {};
        m_plane = {};
        m_hasPlane = false;
        return;
    }
    m_face = face->path;
    // Going from a face at height 0 to a parallel one at height 10 moves the origin alone. After a
    // place without a face, the new plane is taken whole.
    if (m_hasPlane && face->plane.zAxis().isParallelTo(m_plane.zAxis()))
        m_plane.setOrigin(face->plane.origin());
    else
        m_plane = face->plane;
    m_hasPlane = true;
}
