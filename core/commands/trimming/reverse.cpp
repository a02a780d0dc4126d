// REVERSE: curves keep their shape and run from their end to their start.
#include "application/messages.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "documents/ZrApDocManager.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrRejEntHandler.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/trim_commands.h"

namespace
{
// Others aren't selected while this lives, and the user reads how many there were.
class OnlyWithDirection : public ZrRejectFunction
{
public:
    // Puts itself on the list that belongs to the current document. The list may be null, and then
    // nothing is registered and the selection runs without this rule.
    OnlyWithDirection() : m_rules(reasonsOfApplications(zrDocManagerPtr()->curDocument()))
    {
        if (m_rules)
            m_rules->push_back(this);
    }
    ~OnlyWithDirection() override
    {
        // The list holds a bare pointer to this object, so it has to go before the object does.
        if (m_rules)
            std::erase(*m_rules, this);
    }
    // A copy would not be on the list itself, yet its destructor would take the address of a
    // different object off it.
    OnlyWithDirection(const OnlyWithDirection&) = delete;
    OnlyWithDirection& operator=(const OnlyWithDirection&) = delete;

    bool DoReject(const RejInfo& candidate) const override
    {
        const ZrRxClass* const kind = candidate.id.objectClass();
        return kind && std::ranges::any_of(
                           std::initializer_list<const ZrRxClass*>{
                               ZrDbLine::desc(), ZrDbPolyline::desc(), ZrDb2dPolyline::desc(),
                               ZrDb3dPolyline::desc(), ZrDbSpline::desc()}, // also a helix
                           [&](const ZrRxClass* each) { return kind->isDerivedFrom(each); });
    }
    ZrString getOneEntityString() const override { return rcCoreMsg(Message::OneHasNoDirection); }
    ZrString getMultipleEntitiesString() const override { return rcCoreMsg(Message::SomeHaveNoDirection); }

private:
    // Borrowed, and fixed at construction, so that the destructor takes the entry off the same
    // list even if another document has become current.
    std::vector<const ZrRejectFunction*>* const m_rules;
};
} // namespace

void reverseCommand()
{
    say(Message::SelectToReverse);
    // Declared outside the block because the selection is still needed after the rule has gone.
    EditedObjects objects;
    {
        // The block limits the rule to this one selection. It is also taken off the list when the
        // selection fails and the command returns early.
        const OnlyWithDirection rule;
        if (!objects.select())
            return;
    }
    int count = 0;
    // Each curve is open for writing only during its own pass. One that can't be opened is
    // skipped, and one that refuses to reverse adds 0: of three curves with one refusal, the count
    // is 2.
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(each.entity, ZrDb::kForWrite); curve)
            count += curve->reverseCurve() == Zorv::eOk;
    // The message needs just one success; when nothing was reversed, the command ends without it.
    if (count > 0)
        say(Message::Reversed);
}
