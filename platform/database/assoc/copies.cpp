#include "database/assoc/copies.h"

#include <set>

#include "database/assoc/constraint_group.h"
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

// A value that isn't shown can be the same for both, as long as both keep to it.
ZrDbObjectId copyOf(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network, bool isShown)
{
    const bool isSameNetwork = network.objectId() == variable.owningNetwork();
    return isSameNetwork && !isShown ? variable.objectId() : addCopy(variable, network);
}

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
    for (ZrDbAssocConstraint each : group.constraints()) {
        bool isWhole = true;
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

ZrString freeNameLike(const ZrDbAssocVariable& variable, ZrDbObjectId network)
{
    ZrString stem = variable.name();
    stem.trimRight(L"0123456789");
    return ZrDbAssocVariable::freeName(network, stem);
}

ZrDbObjectId addCopy(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network)
{
    auto* const copy =
        new ZrDbAssocVariable(freeNameLike(variable, network.objectId()), variable.expression());
    if (network.objectId() != variable.owningNetwork())
        copy->setValue(variable.value());
    ZrDbObjectId id;
    if (network.addAction(copy, id) != Zorv::eOk)
        delete copy;
    return id;
}

void copyConstraints(const ZrDbIdMapping& map)
{
    for (const ZrDbObjectId id : groupsOf(map)) {
        const auto& original = *seen<ZrDbAssoc2dConstraintGroup>(id);
        std::vector<ZrDbAssocConstraint> constraints = copiedConstraints(original, map);
        if (constraints.empty())
            continue;
        const ZrDbObjectId block = seen<ZrDbEntity>(constraints.front().first.object)->blockId();
        const ZrDbObjectPointer<ZrDbAssocNetwork> network(
            ZrDbAssocNetwork::getInstanceFromObject(block, true), ZrDb::kForWrite);
        if (!network)
            continue;
        for (ZrDbAssocConstraint& each : constraints)
            if (const auto* const variable = seen<ZrDbAssocVariable>(each.variable))
                each.variable = copyOf(*variable, *network, !each.dimension.isNull());
        auto* const group = new ZrDbAssoc2dConstraintGroup(original.getWorkPlane());
        group->setConstraints(constraints);
        dataOf(group).adapts = true; // the copies may be turned or stretched yet
        ZrDbObjectId made;
        if (network->addAction(group, made) != Zorv::eOk)
            delete group;
        if (const ZrDbObjectPointer<ZrDbAssocAction> copy(made, ZrDb::kForWrite); copy)
            copy->connect(); // the copies may be copied on before they are evaluated
    }
}

} // namespace zr
