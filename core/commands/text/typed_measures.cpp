/*
 * Notes what dimensions with typed text measured before a command opened them, and in the end
 * counts those whose measurement has moved. Between begin() and end() it is a reactor of the
 * drawing that was current at the beginning. If that drawing goes first, goodbye() drops pointer
 * and measurements, and end() finds nothing to detach from or to compare.
 */
#include "text/typed_measures.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "text/message_names.h"
#include "variables/system_variables.h"

// Its text follows the constraint that it shows.
static bool showsConstraint(const ZrDbDimension& dimension)
{
    return !ZrDbAssocDimDependencyBodyBase::getFromEntity(&dimension).isNull();
}

void TypedMeasures::begin()
{
    // A run that nobody has ended is dropped without a word, so that the reactor is never added
    // twice.
    end(false);
    if (!curDwg)
        return;
    m_drawing = curDwg;
    m_firstHandle = curDwg->imp()->handseed();
    m_drawing->addReactor(this);
}

void TypedMeasures::objectOpenedForModify(const ZrDbDatabase*, const ZrDbObject* object)
{
    const auto* const dimension = ZrDbDimension::cast(object);
    // Handles from the seed on belong to what the command adds. Of several openings the first one
    // counts, as try_emplace keeps what is there.
    if (dimension && dimension->hasTypedValue() &&
        static_cast<ZrDbStub*>(dimension->objectId())->handle < m_firstHandle)
        m_before.try_emplace(dimension->objectId(), dimension->measurement());
}

void TypedMeasures::goodbye(const ZrDbDatabase*)
{
    m_drawing = nullptr;
    m_before.clear();
}

void TypedMeasures::end(bool tells)
{
    // Both members are emptied before the first return, so the next run starts clean.
    const std::map<ZrDbObjectId, double> before = std::exchange(m_before, {});
    if (ZrDbDatabase* const drawing = std::exchange(m_drawing, nullptr))
        drawing->removeReactor(this);
    if (!tells || getSysVarInt(L"EXPERT"))
        return;
    const auto hasChanged = [](const auto& each) {
        // A share of the old measurement: 200 has to change by more than 2e-7.
        constexpr double rounding = 1e-9;
        const ZrDbObjectPointer<ZrDbDimension> dimension(each.first);
        return dimension && dimension->hasTypedValue() && !showsConstraint(*dimension) &&
               std::abs(dimension->measurement() - each.second) > rounding * std::abs(each.second);
    };
    if (const auto changed = std::ranges::count_if(before, hasChanged))
        sayLoss(Message::TypedTextsStay, static_cast<int>(changed));
}
