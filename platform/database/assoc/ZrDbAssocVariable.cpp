/*
 * Gives parameters a name, an expression and the value last calculated from it. Setting an
 * expression leaves that value alone until evaluate runs zrdbValidateExpression, which finds other
 * variables by name in the same network and takes their stored values; connect declares those
 * variables as dependencies. What the user types goes through
 * zrdbSetAssocVariableNameAndExpression: it is split, checked, applied and evaluated, and the
 * former expression returns when the evaluation fails.
 */
#include "database/ZrDbAssocVariable.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <vector>

#include "database/assoc/action_data.h"
#include "database/entity/setters.h"
#include "database/fields/formula.h"
#include "database/follower_changes.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFollowerPE.h"

ZR_RX_CLASS(ZrDbAssocVariable, L"ZrDbAssocAction", zrrxInstantiateClass<ZrDbAssocVariable>)

using Status = Zorv::ErrorStatus;
using zr::seen;

namespace
{
struct Data : zr::ActionData {
    void fields(zr::Fields& f) override
    {
        ActionData::fields(f);
        f(0, name);
        f(0, expression);
        f(0, value);
    }

    ZrString name, expression;
    double value = 0;
};

Data& data(const ZrDbAssocVariable* variable)
{
    return static_cast<Data&>(*variable->imp());
}

bool isName(const ZrString& text)
{
    // The test for empty text has to stay first, since front() needs a character.
    return !text.empty() && zr::beginsName(text.front()) && std::ranges::all_of(text, zr::isInName) &&
           !zr::isFormulaWord(text);
}

// Those that the expression names, known or not.
std::vector<ZrString> namesIn(const ZrString& expression)
{
    std::vector<ZrString> names;
    double value = 0;
    // The calculation runs for the sake of its callback, and its result is dropped. A name met
    // twice is listed twice.
    zr::calculate(
        expression,
        [&](const ZrString& name, double& stands) {
            names.push_back(name);
            // Not 0, which would make a formula such as 5/d1 divide by zero.
            stands = 1;
            return true;
        },
        value);
    return names;
}

// Goes through the variables in the order of the network's actions and stops at the first that
// found accepts. With a found that returns false throughout, it serves as a loop over them, as in
// freeName and rename.
template <class Found> ZrDbObjectId findVariable(ZrDbObjectId network, const Found& found)
{
    if (const auto* const open = seen<ZrDbAssocNetwork>(network))
        for (const ZrDbObjectId each : open->getActions())
            if (const auto* const variable = seen<ZrDbAssocVariable>(each); variable && found(*variable))
                return each;
    return {};
}
} // namespace

ZrDbAssocVariable::ZrDbAssocVariable() : ZrDbAssocAction(new Data) {}

ZrDbAssocVariable::ZrDbAssocVariable(const ZrString& name, const ZrString& expression) : ZrDbAssocVariable()
{
    data(this).name = name;
    data(this).expression = expression;
}

const ZrString& ZrDbAssocVariable::name() const
{
    return data(this).name;
}
const ZrString& ZrDbAssocVariable::expression() const
{
    return data(this).expression;
}
double ZrDbAssocVariable::value() const
{
    return data(this).value;
}

Status ZrDbAssocVariable::setName(const ZrString& name)
{
    // Looks at the form of the name alone; whether another variable has it already is checked in
    // rename.
    return zr::change(this, isName(name), [&] { data(this).name = name; });
}

Status ZrDbAssocVariable::setExpression(const ZrString& expression)
{
    // The condition is just that there is some text. Whether it can be calculated shows in
    // evaluate, or earlier if the caller validates it.
    const Status status = zr::change(this, !expression.empty(), [&] { data(this).expression = expression; });
    if (status == Zorv::eOk)
        setStatus(ZrDbAssocStatus::Changed);
    return status;
}

Status ZrDbAssocVariable::setValue(double value)
{
    // Twelve significant digits are kept: a third becomes 0.333333333333. Infinity and NaN are
    // turned away before they become text.
    return std::isfinite(value) ? setExpression(ZrString::format(L"%.12g", value)) : Zorv::eBadArgument;
}

ZrDbObjectId ZrDbAssocVariable::find(ZrDbObjectId network, const ZrString& name)
{
    return findVariable(network,
                        [&](const ZrDbAssocVariable& each) { return each.name().equalsNoCase(name); });
}

// Looks at each name once: copies of many parts ask for thousands of new ones.
ZrString ZrDbAssocVariable::freeName(ZrDbObjectId network, const ZrString& stem)
{
    const auto* const open = seen<ZrDbAssocNetwork>(network);
    const std::size_t most = open ? static_cast<std::size_t>(open->getActions().length()) : 0;
    // With two actions the places are 0 to 3. If they are d1 and d2, then 0, 1 and 2 are taken and
    // the answer is d3.
    std::vector<bool> isTaken(most + 2); // by numbers: one of them is free
    isTaken[0] = true;
    findVariable(network, [&](const ZrDbAssocVariable& each) {
        const ZrString& name = each.name();
        // A name shorter than the stem fails the comparison, so the pointer below stays within the
        // text. The stem without digits gives 0, which is taken anyway; "d3x" counts as 3, which
        // at worst skips a number.
        const std::size_t number = ZrString(name.substr(0, stem.size())).equalsNoCase(stem)
                                       ? std::wcstoul(name.c_str() + stem.size(), nullptr, 10)
                                       : 0;
        // Larger numbers can't be the answer, because a smaller one is free.
        if (number < isTaken.size())
            isTaken[number] = true;
        return false;
    });
    return ZrString::format(L"%s%d", stem,
                            static_cast<int>(std::ranges::find(isTaken, false) - isTaken.begin()));
}

std::set<ZrDbObjectId> ZrDbAssocVariable::usedIn(const ZrString& expression, ZrDbObjectId network)
{
    std::set<ZrDbObjectId> used;
    for (const ZrString& name : namesIn(expression))
        if (const ZrDbObjectId variable = find(network, name); !variable.isNull())
            used.insert(variable);
    return used;
}

void ZrDbAssocVariable::connect()
{
    dependOn(usedIn(expression(), owningNetwork()), ZrDbAssocDependency::desc(), ZrDbAssocDependency::Reads);
    ZrDbAssocAction::connect();
}

Status ZrDbAssocVariable::evaluate(ZrDbAssocEvaluationCallback&)
{
    double now = 0;
    const Status status = zrdbValidateExpression(expression(), owningNetwork(), now);
    // A failed calculation leaves the old value, and an equal one doesn't count as a change.
    return status != Zorv::eOk || now == value() ? status
                                                 : zr::change(this, true, [&] { data(this).value = now; });
}

Status zrdbValidateExpression(const ZrString& expression, ZrDbObjectId network, double& value)
{
    // Takes the value of the last evaluation and doesn't calculate the other variable anew, so
    // those that are read have to be evaluated first.
    const auto valueOf = [&](const ZrString& name, double& stands) {
        const auto* const variable = seen<ZrDbAssocVariable>(ZrDbAssocVariable::find(network, name));
        if (variable)
            stands = variable->value();
        return variable != nullptr;
    };
    return zr::calculate(expression, valueOf, value) ? Zorv::eOk : Zorv::eBadExpression;
}

// ---- What the user types for a parameter

NamedExpression::NamedExpression(const ZrString& text)
{
    // The first sign divides the text: "w=2*h" has the name w and the expression 2*h, "2*h" has no
    // name, and "w=" has no expression. An empty part means that the caller leaves it as it is.
    const std::size_t sign = text.find(L'=');
    const bool hasSign = sign != ZrString::npos;
    name = text.substr(0, hasSign ? sign : 0).trim();
    expression = text.substr(hasSign ? sign + 1 : 0).trim();
}

static Status rename(ZrDbAssocVariable& variable, const ZrString& name)
{
    // The search ignores case and may find the variable itself, so d1 can still become D1.
    const ZrDbObjectId network = variable.owningNetwork(), present = ZrDbAssocVariable::find(network, name);
    if (!present.isNull() && present != variable.objectId())
        return Zorv::eKeyExists;
    // A copy, since name() refers to the very text that setName replaces.
    const ZrString before = variable.name();
    if (const Status status = variable.setName(name); status != Zorv::eOk)
        return status;
    findVariable(network, [&](const ZrDbAssocVariable& each) {
        // When d1 becomes w, "d1*2" becomes "w*2". Variables whose text stays the same get a null
        // id here and aren't opened for writing.
        const ZrString expression = zr::withOtherName(each.expression(), before, name);
        if (const ZrDbObjectPointer<ZrDbAssocVariable> user(
                expression == each.expression() ? ZrDbObjectId() : each.objectId(), ZrDb::kForWrite);
            user)
            user->setExpression(expression);
        return false;
    });
    const zr::FollowerChanges evenIfLocked;
    // The loop runs over a copy of the list, so a follower that changes the reactors doesn't
    // disturb it.
    for (const ZrDbObjectId follower : ZrDbObjectIdArray(variable.reactors()))
        if (const auto* const own = ZrDbFollowerPE::cast(
                follower.isErased() ? nullptr : follower.objectClass()->queryX(ZrDbFollowerPE::desc())))
            own->renamed(follower, before, name);
    return Zorv::eOk;
}

Status zrdbSetAssocVariableNameAndExpression(ZrDbObjectId id, const ZrString& text)
{
    const NamedExpression wanted(text);
    ZrString before;
    {
        const ZrDbObjectPointer<ZrDbAssocVariable> variable(id, ZrDb::kForWrite);
        if (!variable)
            return variable.openStatus();
        before = variable->expression();
        double value = 0;
        // Validated before the renaming, so that a bad expression leaves the name untouched too.
        Status status = wanted.expression.empty()
                            ? Zorv::eOk
                            : zrdbValidateExpression(wanted.expression, variable->owningNetwork(), value);
        if (status == Zorv::eOk && !wanted.name.empty())
            status = rename(*variable, wanted.name);
        if (status == Zorv::eOk && !wanted.expression.empty())
            status = variable->setExpression(wanted.expression);
        if (status != Zorv::eOk)
            return status;
    }
    // The variable was closed at the end of the scope above, because the evaluation may have to
    // open it for writing.
    const Status status = ZrDbAssocManager::evaluateTopLevelNetwork(id.database());
    if (status == Zorv::eOk || wanted.expression.empty())
        return status;
    // The former expression is evaluated once more so that the values fit it again. The caller
    // gets the error of the first attempt, and a new name stays.
    if (const ZrDbObjectPointer<ZrDbAssocVariable> variable(id, ZrDb::kForWrite); variable)
        variable->setExpression(before);
    ZrDbAssocManager::evaluateTopLevelNetwork(id.database());
    return status;
}
