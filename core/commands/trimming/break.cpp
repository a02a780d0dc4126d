// BREAK: takes out what lies between two places of an object, or parts it at one.
#include <algorithm>
#include <array>
#include <cmath>

#include "application/messages.h"
#include "database/local_points.h"
#include "database/object_copies.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTrace.h"
#include "geometry/curves3d.h"
#include "polylines/polyline_forms.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "selection/refused_picks.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/trim_commands.h"

namespace
{
ObjectChange brokenClosed(const ZrDbCurve& curve, double first, double second)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    for (double* const each : {&first, &second}) // it ends where it begins: rounding mustn't decide what goes
        if (isSamePlaceOn(curve, *each, end) || isSamePlaceOn(curve, start, *each))
            *each = start;
    const bool isOnePlace = isSamePlaceOn(curve, first, second);
    if (isOnePlace && !isPolyline(&curve)) // others have no corner where they could open
        return ObjectChange::refused(Message::ClosedNeedsTwo);
    // A circle loses what lies counter-clockwise from the first place; on other curves the order doesn't
    // matter.
    if (!ZrDbCircle::cast(&curve) && first > second && second > start)
        std::swap(first, second);
    ObjectChange change;
    change.pieces.emplace_back(isOnePlace ? curve.part(first, first + end - start)
                                          : partAround(curve, second, first));
    return change;
}

ObjectChange broken(const ZrDbCurve& curve, const ZrGePoint3d& firstPlace, const ZrGePoint3d& secondPlace)
{
    double first = paramSeenNear(curve, firstPlace), second = paramSeenNear(curve, secondPlace);
    if (curve.isClosed())
        return brokenClosed(curve, first, second);
    if (first > second)
        std::swap(first, second);
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // Far from the origin the end of a line is hardly ever met exactly.
    const bool keepsStart = !isSamePlaceOn(curve, start, first),
               keepsEnd = !isSamePlaceOn(curve, second, end);
    if (isSamePlaceOn(curve, first, second) && !(keepsStart && keepsEnd))
        return ObjectChange::refused(Message::CantBeBroken);
    ObjectChange change;
    if (keepsStart)
        change.pieces.emplace_back(curve.part(start, first));
    if (keepsEnd)
        change.pieces.emplace_back(curve.part(second, end));
    return change;
}

// A thick line loses a piece square to neither of its long sides: each is cut next to the places.
ObjectChange broken(const ZrDbTrace& trace, const ZrGePoint3d& firstPlace, const ZrGePoint3d& secondPlace)
{
    ZrGePoint3d corners[4];
    for (int i = 0; i < 4; ++i)
        trace.getVertexAt(i, corners[i]);
    const ZrGeLineSeg3d sides[] = {{corners[0], corners[2]}, {corners[1], corners[3]}};
    const auto cut = [&](const ZrGePoint3d& place) {
        return std::array{sides[0].closestPointTo(place), sides[1].closestPointTo(place)};
    };
    auto low = cut(firstPlace), high = cut(secondPlace);
    if (corners[0].distanceTo(high[0]) < corners[0].distanceTo(low[0]))
        std::swap(low, high);
    const auto piece = [&](const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c,
                           const ZrGePoint3d& d) {
        std::unique_ptr<ZrDbTrace> part(ZrDbTrace::cast(trace.clone()));
        int i = 0;
        for (const ZrGePoint3d& corner : {a, b, c, d})
            part->setVertexAt(i++, corner);
        return part;
    };
    ObjectChange change;
    if (low[0] != corners[0] || low[1] != corners[1])
        change.pieces.push_back(piece(corners[0], corners[1], low[0], low[1]));
    if (high[0] != corners[2] || high[1] != corners[3])
        change.pieces.push_back(piece(high[0], high[1], corners[2], corners[3]));
    return change;
}

class BreakCommand
{
public:
    void run()
    {
        if (askObject() && (m_pick.place || askFirst(Message::AskFirstBreak)))
            while (askSecond() && !breakUp(planned())) {
            }
    }

    void runAtOnePlace()
    {
        if (!askObject())
            return;
        do {
            if (!askFirst(Message::AskOnlyBreak))
                return;
            m_second = m_first;
        } while (!breakUp(planned()));
    }

private:
    // False: it can't be done, and the user is asked again.
    bool breakUp(ObjectChange change) const
    {
        const FailureText refusal = change.refusal;
        return (!refusal && carryOut(m_pick.entry.entity, std::move(change))) ||
               !refuseAndAskAgain(refusal ? refusal : Message::CantBeBroken);
    }

    // Until one is picked that can be broken. False: the command ends.
    bool askObject()
    {
        while (pickCurve(Message::AskToBreak, m_pick, m_curve).isGiven()) {
            m_trace = copyOf<ZrDbTrace>(m_pick.entry.entity);
            if (m_curve || m_trace) {
                m_first = m_pick.place.value_or(LocalPoint());
                if (m_pick.place)
                    setLastPoint(m_first);
                return true;
            }
            refuseAnswer(unlessCompound(m_pick.entry.entity, Message::NoCurveThere));
        }
        return false;
    }

    bool askFirst(unsigned question)
    {
        // Programs choose "First" also where it is asked for anyway.
        const Question place(rcCoreMsg(question), rcCoreOptions(Message::AskSecondBreak));
        Answer answer = askPoint(place, m_first);
        while (answer.is(L"First"))
            answer = askPoint(place, m_first);
        if (answer.isGiven())
            m_first = LocalPoint::fromWorld(meant(m_first));
        return answer.isGiven() || (answer.isNothing() && m_pick.place);
    }

    // As it would be broken at the pointer.
    bool askSecond()
    {
        Answer answer = askSecondPlace(m_pick.place.has_value());
        if (answer.is(L"First") && askFirst(Message::AskFirstBreak))
            answer = askSecondPlace(false);
        return answer.isGiven();
    }

    Answer askSecondPlace(bool offersFirst)
    {
        PlannedPreview preview(m_pick.entry.entity, [&](ZrDbObjectId, const PlannedPreview::Places& places) {
            return PlannedPreview::Planned{brokenUpTo(places.front().point)};
        });
        const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode(LNSEL_NONE));
        return askPoint(offersFirst ? Message::AskSecondBreak : Message::AskSecondBreakAgain, m_second);
    }

    ZrGePoint3d meant(const LocalPoint& given) const
    {
        return m_curve ? placeMeantOn(*m_curve, inWorld(given)) : inWorld(given);
    }

    ObjectChange planned() const { return brokenUpTo(meant(m_second)); }
    ObjectChange brokenUpTo(const ZrGePoint3d& second) const
    {
        const ZrGePoint3d first = inWorld(m_first);
        return (m_trace ? broken(*m_trace, first, second) : broken(*m_curve, first, second))
            .unlessImpossible(Message::CantBeBroken);
    }

    EntityPick m_pick;
    std::unique_ptr<ZrDbCurve> m_curve; // one of the two
    std::unique_ptr<ZrDbTrace> m_trace;
    LocalPoint m_first, m_second;
};
} // namespace

void breakCmd()
{
    BreakCommand().run();
}

void breakAtPointCmd()
{
    BreakCommand().runAtOnePlace();
}
