/*
 * Keeps the list of actions that belong to a block's network, and finds or makes the network that
 * is attached to a block under dictionaryKey. A new action goes through addAction, which puts it
 * into the network's database, makes the network its owner and appends its id. Lists set as a
 * whole by setActions get their owners in connect.
 */
#include "database/ZrDbAssocNetwork.h"

#include <memory>

#include "database/assoc/action_data.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"

ZR_RX_CLASS(ZrDbAssocNetwork, L"ZrDbAssocAction", zrrxInstantiateClass<ZrDbAssocNetwork>)

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : zr::ActionData {
    void fields(zr::Fields& f) override
    {
        ActionData::fields(f);
        f(zr::owned(), actions);
    }

    ZrDbObjectIdArray actions;
};

Data& data(const ZrDbAssocNetwork* network)
{
    // The unchecked cast holds because the constructor hands the base class a Data.
    return static_cast<Data&>(*network->imp());
}
} // namespace

ZrDbAssocNetwork::ZrDbAssocNetwork() : ZrDbAssocAction(new Data) {}

ZrDbObjectId ZrDbAssocNetwork::getInstanceFromObject(ZrDbObjectId block, bool createIfMissing)
{
    {
        // Reading comes first, and the end of this scope closes the block before it is opened for
        // writing below.
        const ZrDbObjectPointer<ZrDbObject> open(block);
        const ZrDbObjectId found = open ? zrdbAttached(open, dictionaryKey) : ZrDbObjectId();
        if (!found.isErased() || !open || !createIfMissing)
            return found.isErased() ? ZrDbObjectId() : found;
    }
    const ZrDbObjectPointer<ZrDbObject> open(block, ZrDb::kForWrite);
    auto network = std::make_unique<ZrDbAssocNetwork>();
    if (!open || zrdbAttach(open, dictionaryKey, network.get()) != Zorv::eOk)
        return {};
    const ZrDbObjectId id = network->objectId();
    network.release()->close();
    return id;
}

const ZrDbObjectIdArray& ZrDbAssocNetwork::getActions() const
{
    return data(this).actions;
}

Status ZrDbAssocNetwork::addAction(ZrDbAssocAction* action, ZrDbObjectId& id)
{
    if (!database() || !action)
        return action ? Zorv::eNotInDb : Zorv::eNullObject;
    Status status = assertWriteEnabled();
    if (status == Zorv::eOk)
        status = database()->addZrDbObject(id, action);
    if (status != Zorv::eOk)
        return status;
    // The action is still open here, so owner and status are set before close. When adding fails
    // it is neither closed nor deleted: the caller still has it.
    action->setOwnerId(objectId());
    action->setStatus(ZrDbAssocStatus::Changed);
    action->close();
    data(this).actions.append(id);
    return Zorv::eOk;
}

Status ZrDbAssocNetwork::setActions(const ZrDbObjectIdArray& actions)
{
    return zr::change(this, true, [&] { data(this).actions = actions; });
}

void ZrDbAssocNetwork::connect()
{
    ZrDbAssocAction::connect();
    for (const ZrDbObjectId each : getActions())
        zr::own(each, objectId());
}

Status ZrDbAssocNetwork::evaluate(ZrDbAssocEvaluationCallback&)
{
    return Zorv::eOk;
}
