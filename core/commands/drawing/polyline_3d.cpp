// 3DPOLY: lines from point to point in space, which are one polyline from the first point on.
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "drawing/figures.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/ZrEdCompletable.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/last_point.h"
#include "snapping/DizuDive.h"

namespace
{
// What is being drawn may still change, also on a locked layer.
template <class Kind, class Change> bool change(ZrDbObjectId id, const Change& change)
{
    Kind* object = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return false;
    change(*object);
    object->close();
    return true;
}

class SpacePolyline
{
public:
    void run()
    {
        LocalPoint first;
        if (!askPoint(Message::SpacePolylineStart, first).isGiven())
            return;
        auto* const polyline = new ZrDb3dPolyline;
        setEntityDefaultProps(polyline);
        if (apndrZrDbEntity(polyline) != Zorv::eOk)
            return;
        m_id = polyline->objectId();
        add(first);
        while (!m_points.empty() && step()) {
        }
        countAnglesFrom(nullptr);
    }

private:
    bool canClose() const { return m_points.size() > 2; }

    // False: the polyline is done.
    bool step()
    {
        if (m_points.size() > 1)
            ZrEdCompletable::setState(ZrEdCompletable::kSequence);
        LocalPoint point;
        const Answer answer =
            askPoint(canClose() ? Message::SpacePolylineNextOrClose : Message::SpacePolylineNext, point,
                     {.from = m_points.back()});
        if (answer.is(L"Close"))
            return close();
        if (answer.isGiven())
            add(point);
        else if (answer.is(L"Undo"))
            takeBack();
        else if (answer.isCancelled() && m_points.size() == 1)
            change<ZrDbEntity>(m_id, [](ZrDbEntity& polyline) { polyline.erase(); });
        return answer.isGiven() || answer.isOption();
    }

    void add(const LocalPoint& point)
    {
        auto* const vertex = new ZrDb3dPolylineVertex(inWorld(point));
        bool isAdded = false;
        change<ZrDb3dPolyline>(
            m_id, [&](ZrDb3dPolyline& polyline) { isAdded = polyline.appendVertex(vertex) == Zorv::eOk; });
        if (!isAdded) {
            delete vertex;
            return;
        }
        vertex->close();
        m_vertices.append(vertex->objectId());
        m_points.push_back(point);
        showLastSegment();
        goOnFrom(point, m_points.size() > 1 ? m_points[m_points.size() - 2] : point);
    }

    bool close() const
    {
        change<ZrDb3dPolyline>(m_id, [](ZrDb3dPolyline& polyline) { polyline.makeClosed(); });
        goOnFrom(m_points.front(), m_points.back());
        return false;
    }

    void takeBack()
    {
        if (m_points.size() < 2) {
            refuseAnswer(Message::NothingToUndo);
            return;
        }
        change<ZrDbEntity>(m_vertices.last(), [](ZrDbEntity& vertex) { vertex.erase(); });
        m_vertices.removeAt(m_vertices.length() - 1);
        m_points.pop_back();
        showLastSegment();
        goOnFrom(m_points.back(), m_points.size() > 1 ? m_points[m_points.size() - 2] : m_points.back());
    }

    void showLastSegment() const
    {
        countAnglesFrom(m_points.size() > 1 ? &m_points[m_points.size() - 2] : nullptr);
    }

    // The next command may.
    static void goOnFrom(const LocalPoint& end, const LocalPoint& before)
    {
        ZrGeVector3d way = inWorld(end) - inWorld(before);
        if (way.isZeroLength())
            way = inWorld(UserVector(1, 0, 0));
        setLastPoint(end);
        setLastCurve(LastCurveKind::Line, inWorld(end), way.normal());
    }

    ZrDbObjectId m_id;
    std::vector<LocalPoint> m_points;
    ZrDbObjectIdArray m_vertices;
};
} // namespace

void spacePolylineCmd()
{
    SpacePolyline().run();
}
