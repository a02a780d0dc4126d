// PEDIT, Edit vertex: a mark shows the vertex that the options are about. Fitted curves follow at once.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/messages.h"
#include "commandloop/CommandSourceObject.h"
#include "database/coordinates.h"
#include "database/object_copies.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "polylines/message_names.h"
#include "polylines/polyline_edit.h"
#include "polylines/polyline_forms.h"
#include "polylines/private/PolylineFrame.h"
#include "regeneration/append.h"
#include "transients/PointMarks.h"

namespace
{
using Corner = PolylineFrame::Corner;

class VertexEdit
{
public:
    explicit VertexEdit(ZrDbObjectId polyline) : m_id(polyline), m_frame(*copyOf<ZrDbCurve>(polyline)) {}

    bool run()
    {
        enum Option { Next = 1, Previous, Break, Insert, Move, Straighten, Tangent, Width, Exit };
        for (bool isForward = true; !m_isCancelled;) {
            mark();
            int option = ask(isForward ? Message::AskVertexNext : Message::AskVertexPrevious,
                             Message::VertexEditKeywords);
            if (option == UDStatus::Null)
                option = isForward ? Next : Previous;
            switch (option) {
            case Next:
            case Previous:
                isForward = option == Next;
                step(isForward ? 1 : -1);
                break;
            case Break: breakUp(); break;
            case Insert: place(Message::AskNewVertex, true); break;
            case Move: place(Message::AskVertexPlace, false); break;
            case Straighten: straighten(); break;
            case Tangent: m_frame.isFlat() ? setDirection() : refuseAnswer(Message::OnlyFlatHaveThat); break;
            case Width: m_frame.isFlat() ? setWidths() : refuseAnswer(Message::OnlyFlatHaveThat); break;
            default: return !m_isCancelled;
            }
        }
        return false;
    }

private:
    struct Range {
        std::size_t from, to;
    };

    int heard(int status)
    {
        m_isCancelled |= status == UDStatus::Cancelled;
        return status;
    }

    int ask(unsigned question, unsigned keywords) { return heard(askKeyword(question, keywords)); }

    std::vector<Corner>& corners() { return m_frame.corners; }

    void apply() const
    {
        if (const auto before = copyOf<ZrDbCurve>(m_id); before)
            reshape(m_id, *m_frame.applied(*before));
    }

    ZrGeMatrix3d planeToWorld() const { return ZrGeMatrix3d::planeToWorld(m_frame.normal()); }

    void mark()
    {
        const Corner& corner = corners()[m_at];
        std::optional<ZrGeVector3d> direction;
        if (corner.direction)
            direction =
                planeToWorld() * ZrGeVector3d(std::cos(*corner.direction), std::sin(*corner.direction), 0);
        m_marks.mark({corner.place}, 0, false, direction);
    }

    void setDirection()
    {
        if (keepsForm(m_id))
            return;
        ZrGePoint3d from = corners()[m_at].place;
        cvwtl(from.data(), from.data());
        double angle = 0;
        if (heard(askAngle(rcCoreMsg(Message::AskTangent), angle, AngleKind::Direction, from, {})) !=
            UDStatus::Value)
            return;
        const ZrGeVector3d direction = inWorld(ZrGeVector3d(std::cos(angle), std::sin(angle), 0));
        corners()[m_at].direction = angleOf(planeToWorld().inverse() * direction);
        apply();
    }

    // Not round the end of a closed one.
    void step(int by)
    {
        const auto last = static_cast<int>(corners().size()) - 1;
        m_at = static_cast<std::size_t>(std::clamp(static_cast<int>(m_at) + by, 0, last));
    }

    // From the marked vertex to another one.
    std::optional<Range> askRange()
    {
        enum Option { Next = 1, Previous, Go, Exit };
        const std::size_t start = m_at;
        for (bool isForward = true;;) {
            mark();
            int option =
                ask(isForward ? Message::AskRangeNext : Message::AskRangePrevious, Message::RangeKeywords);
            if (option == UDStatus::Null)
                option = isForward ? Next : Previous;
            if (option == Go)
                return Range{std::min(start, m_at), std::max(start, m_at)};
            if (option != Next && option != Previous)
                return {};
            isForward = option == Next;
            step(isForward ? 1 : -1);
        }
    }

    // What lies between goes; a closed polyline opens. Inside one it becomes two.
    void breakUp()
    {
        const std::optional<Range> range = askRange();
        if (!range)
            return;
        std::vector<Corner> all = corners();
        const auto at = [&](std::size_t i) { return all.begin() + static_cast<std::ptrdiff_t>(i); };
        const bool isAtEnd = range->to == 0 || range->from + 1 == all.size();
        if (m_frame.isClosed)
            all.push_back(Corner(all.front()));
        const std::vector<Corner> before(all.begin(), at(range->from + 1)), after(at(range->to), all.end());
        const bool hasBefore = before.size() > 1, hasAfter = after.size() > 1;
        if (isAtEnd || (!hasBefore && !hasAfter))
            return refuseAnswer(Message::NothingWouldBeLeft);
        if (hasBefore && hasAfter) {
            PolylineFrame rest = m_frame;
            rest.isClosed = false;
            rest.corners = after;
            const CommandSourceObject source(m_id);
            const auto whole = copyOf<ZrDbCurve>(m_id);
            if (!whole || apndrZrDbEntity(rest.applied(*whole).release()) != Zorv::eOk)
                return;
        }
        m_frame.isClosed = false;
        corners() = hasBefore ? before : after;
        m_at = hasBefore ? range->from : 0;
        apply();
    }

    void straighten()
    {
        const std::optional<Range> range = askRange();
        if (!range)
            return;
        m_at = range->from;
        corners()[m_at].bulge = 0;
        if (range->to > range->from + 1)
            corners().erase(corners().begin() + static_cast<std::ptrdiff_t>(range->from) + 1,
                            corners().begin() + static_cast<std::ptrdiff_t>(range->to));
        apply();
    }

    // The marked vertex, or a new one after it.
    void place(unsigned question, bool isNew)
    {
        ZrGePoint3d from = corners()[m_at].place, local;
        cvwtl(from.data(), from.data());
        if (heard(askPoint(rcCoreMsg(question), local, nullptr, {}, &from)) != UDStatus::Value)
            return;
        const ZrGePoint3d place = inWorld(local);
        if (isNew) {
            const double width = corners()[m_at].endWidth;
            ++m_at;
            corners().insert(corners().begin() + static_cast<std::ptrdiff_t>(m_at),
                             {place, 0, width, width, {}});
        } else {
            corners()[m_at].place = place;
        }
        apply();
    }

    void setWidths()
    {
        Corner& corner = corners()[m_at];
        double widths[2] = {corner.startWidth, corner.endWidth};
        for (double& width : widths) {
            CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
            input.prompt(ZrString::format(
                rcCoreMsg(&width == widths ? Message::AskStartOfSegment : Message::AskEndOfSegment),
                widths[0]));
            const int status = heard(input.GetDistance(&width));
            if (m_isCancelled)
                return;
            if (status != UDStatus::Value)
                width = widths[0]; // Enter: as wide at its end
        }
        corner.startWidth = widths[0];
        corner.endWidth = widths[1];
        apply();
    }

    const ZrDbObjectId m_id;
    PolylineFrame m_frame;
    PointMarks m_marks;
    std::size_t m_at = 0;
    bool m_isCancelled = false;
};
} // namespace

bool editVertices(ZrDbObjectId polyline)
{
    return VertexEdit(polyline).run();
}
