// PEDIT, Edit vertex: a mark shows the vertex that the options are about. Fitted curves follow at once.
#include <algorithm>
#include <cmath>
#include <optional>

#include "database/coordinates.h"
#include "database/heirs.h"
#include "database/object_copies.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "polylines/message_names.h"
#include "polylines/polyline_edit.h"
#include "polylines/polyline_forms.h"
#include "polylines/private/PolylineFrame.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/meant_places.h"
#include "throat/CommandSourceObject.h"
#include "transients/PointMarks.h"

namespace
{
using Corner = PolylineFrame::Corner;

// Keeps the corners in m_frame as the working state and m_at as the index of the marked one. An
// option changes the corners and calls apply(), which writes them to the polyline; the loop in
// run() then sets the mark anew. Every answer goes through heard(), so a cancel inside an option
// also ends the loop.
class VertexEdit
{
public:
    explicit VertexEdit(ZrDbObjectId polyline) : m_id(polyline), m_frame(*copyOf<ZrDbCurve>(polyline)) {}

    // Next and Previous are handled by follow(), which comes last because its false means that the
    // answer was none of the options and the editing is over. That counts as success unless the
    // user cancelled. `isForward` lives outside the answers so that Enter repeats the last
    // direction.
    bool run()
    {
        for (bool isForward = true; !m_isCancelled;) {
            mark();
            const Answer answer = askStep(Message::AskVertexEdit, isForward);
            if (answer.is(L"Break"))
                breakUp();
            else if (answer.is(L"Insert"))
                place(Message::AskNewVertex, true);
            else if (answer.is(L"Move"))
                place(Message::AskVertexPlace, false);
            else if (answer.is(L"Straighten"))
                straighten();
            else if (answer.is(L"Tangent"))
                m_frame.isFlat() ? setDirection() : refuseAnswer(Message::OnlyFlatHaveThat);
            else if (answer.is(L"Width"))
                m_frame.isFlat() ? setWidths() : refuseAnswer(Message::OnlyFlatHaveThat);
            else if (!follow(answer, isForward))
                return !m_isCancelled;
        }
        return false;
    }

private:
    struct Range {
        std::size_t from, to;
    };

    // Once set, the flag stays set. The reference handed back is the argument itself, so with a
    // temporary it must be used or copied within the same expression, as the callers do.
    const Answer& heard(const Answer& answer)
    {
        m_isCancelled |= answer.isCancelled();
        return answer;
    }

    // Enter goes on in the same direction.
    Answer askStep(unsigned question, bool isForward)
    {
        return heard(askWord(question, {.byDefault = isForward ? L"Next" : L"Previous"}));
    }

    // False: it is neither Next nor Previous.
    bool follow(const Answer& answer, bool& isForward)
    {
        isForward = answer.is(L"Next");
        if (!isForward && !answer.is(L"Previous"))
            return false;
        step(isForward ? 1 : -1);
        return true;
    }

    std::vector<Corner>& corners() { return m_frame.corners; }

    // Takes a fresh copy of the polyline every time, because the frame supplies corners and the
    // copy everything else. If there is no copy, the polyline stays as it is.
    void apply() const
    {
        if (const auto before = copyOf<ZrDbCurve>(m_id))
            reshape(m_id, *m_frame.applied(*before));
    }

    ZrGeMatrix3d planeToWorld() const { return ZrGeMatrix3d::planeToWorld(m_frame.normal()); }

    void mark()
    {
        // The direction is stored as an angle in the polyline's plane, so it is turned into a
        // vector there and then brought into the world. Without a direction the mark shows the
        // place alone.
        const Corner& corner = corners()[m_at];
        std::optional<ZrGeVector3d> direction;
        if (corner.direction)
            direction =
                planeToWorld() * ZrGeVector3d(std::cos(*corner.direction), std::sin(*corner.direction), 0);
        m_marks.mark({corner.place}, 0, false, direction);
    }

    void setDirection()
    {
        // A direction needs the form with separate vertices, which the border of a viewport may
        // not take. Asked before the question, so that the user doesn't answer in vain.
        if (keepsForm(m_id))
            return;
        const LocalPoint from = LocalPoint::fromWorld(corners()[m_at].place);
        double angle = 0;
        if (!heard(askAngle(Message::AskTangent, angle, {.kind = AngleKind::Direction, .from = from}))
                 .isGiven())
            return;
        // The user's angle is measured in local coordinates and the corner's in the plane of the
        // polyline. The way from one to the other leads through a world vector, the reverse of
        // what mark() does.
        const ZrGeVector3d direction = inWorld(LocalVector(std::cos(angle), std::sin(angle), 0));
        corners()[m_at].direction = angleOf(planeToWorld().inverse() * direction);
        apply();
    }

    // Stops at the first and the last vertex, also of a closed polyline.
    void step(int by)
    {
        // Computed with signed numbers: a step back from 0 gives -1, which is clamped to 0, where
        // an unsigned index would wrap round.
        const auto last = static_cast<int>(corners().size()) - 1;
        m_at = static_cast<std::size_t>(std::clamp(static_cast<int>(m_at) + by, 0, last));
    }

    // From the marked vertex to another one.
    std::optional<Range> askRange()
    {
        // The start stays fixed while follow() moves m_at, and Go puts the two in order, so a walk
        // backwards from 4 to 1 gives 1 to 4. Any other answer gives no range, but the mark stays
        // where the walk has taken it.
        const std::size_t start = m_at;
        for (bool isForward = true;;) {
            mark();
            const Answer answer = askStep(Message::AskRange, isForward);
            if (answer.is(L"Go"))
                return Range{std::min(start, m_at), std::max(start, m_at)};
            if (!follow(answer, isForward))
                return {};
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
        // Both ends of the range on the first vertex, or both on the last, would cut nothing. This
        // is measured before a closed polyline gets its extra corner below.
        const bool isAtEnd = range->to == 0 || range->from + 1 == all.size();
        // Repeating the first corner at the end turns the closing segment into an ordinary one, so
        // that it survives the opening.
        if (m_frame.isClosed)
            all.push_back(Corner(all.front()));
        // The vertices at both ends of the range stay. Of five open corners, 1 to 3 leaves 0, 1
        // and 3, 4; the range 2 to 2 splits at that vertex, which then belongs to both parts. A
        // part with one corner has no segment and is dropped.
        const std::vector<Corner> before(all.begin(), at(range->from + 1)), after(at(range->to), all.end());
        const bool hasBefore = before.size() > 1, hasAfter = after.size() > 1;
        if (isAtEnd || (!hasBefore && !hasAfter))
            return refuseAnswer(Message::NothingWouldBeLeft);
        // The second part is added as a new object before the frame changes, so a failure here
        // leaves the polyline and the working state as they were. `whole` is released at the end
        // of this block, before apply() reshapes the same polyline.
        if (hasBefore && hasAfter) {
            PolylineFrame rest = m_frame;
            rest.isClosed = false;
            rest.corners = after;
            const CommandSourceObject source(m_id);
            const ZrDbObjectPointer<ZrDbCurve> whole(m_id);
            if (!whole || !addHeirOf(*whole, rest.applied(*whole)))
                return;
        }
        m_frame.isClosed = false;
        corners() = hasBefore ? before : after;
        // The mark stays on the last corner of the first part; if only the second part is left, it
        // goes to that part's beginning.
        m_at = hasBefore ? range->from : 0;
        apply();
    }

    void straighten()
    {
        const std::optional<Range> range = askRange();
        if (!range)
            return;
        // The segment from the first vertex of the range loses its arc and the vertices between
        // go: with 1 to 4, corners 2 and 3 are erased and 4 becomes 2. If both ends are the same
        // vertex, just the segment that begins there gets straight.
        m_at = range->from;
        corners()[m_at].bulge = 0;
        if (range->to > range->from + 1)
            corners().erase(corners().begin() + static_cast<std::ptrdiff_t>(range->from) + 1,
                            corners().begin() + static_cast<std::ptrdiff_t>(range->to));
        apply();
    }

    // The marked vertex, or a new one after it; that one isn't marked.
    void place(unsigned question, bool isNew)
    {
        LocalPoint local;
        const ZrGePoint3d marked = corners()[m_at].place;
        const ClickedHeight height = m_frame.isFlat() ? ClickedHeight::OfClick : ClickedHeight::OfFromIfFree;
        if (!heard(askPoint(question, local, {.from = LocalPoint::fromWorld(marked), .height = height}))
                 .isGiven())
            return;
        // A flat polyline must stay in its plane, so the answer is brought into the plane through
        // the marked vertex; one in space takes the point as given.
        const ZrGePoint3d place =
            m_frame.isFlat() ? seenIn(ZrGePlane(marked, m_frame.normal()), inWorld(local)) : inWorld(local);
        if (isNew) {
            // The new corner begins as wide as the marked segment ends and keeps that width up to
            // the next vertex, so there is no jump at the new place.
            const double width = corners()[m_at].endWidth;
            corners()[m_at].bulge = 0; // an arc to the next one has no place any more
            corners().insert(corners().begin() + static_cast<std::ptrdiff_t>(m_at) + 1,
                             {place, 0, width, width, {}});
        } else {
            corners()[m_at].place = place;
        }
        apply();
    }

    void setWidths()
    {
        Corner& corner = corners()[m_at];
        // Both answers are collected here first, so a cancel at the second question leaves the
        // corner untouched. The default for the end is the start just given: from widths 2 and 5,
        // an answer of 3 makes the second question offer 3, not 5.
        double widths[2] = {corner.startWidth, corner.endWidth};
        for (double& width : widths) { // Enter: as wide at its end
            const unsigned question =
                &width == widths ? Message::AskStartOfSegment : Message::AskEndOfSegment;
            if (!heard(askDistance(question, width, {.byDefault = widths[0], .notNegative = true})).isGiven())
                return;
        }
        corner.startWidth = widths[0];
        corner.endWidth = widths[1];
        apply();
    }

    const ZrDbObjectId m_id;
    PolylineFrame m_frame;
    PointMarks m_marks;
    // An index into corners(); whatever shortens that list has to set it again, as breakUp() and
    // straighten() do.
    std::size_t m_at = 0;
    bool m_isCancelled = false;
};
} // namespace

bool editVertices(ZrDbObjectId polyline)
{
    return VertexEdit(polyline).run();
}
