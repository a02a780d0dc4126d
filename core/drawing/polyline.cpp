// PLINE: lines and arcs, one after the other, that become one polyline at the end.
#include <cmath>
#include <vector>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbPolyline.h"
#include "drawing/last_curve.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/ZrEdCompletable.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"

namespace
{
// Collects vertices until the user ends or closes the line, then builds one entity from them. Each
// segment is stored in the vertex where it begins, so the last vertex has none until add fills it
// in or close gives it the closing one. The same entity() serves the preview, with one point more,
// and the result.
class PolylineCommand
{
public:
    void run()
    {
        ZrGePoint3d first;
        if (askPoint(rcCoreMsg(Message::FirstPoint), first) != UDStatus::Value)
            return;
        m_width = m_endWidth = activeHeader()->plinewid();
        m_vertices.push_back({first});
        while (m_isClosed ? false : step()) {
        }
        // Drops the reference that showLastSegment set for the tracking.
        countAnglesFrom(nullptr);
        finish();
    }

private:
    struct Vertex {
        ZrGePoint3d point;
        double bulge = 0, startWidth = 0, endWidth = 0; // of the segment that begins here
        double direction = 0;                           // in which that one ends
    };

    // False: this was the last one.
    bool step()
    {
        // Two lists, as the keywords are numbered separately for lines and arcs: 1 is Arc in one
        // and CloseArc in the other. Their order must match the keyword messages.
        enum LineOption { Arc = 1, CloseLine, HalfWidthOfLine, Length, UndoLine, WidthOfLine };
        enum ArcOption { CloseArc = 1, HalfWidthOfArc, Line, Second, UndoArc, WidthOfArc };
        ZrEdCompletable::setState(ZrEdCompletable::kSequence);
        ZrGePoint3d point = last();
        const int status = askPoint(
            rcCoreMsg(m_isArc ? Message::AskArcSegment : Message::AskLineSegment), point,
            rcCoreMsg(m_isArc ? Message::ArcSegmentKeywords : Message::LineSegmentKeywords),
            [&] { return entity(&point); }, &last());
        if (status == UDStatus::Value) {
            add(point, bulgeTo(point));
            return true;
        }
        // What was drawn so far is kept, since run goes on to finish.
        if (status <= 0)
            return false;
        if (m_isArc)
            switch (status) {
            // A close that was refused returns false, and the questions go on.
            case CloseArc: return !close();
            case HalfWidthOfArc: askWidths(2); break;
            case Line: m_isArc = false; break;
            case Second: addThroughSecond(); break;
            case UndoArc: undo(); break;
            case WidthOfArc: askWidths(1); break;
            }
        else
            switch (status) {
            case Arc: m_isArc = true; break;
            case CloseLine: return !close();
            case HalfWidthOfLine: askWidths(2); break;
            case Length: addLength(); break;
            case UndoLine: undo(); break;
            case WidthOfLine: askWidths(1); break;
            }
        return true;
    }

    const ZrGePoint3d& last() const { return m_vertices.back().point; }

    // Arcs go on in the direction of the segment before.
    double direction() const
    {
        // The segment that ends at the last vertex is stored in the one before it. With a single
        // vertex, the curve drawn before this command gives the direction, or else 0.
        if (m_vertices.size() > 1)
            return m_vertices[m_vertices.size() - 2].direction;
        const LastCurve* const before = lastCurve();
        if (!before || before->kind == LastCurveKind::None)
            return 0;
        ZrGeVector3d way;
        cvwtlv(before->direction, way.data());
        return angleOf(way);
    }

    double bulgeTo(const ZrGePoint3d& point) const
    {
        if (!m_isArc || point == last())
            return 0;
        // The angle between tangent and chord is half the sweep, and a bulge is the tangent of a
        // quarter of it. Going in direction 0 to a point straight above gives pi/2 here and bulge
        // 1, a half circle. The remainder picks the shorter turn, with its sign for left or right.
        const double half = std::remainder(angleOf(point - last()) - direction(), 2 * M_PI);
        return std::tan(half / 2);
    }

    void add(const ZrGePoint3d& point, double bulge)
    {
        Vertex& from = m_vertices.back();
        from.bulge = bulge;
        from.startWidth = m_width;
        from.endWidth = m_endWidth;
        // The chord's angle plus half the sweep. For a chord at 90 degrees with bulge 1 this is
        // 180.
        from.direction = angleOf(point - from.point) + 2 * std::atan(bulge);
        // A taper holds for one segment: after 0 to 2 the next one is 2 wide throughout.
        m_width = m_endWidth;
        // The braces copy the point before the vector grows; close passes a reference into this
        // very vector. from may dangle after this line.
        m_vertices.push_back({point});
        showLastSegment();
    }

    // Polar tracking may count its angles from it.
    void showLastSegment() const
    {
        const double angle = direction();
        // One unit back along the end direction, so the line from there to the last point has the
        // right angle even after an arc.
        const ZrGePoint3d before = last() - ZrGeVector3d(std::cos(angle), std::sin(angle), 0);
        countAnglesFrom(m_vertices.size() > 1 ? &before : nullptr);
    }

    void addThroughSecond()
    {
        const ZrGePoint3d start = last();
        ZrGePoint3d second, end;
        if (askPoint(rcCoreMsg(Message::AskSecondOfArc), second, nullptr, {}, &start) != UDStatus::Value ||
            askPoint(rcCoreMsg(Message::AskArcEnd), end, nullptr, {}, &second) != UDStatus::Value)
            return;
        // The angle under which the chord is seen from the second point is half of what the arc lacks.
        const ZrGeVector3d a = start - second, b = end - second;
        // Positive for a counterclockwise arc. From (1, 0) through (0, 1) to (-1, 0) it is pi/2,
        // and the bulge becomes tan(pi/4) = 1. Exactly pi means that the second point lies between
        // the others in one line, which gives a straight segment. The direction of the segment
        // before plays no part here.
        const double seen = std::atan2(b.x * a.y - b.y * a.x, a.x * b.x + a.y * b.y);
        add(end, std::abs(seen) == M_PI       ? 0
                 : 1 / std::tan(seen / 2) > 0 ? std::tan((M_PI - seen) / 2)
                                              : -std::tan((M_PI + seen) / 2));
    }

    void addLength()
    {
        double length = 0;
        if (askDistance(rcCoreMsg(Message::AskSegmentLength), length, nullptr, {}, last()) != UDStatus::Value)
            return;
        const double angle = direction();
        // Straight on from the segment before; after an arc, along its tangent at the end.
        add(last() + ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * length, 0);
    }

    void undo()
    {
        if (m_vertices.size() < 2) {
            CZrCoreInput().badinput(rcCoreMsg(Message::NothingToUndo), false);
            return;
        }
        m_vertices.pop_back();
        // The vertex that is now last still holds the widths its segment had. Taking back one from
        // 1 to 3 restores 1 and 3, where add had left 3 and 3.
        m_width = m_vertices.back().startWidth;
        m_endWidth = m_vertices.back().endWidth;
        // Its segment is gone, and entity() would otherwise write the old bulge.
        m_vertices.back().bulge = 0;
        showLastSegment();
    }

    // share is 2 for half widths and 1 for full ones: a width of 4 is offered as 2, and the answer
    // 3 is stored as 6. Nothing changes until both questions are answered, so cancelling the
    // second one also drops the first.
    void askWidths(double share)
    {
        double start = m_width / share;
        const auto question = [](unsigned message, double value) {
            return ZrString::format(rcCoreMsg(message), value);
        };
        if (askWidth(question(share == 1 ? Message::AskStartWidth : Message::AskStartHalfWidth, start),
                     start))
            return;
        // The end offers the start just given, so Enter makes an even width.
        double end = start;
        if (askWidth(question(share == 1 ? Message::AskEndWidth : Message::AskEndHalfWidth, end), end))
            return;
        m_width = start * share;
        m_endWidth = end * share;
        setSysVarReal(L"PLINEWID", m_endWidth);
    }

    // True: cancelled. Enter keeps the value.
    bool askWidth(const ZrString& question, double& width);

    bool close()
    {
        if (m_vertices.size() < 2) {
            CZrCoreInput().badinput(rcCoreMsg(Message::NothingToClose), false);
            return false;
        }
        // Worked out before add, which moves last() on to the first point.
        const double bulge = bulgeTo(m_vertices.front().point);
        add(m_vertices.front().point, bulge);
        // add has appended the first point again. It goes, while the vertex before it keeps the
        // closing segment's bulge and widths, which setClosed puts to use.
        m_vertices.pop_back();
        return m_isClosed = true;
    }

    // With next, the segment being asked for is added to the entity only; m_vertices stays as it
    // is.
    std::unique_ptr<ZrDbEntity> entity(const ZrGePoint3d* next) const
    {
        auto made = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(m_vertices.size() + 1));
        made->setNormal(planeNormal());
        // The polyline is flat: the first point sets its height, and only x and y of the others
        // are used.
        made->setElevation(m_vertices.front().point.z);
        made->setThickness(activeHeader()->thickness());
        made->setPlinegen(activeHeader()->plinegen());
        for (unsigned i = 0; i < m_vertices.size(); ++i) {
            const Vertex& each = m_vertices[i];
            made->addVertexAt(i, {each.point.x, each.point.y}, each.bulge, each.startWidth, each.endWidth);
        }
        if (next) {
            const auto count = static_cast<unsigned>(m_vertices.size());
            // Overrides what the last vertex holds, because add has not filled it in yet.
            made->setBulgeAt(count - 1, bulgeTo(*next));
            made->setWidthsAt(count - 1, m_width, m_endWidth);
            made->addVertexAt(count, {next->x, next->y});
        }
        made->setClosed(m_isClosed);
        return made;
    }

    void finish() const
    {
        // A single point leaves no polyline and does not touch the last curve.
        if (m_vertices.size() < 2 || !addToDrawing(entity(nullptr)))
            return;
        // When closed, the last segment begins at the last vertex and ends at the first; otherwise
        // it begins one vertex earlier.
        const Vertex& before = m_isClosed ? m_vertices.back() : m_vertices[m_vertices.size() - 2];
        ZrGeVector3d way(std::cos(before.direction), std::sin(before.direction), 0);
        cvltwv(way.data(), way.data());
        setLastCurve(before.bulge != 0 ? LastCurveKind::Arc : LastCurveKind::Line,
                     inWorld(m_isClosed ? m_vertices.front().point : last()), way);
    }

    // Holds at least one vertex once run has the first point, and last() depends on that. undo
    // therefore refuses to remove the only one.
    std::vector<Vertex> m_vertices;
    double m_width = 0, m_endWidth = 0; // of the next segment
    bool m_isArc = false;
    bool m_isClosed = false;
};

bool PolylineCommand::askWidth(const ZrString& question, double& width)
{
    // Lets 0 pass, unlike askDistance, since a polyline may have no width.
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative | InputControl::FromLastPoint,
                          nullptr);
    input.prompt(question);
    const int status = input.GetDistance(&width);
    return status != UDStatus::Value && status != UDStatus::Null;
}
} // namespace

void drawPolyline()
{
    PolylineCommand().run();
}
