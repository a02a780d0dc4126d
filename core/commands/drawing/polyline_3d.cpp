// 3DPOLY: lines from point to point in space, which are one polyline from the first point on.
#include "application/ZrApAppImp.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "drawing/figures.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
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
    // If the object can't be opened, the change doesn't run and nothing needs closing.
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return false;
    change(*object);
    object->close();
    return true;
}

// The polyline is in the drawing from the first point on and grows there. m_points may be ahead of
// m_vertices while typed points wait; up to the shorter length, the same index means the same
// corner in both.
class SpacePolyline
{
public:
    void run()
    {
        LocalPoint first;
        std::optional<OpenEndsAllowed> mayTouch(std::in_place);
        if (!askPoint(Message::SpacePolylineStart, first, {.layPlane = true}).isGiven())
            return;
        // Ends the permission before the next points are asked for.
        mayTouch.reset();
        m_touched = OpenEnd::ofLastPoint(inWorld(first));
        auto* const polyline = new ZrDb3dPolyline;
        setEntityDefaultProps(polyline);
        if (apndrZrDbEntity(polyline) != Zorv::eOk)
            return;
        m_id = polyline->objectId();
        add(first);
        // m_points is empty here if not even the first vertex could be added; step would then have
        // no point to start from.
        while (!m_points.empty() && step()) {
        }
        // Points may still be waiting, and the count below should hold only those that became
        // vertices.
        appendWaiting();
        if (m_points.size() < 2) // nobody would see it
            change<ZrDbEntity>(m_id, [](ZrDbEntity& polyline) { polyline.erase(); });
        countAnglesFrom(nullptr);
    }

private:
    // Two points have one line between them, and closing would only draw it back over itself.
    bool canClose() const { return m_points.size() > 2; }

    // False: the polyline is done.
    bool step()
    {
        if (m_points.size() > 1)
            ZrEdCompletable::setState(ZrEdCompletable::kSequence);
        LocalPoint point;
        // Only the first line may start from a touched curve; from the second on, the last point
        // is the base.
        const Answer answer =
            m_touched.curve && m_points.size() == 1
                ? askFromCurve(point)
                : askPoint(canClose() ? Message::SpacePolylineNextOrClose : Message::SpacePolylineNext, point,
                           {.from = m_points.back()});
        if (answer.is(L"Close"))
            return close();
        if (answer.isGiven()) {
            add(point);
        } else if (answer.is(L"Undo"))
            takeBack();
        return answer.isGiven() || answer.isOption();
    }

    Answer askFromCurve(LocalPoint& point)
    {
        LocalPoint& start = m_points.front();
        const Answer answer = askLineFrom(m_touched, Message::SpacePolylineNext, start, point, [&] {
            return std::make_unique<ZrDbLine>(inWorld(start), inWorld(point));
        });
        // The question may have moved the start. If its vertex is already in the drawing, it has
        // to follow; if it is still waiting, appendWaiting will take the moved point from
        // m_points.
        if (!m_vertices.isEmpty())
            change<ZrDb3dPolylineVertex>(m_vertices.first(), [&](ZrDb3dPolylineVertex& vertex) {
                vertex.setPosition(inWorld(start));
            });
        return answer;
    }

    void add(const LocalPoint& point)
    {
        m_points.push_back(point);
        // With more input waiting, the vertex is left for later, so that a pasted list of points
        // is added in one change.
        if (!ZrApAppImp::theApp()->hasTypedAhead())
            appendWaiting();
        // appendWaiting drops the points that it could not add, so even the first may be gone.
        if (m_points.empty())
            return;
        showLastSegment();
        goOnFrom(point, m_points.size() > 1 ? m_points[m_points.size() - 2] : point);
    }

    // Undo keeps the whole polyline from before each change, so points that were typed ahead come in one.
    void appendWaiting()
    {
        std::vector<ZrDb3dPolylineVertex*> added;
        change<ZrDb3dPolyline>(m_id, [&](ZrDb3dPolyline& polyline) {
            // Starts at the first point without a vertex: with 5 points and 2 vertices it adds
            // those at 2, 3 and 4.
            for (auto i = static_cast<std::size_t>(m_vertices.length()); i < m_points.size(); ++i) {
                auto vertex = std::make_unique<ZrDb3dPolylineVertex>(inWorld(m_points[i]));
                if (polyline.appendVertex(vertex.get()) != Zorv::eOk)
                    break;
                // Released only once the polyline has taken the vertex; one that was refused is
                // deleted by its unique_ptr.
                added.push_back(vertex.release());
                m_vertices.append(added.back()->objectId());
            }
        });
        // The new vertices are still open after appending and are closed once the polyline itself
        // is.
        for (ZrDb3dPolylineVertex* const vertex : added)
            vertex->close();
        // After a failure the points without a vertex are dropped, so both lists are equally long
        // again.
        m_points.resize(static_cast<std::size_t>(m_vertices.length()));
    }

    bool close()
    {
        appendWaiting();
        // If the user already came back to the start, the last vertex would lie on the first and
        // the closing line would have no length. The waiting points must be in by now, because
        // eraseLast takes from both lists.
        if (endsWhereItBegan(m_points.size(), m_points.front(), m_points.back()))
            eraseLast();
        change<ZrDb3dPolyline>(m_id, [](ZrDb3dPolyline& polyline) { polyline.makeClosed(); });
        // The closing line ends at the first point and comes from the last, so the next command
        // goes on from there.
        goOnFrom(m_points.front(), m_points.back());
        return false;
    }

    void takeBack()
    {
        // The first point can't be taken back, since the loop in run needs a point to go on from.
        if (m_points.size() < 2) {
            refuseAnswer(Message::NothingToUndo);
            return;
        }
        appendWaiting();
        eraseLast();
        showLastSegment();
        goOnFrom(m_points.back(), m_points.size() > 1 ? m_points[m_points.size() - 2] : m_points.back());
    }

    // Needs at least one vertex and lists of equal length, so appendWaiting comes first.
    void eraseLast()
    {
        change<ZrDbEntity>(m_vertices.last(), [](ZrDbEntity& vertex) { vertex.erase(); });
        m_vertices.removeAt(m_vertices.length() - 1);
        m_points.pop_back();
    }

    void showLastSegment() const
    {
        // With a single point there is no segment to count from, and null says so.
        countAnglesFrom(m_points.size() > 1 ? &m_points[m_points.size() - 2] : nullptr);
    }

    // The next command may.
    static void goOnFrom(const LocalPoint& end, const LocalPoint& before)
    {
        ZrGeVector3d way = inWorld(end) - inWorld(before);
        // A single point is passed as both end and start, and a vector without length has no
        // direction, so the user's X axis stands in.
        if (way.isZeroLength())
            way = inWorld(UserVector(1, 0, 0));
        setLastPoint(end);
        setLastCurve(LastCurveKind::Line, inWorld(end), way.normal());
    }

    ZrDbObjectId m_id;
    OpenEnd m_touched; // by the first line
    std::vector<LocalPoint> m_points;
    ZrDbObjectIdArray m_vertices;
};
} // namespace

void spacePolylineCmd()
{
    SpacePolyline().run();
}
