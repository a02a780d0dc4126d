// BREAK: takes out what lies between two places of an object, or parts it at one.
#include <algorithm>
#include <cmath>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbSpline.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "polylines/polyline_forms.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/trim_commands.h"

namespace
{
constexpr double kSamePlace = 1e-9;

ObjectChange brokenClosed(const ZrDbCurve& curve, double first, double second)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    const bool isOnePlace = std::abs(first - second) < kSamePlace;
    if (isOnePlace && !isPolyline(&curve)) // others have no corner where they could open
        return ObjectChange::refused(Message::ClosedNeedsTwo);
    // A circle loses what lies counter-clockwise from the first place; on other curves the order doesn't
    // matter.
    if (!ZrDbCircle::cast(&curve) && first > second && second > start + kSamePlace)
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
    const bool keepsStart = first - start > kSamePlace, keepsEnd = end - second > kSamePlace;
    if (second - first < kSamePlace && !(keepsStart && keepsEnd))
        return ObjectChange::refused(Message::CantBeBroken);
    ObjectChange change;
    if (keepsStart)
        change.pieces.emplace_back(curve.part(start, first));
    if (keepsEnd)
        change.pieces.emplace_back(curve.part(second, end));
    return change;
}

class BreakCommand
{
public:
    void run()
    {
        if (askObject() && (m_pick.hasPlace || askFirst(Message::AskFirstBreak)))
            while (askSecond() && !breakUp(planned())) {
            }
    }

    void runAtOnePlace()
    {
        if (!askObject())
            return;
        while (askFirst(Message::AskOnlyBreak) &&
               !breakUp(broken(*m_curve, inWorld(m_first), inWorld(m_first)))) {
        }
    }

private:
    // False: it can't be done, and the user is asked again.
    bool breakUp(ObjectChange change) const
    {
        const unsigned refusal = change.refusal;
        return (!refusal && carryOut(m_pick.entry.entity, std::move(change))) ||
               !refuseAndAskAgain(refusal ? refusal : Message::CantBeBroken);
    }

    // Until one is picked that can be broken. False: the command ends.
    bool askObject()
    {
        while (pickCurve(Message::AskToBreak, m_pick, m_curve)) {
            if (m_curve) {
                m_first = m_pick.point;
                setLastInputPoint(m_first);
                return true;
            }
            const ZrDbObjectPointer<ZrDbBlockReference> block(m_pick.entry.entity);
            refuseAnswer(block ? Message::BlocksCantBeBroken : Message::NoCurveThere);
        }
        return false;
    }

    bool askFirst(unsigned question)
    {
        CZrGetUserInput input(static_cast<int>(InputControl::AllowNull | InputControl::ThreeDimensionalPoint),
                              nullptr);
        input.prompt(rcCoreMsg(question));
        const int status = input.GetPoint(m_first.data());
        return status == UDStatus::Value || (status == UDStatus::Null && m_pick.hasPlace);
    }

    // As it would be broken at the pointer.
    bool askSecond()
    {
        constexpr int firstPoint = 1;
        int status = askSecond(m_pick.hasPlace);
        if (status == firstPoint)
            status =
                askFirst(Message::AskFirstBreak) ? askSecond(false) : static_cast<int>(UDStatus::Cancelled);
        return status == UDStatus::Value;
    }

    int askSecond(bool offersFirst)
    {
        PlannedPreview preview(m_pick.entry.entity, [&](ZrDbObjectId, const PlannedPreview::Places& places) {
            return PlannedPreview::Planned{broken(*m_curve, inWorld(m_first), places.front())};
        });
        const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode(LNSEL_NONE));
        prompt(rcCoreMsg(offersFirst ? Message::AskSecondBreak : Message::AskSecondBreakAgain));
        CZrGetUserInput input(static_cast<int>(InputControl::AllowNull | InputControl::ThreeDimensionalPoint |
                                               (offersFirst ? InputControl::MatchKeywords : 0)),
                              offersFirst ? rcCoreMsg(Message::FirstKeyword) : nullptr);
        return input.GetPoint(m_second.data());
    }

    ObjectChange planned() const { return broken(*m_curve, inWorld(m_first), inWorld(m_second)); }

    EntityPick m_pick;
    std::unique_ptr<ZrDbCurve> m_curve;
    ZrGePoint3d m_first, m_second; // local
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
