// The arcs of PLINE that aren't told by their ends alone.
#include <cmath>

#include "application/messages.h"
#include "database/ZrDbPolyline.h"
#include "drawing/arc_sweeps.h"
#include "drawing/DrawnPath.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"

namespace
{
class PathArc
{
public:
    explicit PathArc(DrawnPath& path) : m_path(path), m_start(path.last()), m_end(m_start) {}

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

    void add()
    {
        if (isArc())
            m_path.add(m_end, m_bulge);
        else
            refuseAnswer(Message::NoSuchArc);
    }

private:
    bool isArc() const
    {
        constexpr double straight = 1e-12;
        return std::abs(m_bulge) > straight && m_end != m_start;
    }

    // A preview that computes the arc anew from the answer as it would be now.
    template <class Solve> CurveMaker shows(const Solve& solve)
    {
        return [this, solve]() -> std::unique_ptr<ZrDbEntity> {
            solve();
            return isArc() ? m_path.polyline(m_end, m_bulge) : nullptr;
        };
    }

    void turnBy(double sweep) { m_bulge = bulgeAsUserWants(std::tan(withoutTurns(sweep) / 4)); }

    // The last answer counts as the preview took it.
    template <class Solve> bool took(int status, const Solve& solve)
    {
        if (status != UDStatus::Value)
            return false;
        solve();
        return true;
    }

    bool askByAngle()
    {
        enum Option { Centre = 1, Radius };
        double sweep = 0, radius = 0;
        if (askAngle(rcCoreMsg(Message::AskIncludedAngle), sweep, AngleKind::Included, m_start, {}) !=
            UDStatus::Value)
            return false;
        ZrGePoint3d centre;
        const auto toEnd = [&] { turnBy(sweep); };
        const auto round = [&] {
            m_end = placeAfter(m_start, {centre.x, centre.y, m_start.z}, sweep);
            turnBy(sweep);
        };
        const int status = askPoint(rcCoreMsg(Message::AskEndCentreOrRadius), m_end,
                                    rcCoreMsg(Message::CentreOrRadius), shows(toEnd), &m_start);
        if (status == Centre)
            return took(askPoint(rcCoreMsg(Message::AskArcCentre), centre, nullptr, shows(round), &m_start),
                        round);
        if (status == Radius)
            return askDistance(rcCoreMsg(Message::AskArcRadius), radius, nullptr, {}, m_start, Signed::Yes) ==
                       UDStatus::Value &&
                   askChord(radius, sweep);
        return took(status, toEnd);
    }

    // Of radius and angle both are known. Enter: the chord leaves in the direction before it.
    bool askChord(double radius, double sweep)
    {
        double direction = m_path.direction();
        const auto leaving = [&] {
            const ZrGeVector3d way(std::cos(direction), std::sin(direction), 0);
            m_end = m_start + way * std::abs(2 * radius * std::sin(sweep / 2));
            turnBy(sweep);
        };
        const double before = direction;
        const int status =
            askAngle(ZrString::format(rcCoreMsg(Message::AskChordDirection), direction), direction,
                     AngleKind::Direction, m_start, shows(leaving), InputControl::AllowNull);
        if (status == UDStatus::Null)
            direction = before;
        return took(status == UDStatus::Null ? UDStatus::Value : status, leaving);
    }

    bool askByCentre()
    {
        enum Option { Angle = 1, Length };
        ZrGePoint3d centre, sight;
        if (askPoint(rcCoreMsg(Message::AskArcCentre), centre, nullptr, {}, &m_start) != UDStatus::Value)
            return false;
        centre.z = m_start.z;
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
        const int status =
            askPoint(rcCoreMsg(Message::AskArcEndOrAngle), sight, rcCoreMsg(Message::AngleKeywords),
                     shows(toEnd), &centre, PointSizes::Angle);
        if (status == Angle)
            return took(askAngle(rcCoreMsg(Message::AskIncludedAngle), value, AngleKind::Included, centre,
                                 shows(turning)),
                        turning);
        if (status == Length)
            return took(askDistance(rcCoreMsg(Message::AskChord), value, nullptr, shows(overChord), m_start,
                                    Signed::Yes),
                        overChord);
        return took(status, toEnd);
    }

    bool askByDirection()
    {
        double direction = 0;
        if (askAngle(rcCoreMsg(Message::AskArcDirection), direction, AngleKind::Direction, m_start, {}) !=
            UDStatus::Value)
            return false;
        const auto leaving = [&] {
            const double half = std::remainder(angleOf(m_end - m_start) - direction, 2 * M_PI);
            m_bulge = bulgeAsUserWants(std::tan(half / 2));
        };
        return took(askPoint(rcCoreMsg(Message::AskArcEnd), m_end, nullptr, shows(leaving), &m_start),
                    leaving);
    }

    bool askByRadius()
    {
        constexpr int angle = 1;
        double radius = 0, sweep = 0;
        if (askDistance(rcCoreMsg(Message::AskArcRadius), radius, nullptr, {}, m_start, Signed::Yes) !=
            UDStatus::Value)
            return false;
        const auto toEnd = [&] {
            const double chord = std::hypot(m_end.x - m_start.x, m_end.y - m_start.y);
            turnBy(sweepOver(radius < 0 ? -chord : chord, std::abs(radius)));
        };
        const int status = askPoint(rcCoreMsg(Message::AskEndOrIncluded), m_end,
                                    rcCoreMsg(Message::AngleKeywordAlone), shows(toEnd), &m_start);
        if (status == angle)
            return askAngle(rcCoreMsg(Message::AskIncludedAngle), sweep, AngleKind::Included, m_start, {}) ==
                       UDStatus::Value &&
                   askChord(radius, sweep);
        return took(status, toEnd);
    }

    // It already says on which side the arc lies, so Ctrl has nothing to turn over.
    bool askBySecondPoint()
    {
        ZrGePoint3d second;
        if (askPoint(rcCoreMsg(Message::AskSecondOfPathArc), second, nullptr, {}, &m_start) !=
            UDStatus::Value)
            return false;
        const auto through = [&] {
            // The angle under which the chord is seen from the second point is half of what the arc lacks.
            const ZrGeVector3d a = m_start - second, b = m_end - second;
            const double seen = std::atan2(b.x * a.y - b.y * a.x, a.x * b.x + a.y * b.y);
            m_bulge = std::tan(((seen > 0 ? M_PI : -M_PI) - seen) / 2);
        };
        return took(askPoint(rcCoreMsg(Message::AskArcEnd), m_end, nullptr, shows(through), &second),
                    through);
    }

    DrawnPath& m_path;
    const ZrGePoint3d m_start;
    ZrGePoint3d m_end;
    double m_bulge = 0;
};
} // namespace

bool DrawnPath::takeArcOption(int option)
{
    enum Option { Angle = 1, Centre, Close, Direction, Line, Radius, Second, Undo };
    switch (option) {
    case Angle: askArc(ArcBy::Angle); return true;
    case Centre: askArc(ArcBy::Centre); return true;
    case Close: close(); return true;
    case Direction: askArc(ArcBy::Direction); return true;
    case Line: setDrawsArcs(false); return true;
    case Radius: askArc(ArcBy::Radius); return true;
    case Second: askArc(ArcBy::SecondPoint); return true;
    case Undo: undo(); return true;
    default: return false;
    }
}

void DrawnPath::askArc(ArcBy given)
{
    PathArc arc(*this);
    if (arc.ask(given))
        arc.add();
}
