// The arcs of PLINE that aren't told by their ends alone.
#include <cmath>
#include <utility>

#include "database/ZrDbPolyline.h"
#include "drawing/arc_sweeps.h"
#include "drawing/DrawnPath.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "drawing/private/tangent_circles.h"
#include "questions/questions.h"
#include "snapping/waiting_snaps.h"
#include "transients/ShownMeanwhile.h"

namespace
{
// Asks for the arc options of a polyline and turns each answer into an end point and a bulge, the
// tangent of a quarter of the swept angle. DrawnPath::takeOption picks the option and askArc
// builds one PathArc for it, which starts at the path's last point. Each way of asking writes its
// formula as a lambda that sets the end, the bulge or both; the preview runs it while the user
// points, and took runs it once more on the answer. The path itself changes only in add, after all
// questions were answered. While arcs are drawn without an option, askNext finds the end instead.
class PathArc
{
public:
    explicit PathArc(DrawnPath& path) : m_path(path), m_start(path.last()), m_end(m_start) {}

    // True when each question was answered, so that m_end and m_bulge hold the result. A cancelled
    // question gives false, and the path stays as it was.
    bool ask(DrawnPath::ArcBy given)
    {
        switch (given) {
        case DrawnPath::ArcBy::Angle: return askByAngle();
        case DrawnPath::ArcBy::Centre: return askByCentre();
        case DrawnPath::ArcBy::Direction: return askByDirection();
        case DrawnPath::ArcBy::Radius: return askByRadius();
        case DrawnPath::ArcBy::SecondPoint: return askBySecondPoint();
        }
        return false;
    }

    // Only after ask has returned true. The answers may still describe no arc, such as three
    // points in a row, and that is refused here.
    void add()
    {
        if (isArc())
            m_path.add(m_end, m_bulge);
        else
            refuseAnswer(Message::NoSuchArc);
    }

private:
    // A bulge that is not a number fails the comparison as well, so a formula without a solution
    // counts as no arc.
    bool isArc() const
    {
        constexpr double straight = 1e-12;
        return std::abs(m_bulge) > straight && m_end != m_start;
    }

    // A preview that computes the arc anew from the answer as it would be now.
    template <class Solve> CurveMaker shows(const Solve& solve)
    {
        // The copy of solve still refers to local variables of the method that asks, so the
        // preview must not outlive that method's question.
        return [this, solve]() -> std::unique_ptr<ZrDbEntity> {
            solve();
            return isArc() ? m_path.polyline(m_end, m_bulge) : nullptr;
        };
    }

    // The sweep is in radians. Half a circle gives tan(45°) = 1, a quarter tan(22.5°) = 0.414, and
    // a negative sweep a negative bulge.
    void turnBy(double sweep) { m_bulge = bulgeAsUserWants(std::tan(withoutTurns(sweep) / 4)); }

    // The last answer counts as the preview took it.
    template <class Solve> bool took(const Answer& answer, const Solve& solve)
    {
        if (!answer.isGiven())
            return false;
        // The preview may have run last for another point, or not at all, so the members are
        // computed again from the answer itself.
        solve();
        return true;
    }

    // The angle comes first, then the end, the centre or the radius settles the rest. The end is
    // asked straight into m_end, so toEnd has only the bulge to find.
    bool askByAngle()
    {
        double sweep = 0, radius = 0;
        if (!askIncludedAngle(Message::AskIncludedAngle, sweep, {.from = m_start}).isGiven())
            return false;
        LocalPoint centre;
        const auto toEnd = [&] { turnBy(sweep); };
        const auto round = [&] {
            // The start turned about the centre by the sweep is the end. The centre takes the
            // start's height, or the arc would leave the plane.
            m_end = placeAfter(m_start, {centre.x, centre.y, m_start.z}, sweep);
            turnBy(sweep);
        };
        const Answer answer = askPoint(Message::AskEndCentreOrRadius, m_end,
                                       {.from = m_start, .preview = shows(toEnd), .leavesPlane = false});
        if (answer.is(L"CEnter"))
            return took(askPoint(Message::AskArcCentre, centre,
                                 {.from = m_start, .preview = shows(round), .leavesPlane = false}),
                        round);
        if (answer.is(L"Radius"))
            return askRadius(radius) && askChord(radius, sweep);
        return took(answer, toEnd);
    }

    // A negative radius is let through: askByRadius reads its sign, while askChord uses the size
    // alone.
    bool askRadius(double& radius) const
    {
        return askDistance(Message::AskArcRadius, radius,
                           {.notZero = true, .from = m_start, .lies = LengthLies::InPlane})
            .isGiven();
    }

    // Of radius and angle both are known. Enter: the chord leaves in the direction before it.
    bool askChord(double radius, double sweep)
    {
        double direction = m_path.direction();
        const auto leaving = [&] {
            // The chord of an arc is 2 r sin(sweep / 2): radius 5 and 90° give 7.07. The absolute
            // value keeps a negative radius or sweep from turning the chord round; the bulge alone
            // carries the side.
            m_end = m_start + directionAt(direction) * std::abs(2 * radius * std::sin(sweep / 2));
            turnBy(sweep);
        };
        return took(askAngle(Message::AskChordDirection, direction,
                             {.kind = AngleKind::Direction,
                              .byDefault = direction,
                              .from = m_start,
                              .preview = shows(leaving)}),
                    leaving);
    }

    // Start and centre fix the circle, so the other answers only have to give the sweep. The point
    // that is asked for next need not lie on the circle: it only tells the direction from the
    // centre.
    bool askByCentre()
    {
        LocalPoint centre, sight;
        if (!askPoint(Message::AskArcCentre, centre, {.from = m_start, .leavesPlane = false}).isGiven())
            return false;
        centre.z = m_start.z;
        // Holds the included angle or the chord's length, whichever option is chosen; turning and
        // overChord read it differently.
        double value = 0;
        const auto turn = [&](double sweep) {
            m_end = placeAfter(m_start, centre, sweep);
            turnBy(sweep);
        };
        const auto toEnd = [&] { turn(sweepTo(m_start, centre, sight)); };
        const auto turning = [&] { turn(value); };
        const auto overChord = [&] {
            turn(sweepOver(value, std::hypot(m_start.x - centre.x, m_start.y - centre.y)));
        };
        const Answer answer = askPoint(
            Message::AskArcEndOrAngle, sight,
            {.from = centre, .preview = shows(toEnd), .sizes = PointSizes::Angle, .leavesPlane = false});
        if (answer.is(L"Angle"))
            return took(askIncludedAngle(Message::AskIncludedAngle, value,
                                         {.from = centre, .preview = shows(turning)}),
                        turning);
        if (answer.is(L"Length"))
            return took(askDistance(Message::AskChord, value,
                                    {.notZero = true,
                                     .from = m_start,
                                     .preview = shows(overChord),
                                     .lies = LengthLies::InPlane}),
                        overChord);
        return took(answer, toEnd);
    }

    // The direction is that of the arc where it leaves the start.
    bool askByDirection()
    {
        double direction = 0;
        if (!askAngle(Message::AskArcDirection, direction, {.kind = AngleKind::Direction, .from = m_start})
                 .isGiven())
            return false;
        const auto leaving = [&] {
            // Between tangent and chord lies half the sweep, so half of this again is the quarter
            // that a bulge needs. The remainder takes the short way round: a chord at 10° and a
            // direction of 350° give 20°, not -340°.
            const double half = std::remainder(angleOf(m_end - m_start) - direction, 2 * M_PI);
            m_bulge = bulgeAsUserWants(std::tan(half / 2));
        };
        return askEnd(m_start, Touched::leaving(m_start, direction), leaving);
    }

    bool askByRadius()
    {
        double radius = 0, sweep = 0;
        if (!askRadius(radius))
            return false;
        const auto toEnd = [&] {
            const double chord = std::hypot(m_end.x - m_start.x, m_end.y - m_start.y);
            // The radius hands its sign to the chord, since sweepOver takes the circle's size as a
            // positive number.
            turnBy(sweepOver(radius < 0 ? -chord : chord, std::abs(radius)));
        };
        const Answer answer = askPoint(Message::AskEndOrIncluded, m_end,
                                       {.from = m_start, .preview = shows(toEnd), .leavesPlane = false});
        if (answer.is(L"Angle"))
            return askIncludedAngle(Message::AskIncludedAngle, sweep, {.from = m_start}).isGiven() &&
                   askChord(radius, sweep);
        return took(answer, toEnd);
    }

    // It already says on which side the arc lies, so Ctrl has nothing to turn over.
    bool askBySecondPoint()
    {
        LocalPoint second;
        if (!askPoint(Message::AskSecondOfPathArc, second, {.from = m_start, .leavesPlane = false}).isGiven())
            return false;
        const auto through = [&] {
            // The angle under which the chord is seen from the second point is half of what the arc lacks.
            const LocalVector a = m_start - second, b = m_end - second;
            // Positive or negative tells the side. From (0,0) through (1,-1) to (2,0) the chord is
            // seen under 90°, so the bulge is tan((180° - 90°) / 2) = 1, half a circle. A second
            // point on the chord sees 180° and gives 0, which isArc rejects.
            const double seen = std::atan2(b.x * a.y - b.y * a.x, a.x * b.x + a.y * b.y);
            m_bulge = std::tan(((seen > 0 ? M_PI : -M_PI) - seen) / 2);
        };
        return askEnd(second, Touched::through(second), through);
    }

    // Where it touches a curve, or meets it squarely, what else is known of the arc decides.
    template <class Solve> bool askEnd(const LocalPoint& from, const Touched& known, const Solve& bend)
    {
        LocalPoint picked;
        // The picked point is kept apart from m_end, because the arc may end elsewhere on the
        // curve that was picked. The end has to be set before bend, which reads it.
        const auto solve = [&] {
            const auto end = endOfArc(Touched::through(m_start), known, picked);
            m_end = end.value_or(m_start); // then there is no such arc
            bend();
        };
        const OpenEndsAllowed allowed(ArcEndsMayWait);
        return took(askPoint(Message::AskArcEnd, picked,
                             {.from = from, .preview = shows(solve), .leavesPlane = false}),
                    solve);
    }

    DrawnPath& m_path;
    const LocalPoint m_start;
    LocalPoint m_end;
    double m_bulge = 0;
};
} // namespace

// While arcs are drawn, each goes on in the direction in which the path arrives at its last point.
Answer DrawnPath::askNext(const Question& question, LocalPoint& point, PointWishes wishes) const
{
    wishes.from = last();
    if (!m_drawsArcs)
        return askPoint(question, point, wishes);
    LocalPoint picked = point;
    const auto find = [&] {
        const auto end = endOfArc(Touched::through(last()), Touched::leaving(last(), direction()), picked);
        point = end.value_or(last());
        return end.has_value();
    };
    // The caller's preview draws up to point, so find has to move point there first. The old
    // preview is copied into the lambda before the new one replaces it.
    wishes.preview = [find, shown = wishes.preview] { return find() ? shown() : nullptr; };
    const OpenEndsAllowed allowed(ArcEndsMayWait);
    for (;;) {
        const Answer answer = askPoint(question, picked, wishes);
        // Options and cancelling go straight back. For a point, find also writes the arc's end
        // into the caller's variable; without an arc the question comes again.
        if (!answer.isGiven() || find())
            return answer;
        refuseAnswer(Message::NoSuchArc);
    }
}

bool DrawnPath::isOpen(const OpenEnd& start) const
{
    // Only the first line can still adapt to the curve it starts on; with a second vertex the
    // start is settled.
    return start.curve && m_vertices.size() == 1 && !m_drawsArcs;
}

Answer DrawnPath::askNextFrom(const OpenEnd& start, const Question& question, LocalPoint& point,
                              const CurveMaker& preview)
{
    return askLineFrom(start, question, m_vertices.front().point, point, preview);
}

// True when the option was one of the path's own, even if its questions were then cancelled.
bool DrawnPath::takeOption(const Answer& answer)
{
    constexpr std::pair<const wchar_t*, ArcBy> arcs[] = {{L"Angle", ArcBy::Angle},
                                                         {L"CEnter", ArcBy::Centre},
                                                         {L"Direction", ArcBy::Direction},
                                                         {L"Radius", ArcBy::Radius},
                                                         {L"Second", ArcBy::SecondPoint}};
    for (const auto& [option, by] : arcs)
        if (answer.is(option)) {
            askArc(by);
            return true;
        }
    if (answer.is(L"Arc") || answer.is(L"Line"))
        setDrawsArcs(answer.is(L"Arc"));
    else if (answer.is(L"Close") || answer.is(L"CLose"))
        close();
    else if (answer.is(L"Length"))
        askLength();
    else if (answer.is(L"Undo"))
        undo();
    else
        return false;
    return true;
}

void DrawnPath::askArc(ArcBy given)
{
    // Shows the path so far until the arc has been added or given up.
    const ShownMeanwhile soFar(polyline());
    PathArc arc(*this);
    if (arc.ask(given))
        arc.add();
}
