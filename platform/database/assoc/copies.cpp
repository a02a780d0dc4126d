/*
 * Carries constraints over to copied objects. groupsOf finds the groups that constrain the
 * originals, copiedConstraints turns their rules towards the copies, and CopiedParameters finds or
 * makes the variables that these rules need. A new group then goes into the network of the block
 * where the copies lie. One CopiedParameters serves the whole run, so groups that share a variable
 * share its copy within a network.
 */
#include "database/assoc/copies.h"

#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <utility>
#include <vector>

#include "database/assoc/constraint_group.h"
#include "database/fields/formula.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbIdMapping.h"

namespace zr
{

namespace
{
std::set<ZrDbObjectId> groupsOf(const ZrDbIdMapping& map)
{
    // A set, because a group turns up once for each object it constrains and must be copied once.
    std::set<ZrDbObjectId> groups;
    ZrDbObjectIdArray actions;
    for (const ZrDbIdPair& pair : map.pairs()) {
        if (!pair.isCloned || !static_cast<ZrDbStub*>(pair.key)->has(ZrDbStubFlag::HasReactors))
            continue;
        ZrDbAssocAction::getActionsDependentOnObject(seen<ZrDbObject>(pair.key), false, true, actions);
        for (const ZrDbObjectId each : actions)
            if (seen<ZrDbAssoc2dConstraintGroup>(each) &&
                map.find(each).isNull()) // else it came with its block
                groups.insert(each);
    }
    return groups;
}

// People name what counts for many objects. Others are called d1, and mean something else in each drawing.
bool isNamedByUser(const ZrString& name)
{
    // "width" counts as the user's, while "d1" and also "width2" don't. The name must not be
    // empty.
    return name.back() < L'0' || name.back() > L'9';
}

// "d1" becomes "d4".
ZrString freeNameLike(const ZrDbAssocVariable& variable, ZrDbObjectId network)
{
    ZrString stem = variable.name();
    stem.trimRight(L"0123456789");
    return ZrDbAssocVariable::freeName(network, stem);
}

ZrDbObjectId add(ZrDbAssocNetwork& network, const ZrString& name, const ZrString& expression)
{
    auto variable = std::make_unique<ZrDbAssocVariable>(name, expression);
    ZrDbObjectId id;
    // On success addAction has closed the variable, which is why it is opened again by its id
    // below. On failure the pointer still owns it and frees it.
    if (network.addAction(variable.get(), id) == Zorv::eOk)
        std::ignore = variable.release(); // the drawing has it
    if (const ZrDbObjectPointer<ZrDbAssocVariable> added(id, ZrDb::kForWrite); added) {
        ZrDbAssocEvaluationCallback nobody;
        added->connect(); // it may go into a file before its drawing evaluates it
        added->evaluate(nobody);
    }
    return id;
}

// The parameters that copies need in their network, with those that their formulas name.
class CopiedParameters
{
public:
    void add(const std::vector<ZrDbAssocConstraint>& copied)
    {
        // Has to run before copyOf is asked about these variables: isOwn builds on these entries,
        // and a variable missing here could be shared with the original instead of copied.
        for (const ZrDbAssocConstraint& each : copied)
            m_isOwn[each.variable] = true;
    }

    ZrDbObjectId copyOf(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network)
    {
        if (network.objectId() == variable.owningNetwork() && !isOwn(variable))
            return variable.objectId();
        // The entry exists, still null, before bring follows the formula. If formulas lead back to
        // this variable, the second visit gets the null id and the recursion ends.
        const auto [known, isNew] = m_copies.try_emplace({network.objectId(), variable.objectId()});
        return isNew ? known->second = bring(variable, network) : known->second;
    }

private:
    ZrDbObjectId bring(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network)
    {
        // This comes first because it brings the variables that the formula names, and add
        // evaluates the new one at once.
        const ZrString expression = expressionIn(network, variable);
        const ZrDbObjectId present = ZrDbAssocVariable::find(network.objectId(), variable.name());
        if (present.isNull())
            return zr::add(network, variable.name(), expression);
        // If another drawing has "width" with the same expression, that one is used. With a
        // different expression the copy becomes "width1", or the next free number. A name like
        // "d1" isn't shared even if the expressions agree.
        if (present != variable.objectId() && isNamedByUser(variable.name()) &&
            seen<ZrDbAssocVariable>(present)->expression() == expression)
            return present;
        return zr::add(network, freeNameLike(variable, network.objectId()), expression);
    }

    // Within a drawing both keep to a parameter that is no value of theirs, unless it follows from one.
    bool isOwn(const ZrDbAssocVariable& variable)
    {
        // The preliminary false ends circles among formulas, and the answer is kept for later
        // questions. If d1 is the value of a copied constraint and d2 is "d1*2", d2 is their own
        // as well.
        const auto [known, isNew] = m_isOwn.try_emplace(variable.objectId(), false);
        if (isNew)
            for (const ZrDbObjectId id :
                 ZrDbAssocVariable::usedIn(variable.expression(), variable.owningNetwork()))
                known->second = known->second || isOwn(*seen<ZrDbAssocVariable>(id));
        return known->second;
    }

    ZrString expressionIn(ZrDbAssocNetwork& network, const ZrDbAssocVariable& variable)
    {
        std::vector<std::pair<ZrString, ZrString>> names;
        for (const ZrDbObjectId id :
             ZrDbAssocVariable::usedIn(variable.expression(), variable.owningNetwork())) {
            const auto& used = *seen<ZrDbAssocVariable>(id);
            // A variable that couldn't be brought leaves its name in the formula as it was.
            if (const auto* const copy = seen<ZrDbAssocVariable>(copyOf(used, network)))
                names.emplace_back(used.name(), copy->name());
        }
        return withOtherNames(variable.expression(), names);
    }

    std::map<std::pair<ZrDbObjectId, ZrDbObjectId>, ZrDbObjectId> m_copies; // by network and original
    std::map<ZrDbObjectId, bool> m_isOwn;
};

// It came without what it constrains.
void measureFreely(ZrDbObjectId id)
{
    ZrDbDimension* dimension = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(dimension, id) != Zorv::eOk)
        return;
    dimension->setDimensionText(L"");
    dimension->close();
}

std::vector<ZrDbAssocConstraint> copiedConstraints(const ZrDbAssoc2dConstraintGroup& group,
                                                   const ZrDbIdMapping& map)
{
    std::vector<ZrDbAssocConstraint> copies;
    // Taken by value, since the ids are changed below and the original group keeps its own.
    for (ZrDbAssocConstraint each : group.constraints()) {
        bool isWhole = true;
        // The loop goes on after a miss, so that the dimension too is exchanged for its copy
        // before measureFreely gets it. Otherwise the original dimension would lose its text. Null
        // ids are parts that the constraint doesn't have.
        for (ZrDbObjectId* const id : {&each.first.object, &each.second.object, &each.dimension})
            if (!id->isNull()) {
                *id = map.find(*id);
                isWhole &= !id->isErased();
            }
        // Rules of erased objects stay until their group can be solved, and come back from files without
        // them.
        if (isWhole && seen<ZrDbEntity>(each.first.object))
            copies.push_back(each);
        else
            measureFreely(each.dimension);
    }
    return copies;
}
} // namespace

void copyConstraints(const ZrDbIdMapping& map)
{
    CopiedParameters parameters;
    // The groups are gathered before the first new one is made, so the run doesn't meet its own
    // results.
    for (const ZrDbObjectId id : groupsOf(map)) {
        const auto& original = *seen<ZrDbAssoc2dConstraintGroup>(id);
        std::vector<ZrDbAssocConstraint> constraints = copiedConstraints(original, map);
        if (constraints.empty())
            continue;
        // The first constraint decides for the whole group in which block's network it goes.
        const ZrDbObjectId block = seen<ZrDbEntity>(constraints.front().first.object)->blockId();
        const ZrDbObjectPointer<ZrDbAssocNetwork> network(
            ZrDbAssocNetwork::getInstanceFromObject(block, true), ZrDb::kForWrite);
        if (!network)
            continue;
        parameters.add(constraints);
        for (ZrDbAssocConstraint& each : constraints)
            if (const auto* const variable = seen<ZrDbAssocVariable>(each.variable))
                each.variable = parameters.copyOf(*variable, *network);
        auto* const group = new ZrDbAssoc2dConstraintGroup(original.getWorkPlane());
        group->setConstraints(constraints);
        // Set while the group is still open and ours: addAction closes it, and a failed one is
        // deleted.
        dataOf(group).adapts = true; // the copies may be turned or stretched yet
        ZrDbObjectId made;
        if (network->addAction(group, made) != Zorv::eOk)
            delete group;
        if (const ZrDbObjectPointer<ZrDbAssocAction> copy(made, ZrDb::kForWrite); copy)
            copy->connect(); // the copies may be copied on before they are evaluated
    }
}

} // namespace zr
