// Objects that keep to constraints, as a module makes them.
#pragma once

#include "database/open_objects.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "documents/ZrAxDocLock.h"
#include "runtime/utf8.h"
#include "support/CurveDrafting.h"
#include "support/lines.h"

#include <vector>

// Builds constraint networks in a test's drawing and reads them back. Variables and rule groups
// both enter through add(), which makes the network of model space if there is none, while the
// readers only look for one. Rules name curves by drawing order, so a test draws first, then asks
// for the parts and constrains them.
class Constrained : public CurveDrafting
{
protected:
    using Rule = ZrDbAssocConstraint;
    using Part = ZrDbConstrainedGeometry;

    Lines lines() const { return linesOf(database()); }

    ZrDbObjectId drawn(int index) const // in the order in which they came, from 0
    {
        // The index must be below the number of entities, as no step tests for the end. Index 2
        // starts at the first stub and steps twice, to the third.
        ZrDbStub* stub = zrdbSpaceOf(database()->modelSpaceId())->first(true);
        for (; index; --index)
            stub = ZrDbSpace::next(stub, true);
        return stub;
    }
    Part part(int index, Part::Place place = Part::Whole, int edge = 0) const
    {
        return {drawn(index), edge, place};
    }

    ZrDbObjectId define(const wchar_t* name, const wchar_t* expression)
    {
        return add(new ZrDbAssocVariable(name, expression));
    }
    ZrDbObjectId constrain(const std::vector<Rule>& rules)
    {
        auto* const group = new ZrDbAssoc2dConstraintGroup;
        group->setConstraints(rules);
        return add(group);
    }
    ZrDbObjectId network() const
    {
        return ZrDbAssocNetwork::getInstanceFromObject(database()->modelSpaceId(), false);
    }
    ZrDbObjectId variable(const wchar_t* name) const { return ZrDbAssocVariable::find(network(), name); }
    std::string expression(const wchar_t* name) const
    {
        // An unknown name opens nothing and reads as "none".
        const ZrDbObjectPointer<ZrDbAssocVariable> open(variable(name));
        return open ? zr::toUtf8(open->expression()) : "none";
    }
    std::size_t ruleCount(ZrDbObjectId group) const
    {
        return ZrDbObjectPointer<ZrDbAssoc2dConstraintGroup>(group)->constraints().size();
    }

private:
    ZrDbObjectId add(ZrDbAssocAction* action)
    {
        // The lock must stand before the network is opened for writing. Declared first, it is also
        // released last, after the network is closed.
        const ZrAxDocLock lock(database());
        const ZrDbObjectPointer<ZrDbAssocNetwork> network(
            ZrDbAssocNetwork::getInstanceFromObject(database()->modelSpaceId(), true), ZrDb::kForWrite);
        ZrDbObjectId id;
        EXPECT_EQ(network->addAction(action, id), Zorv::eOk);
        return id;
    }
};
