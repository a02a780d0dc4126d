// PEDIT, Edit vertex: a mark shows the vertex that the options are about.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "polylines/message_names.h"
#include "polylines/polyline_edit.h"
#include "regeneration/append.h"
#include "transients/PointMarks.h"

namespace
{
struct Corner {
    ZrGePoint2d point;
    double bulge = 0, startWidth = 0, endWidth = 0; // of the segment that begins here
    std::optional<double> direction;                // in which a fitted curve passes; an angle in the plane
};
using Corners = std::vector<Corner>;

Corners cornersOf(const ZrDbPolyline& polyline)
{
    Corners corners(polyline.numVerts());
    for (unsigned i = 0; i < polyline.numVerts(); ++i) {
        Corner& corner = corners[i];
        polyline.getPointAt(i, corner.point);
        polyline.getBulgeAt(i, corner.bulge);
        polyline.getWidthsAt(i, corner.startWidth, corner.endWidth);
    }
    return corners;
}

void setCorners(ZrDbPolyline& polyline, const Corners& corners)
{
    polyline.reset(true, 0);
    for (const Corner& corner : corners)
        polyline.addVertexAt(polyline.numVerts(), corner.point, corner.bulge, corner.startWidth,
                             corner.endWidth);
}

using Directions = std::vector<std::optional<double>>;

template <class Edit> void forEachVertex(ZrDbObjectId id, const Edit& edit)
{
    const ZrDbObjectPointer<ZrDb2dPolyline> polyline(id, ZrDb::kForWrite);
    if (!polyline)
        return;
    const std::unique_ptr<ZrDbObjectIterator> walk(polyline->vertexIterator());
    for (; !walk->done(); walk->step())
        if (const ZrDbObjectPointer<ZrDb2dVertex> vertex(walk->objectId(), ZrDb::kForWrite); vertex)
            edit(*vertex);
}

Directions directionsOf(const Corners& corners)
{
    Directions directions;
    for (const Corner& corner : corners)
        directions.push_back(corner.direction);
    return directions;
}

Directions takeDirections(ZrDbObjectId id)
{
    Directions directions;
    forEachVertex(id, [&](ZrDb2dVertex& vertex) {
        directions.push_back(vertex.hasTangent() ? std::optional(vertex.tangent()) : std::nullopt);
        vertex.dropTangent();
    });
    return directions;
}

void giveDirections(ZrDbObjectId id, const Directions& directions)
{
    auto next = directions.begin();
    forEachVertex(id, [&](ZrDb2dVertex& vertex) {
        if (next == directions.end())
            return;
        if (const std::optional<double> direction = *next++; direction) {
            vertex.setTangent(*direction);
            vertex.useTangent();
        }
    });
}

// Changes the light form. One with vertices of its own, which alone know directions, is made light meanwhile.
class VertexEdit
{
public:
    explicit VertexEdit(ZrDbObjectId polyline)
        : m_id(polyline), m_directions(takeDirections(polyline)), m_wasHeavy(makeLight(polyline))
    {
        m_directions.resize(corners().size());
    }
    ~VertexEdit() { finish(m_id, m_directions); }
    VertexEdit(const VertexEdit&) = delete;
    VertexEdit& operator=(const VertexEdit&) = delete;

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
            case Tangent: setDirection(); break;
            case Width: setWidths(); break;
            default: return !m_isCancelled;
            }
        }
        return false;
    }

private:
    struct Range {
        std::size_t from, to;
    };

    void finish(ZrDbObjectId id, const Directions& directions) const
    {
        const bool hasAny =
            std::ranges::any_of(directions, [](const auto& each) { return each.has_value(); });
        if ((m_wasHeavy || hasAny) && makeHeavy(id))
            giveDirections(id, directions);
    }

    int heard(int status)
    {
        m_isCancelled |= status == UDStatus::Cancelled;
        return status;
    }

    int ask(unsigned question, unsigned keywords) { return heard(askKeyword(question, keywords)); }

    Corners corners() const
    {
        const ZrDbObjectPointer<ZrDbPolyline> polyline(m_id);
        return polyline ? cornersOf(*polyline) : Corners();
    }

    template <class Edit> void change(const Edit& edit) const
    {
        if (const ZrDbObjectPointer<ZrDbPolyline> polyline(m_id, ZrDb::kForWrite); polyline)
            edit(*polyline);
    }

    ZrGePoint3d inSpace(std::size_t vertex) const
    {
        ZrGePoint3d point;
        if (const ZrDbObjectPointer<ZrDbPolyline> polyline(m_id); polyline)
            polyline->getPointAt(static_cast<unsigned>(vertex), point);
        return point;
    }

    ZrGeMatrix3d planeToWorld() const
    {
        const ZrDbObjectPointer<ZrDbPolyline> polyline(m_id);
        return polyline ? ZrGeMatrix3d::planeToWorld(polyline->normal()) : ZrGeMatrix3d();
    }

    void mark()
    {
        std::optional<ZrGeVector3d> direction;
        if (m_at < m_directions.size() && m_directions[m_at])
            direction = planeToWorld() *
                        ZrGeVector3d(std::cos(*m_directions[m_at]), std::sin(*m_directions[m_at]), 0);
        m_marks.mark({inSpace(m_at)}, 0, false, direction);
    }

    void setDirection()
    {
        if (keepsForm(m_id))
            return;
        ZrGePoint3d from = inSpace(m_at);
        cvwtl(from.data(), from.data());
        double angle = 0;
        if (heard(askAngle(rcCoreMsg(Message::AskTangent), angle, AngleKind::Direction, from, {})) !=
            UDStatus::Value)
            return;
        ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
        cvutwv(direction.data(), direction.data());
        m_directions[m_at] = angleOf(planeToWorld().inverse() * direction);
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
        change([&](ZrDbPolyline& polyline) {
            Corners all = cornersOf(polyline);
            for (std::size_t i = 0; i < all.size(); ++i)
                all[i].direction = m_directions[i];
            const auto at = [&](std::size_t i) { return all.begin() + static_cast<std::ptrdiff_t>(i); };
            const bool isAtEnd = range->to == 0 || range->from + 1 == all.size();
            if (polyline.isClosed())
                all.push_back(all.front());
            const Corners before(all.begin(), at(range->from + 1)), after(at(range->to), all.end());
            const bool hasBefore = before.size() > 1, hasAfter = after.size() > 1;
            if (isAtEnd || (!hasBefore && !hasAfter)) {
                CZrCoreInput().badinput(rcCoreMsg(Message::NothingWouldBeLeft), false);
                return;
            }
            polyline.setClosed(false);
            if (hasBefore && hasAfter) {
                std::unique_ptr<ZrDbPolyline> rest(ZrDbPolyline::cast(polyline.clone()));
                setCorners(*rest, after);
                if (ZrDbPolyline* const made = rest.release(); apndrZrDbEntity(made) == Zorv::eOk)
                    finish(made->objectId(), directionsOf(after));
            }
            setCorners(polyline, hasBefore ? before : after);
            m_directions = directionsOf(hasBefore ? before : after);
            m_at = hasBefore ? range->from : 0;
        });
    }

    void straighten()
    {
        const std::optional<Range> range = askRange();
        if (!range)
            return;
        m_at = range->from;
        if (range->to > range->from + 1)
            m_directions.erase(m_directions.begin() + static_cast<std::ptrdiff_t>(range->from) + 1,
                               m_directions.begin() + static_cast<std::ptrdiff_t>(range->to));
        change([&](ZrDbPolyline& polyline) {
            polyline.setBulgeAt(static_cast<unsigned>(range->from), 0);
            for (std::size_t i = range->from + 1; i < range->to; ++i)
                polyline.removeVertexAt(static_cast<unsigned>(range->from) + 1);
        });
    }

    // The marked vertex, or a new one after it.
    void place(unsigned question, bool isNew)
    {
        ZrGePoint3d from = inSpace(m_at), local;
        cvwtl(from.data(), from.data());
        if (heard(askPoint(rcCoreMsg(question), local, nullptr, {}, &from)) != UDStatus::Value)
            return;
        change([&](ZrDbPolyline& polyline) {
            const ZrGePoint3d flat = ZrGeMatrix3d::planeToWorld(polyline.normal()).inverse() * inWorld(local);
            const auto index = static_cast<unsigned>(m_at);
            if (!isNew) {
                polyline.setPointAt(index, {flat.x, flat.y});
                return;
            }
            double start = 0, end = 0;
            polyline.getWidthsAt(index, start, end);
            polyline.addVertexAt(index + 1, {flat.x, flat.y}, 0, end, end);
            ++m_at;
            m_directions.insert(m_directions.begin() + static_cast<std::ptrdiff_t>(m_at), std::nullopt);
        });
    }

    void setWidths()
    {
        double widths[2] = {};
        const auto index = static_cast<unsigned>(m_at);
        change([&](ZrDbPolyline& polyline) { polyline.getWidthsAt(index, widths[0], widths[1]); });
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
        change([&](ZrDbPolyline& polyline) {
            Corners all = cornersOf(polyline);
            all[m_at].startWidth = widths[0];
            all[m_at].endWidth = widths[1];
            setCorners(polyline, all);
        });
    }

    const ZrDbObjectId m_id;
    Directions m_directions; // of the vertices
    const bool m_wasHeavy;
    PointMarks m_marks;
    std::size_t m_at = 0;
    bool m_isCancelled = false;
};
} // namespace

bool editVertices(ZrDbObjectId polyline)
{
    return VertexEdit(polyline).run();
}
