/*
 * Finds the constraint group in the user's working plane, and judges what was picked first by the
 * dimensions in it that have a variable. The search goes from the current space to its network and
 * through the network's actions.
 */
#include "modules/geometry/ZrConstrUtil.h"

#include <memory>

#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "texteditor/constraint_texts.h"
#include "variables/system_variables.h"

static ZrGePlane planeOfUser()
{
    const ZrGeVector3d up = csps->zAxis() * getSysVarReal(L"ELEVATION");
    return {csps->origin() + up, csps->xAxis(), csps->yAxis()};
}

ZrDbObjectId ZrConstrUtil::getConstraintGroup(ZrDbDatabase* database, bool createIfMissing)
{
    const ZrGePlane plane = planeOfUser();
    const ZrDbObjectPointer<ZrDbAssocNetwork> network(
        ZrDbAssocNetwork::getInstanceFromObject(database->currentSpaceId(), createIfMissing),
        createIfMissing ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!network)
        return {};
    // Coplanar is enough: a group with another origin or other axes in the same plane is used
    // again.
    for (const ZrDbObjectId each : network->getActions())
        if (const ZrDbObjectPointer<ZrDbAssoc2dConstraintGroup> group(each);
            group && group->getWorkPlane().isCoplanarTo(plane))
            return each;
    ZrDbObjectId made;
    if (createIfMissing) {
        auto group = std::make_unique<ZrDbAssoc2dConstraintGroup>(plane);
        // The network takes the group over when it accepts it; after a failure the pointer still
        // deletes it.
        if (network->addAction(group.get(), made) == Zorv::eOk)
            group.release();
    }
    return made;
}

bool containsMultipleDimensionConstraints()
{
    int dynamic = 0, shown = 0, others = 0;
    for (const ZrDbObjectId each : pickedFirst().objects().ids()) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(each);
        if (!dimension || get_variable_for_entity(each).isNull())
            ++others;
        else
            ++(dimension->isDynamicDimension() ? dynamic : shown);
    }
    // Two shown ones suffice beside anything else. One shown and one dynamic count only alone: a
    // line picked with them turns the answer to no.
    return shown > 1 || (others == 0 && dynamic + shown > 1);
}
