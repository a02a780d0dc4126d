/*
 * Puts dependencies, networks, variables and constraint groups into exchange groups and takes them
 * out again. Each kind has a writer and a reader whose codes must agree. Networks, variables and
 * constraint groups are actions: their functions begin with writeAction or readAction, which
 * handle the dependencies, and then add groups of their own. Lists carry no count, so the readers
 * walk through the groups in file order and turn handles into objects through the finder. Reading
 * an action also marks it as changed and tells the drawing's evaluation about it.
 */
#include "database/exchange/kinds/assoc_fields.h"

#include "database/assoc/action_data.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"

namespace zr
{

namespace
{
constexpr int dependencyCode = 360, actionCode = 330;
constexpr int kindCode = 70, firstCode = 331, secondCode = 332, variableCode = 333, dimensionCode = 334;
constexpr int edgeOfFirst = 91, edgeOfSecond = 92, placeOfFirst = 71, placeOfSecond = 72;

void putAll(FieldWriter& f, int code, const ZrDbObjectIdArray& ids)
{
    for (const ZrDbObjectId each : ids)
        f.put(code, each);
}

// A repeated code makes the list, in the order in which the groups stand; without any such group
// it is empty.
ZrDbObjectIdArray getAll(const FieldReader& f, int code)
{
    ZrDbObjectIdArray ids;
    for (const Group& group : f.from.fields())
        if (group.code == code)
            ids.append(f.finder.byHandle(static_cast<std::uint64_t>(group.integer)));
    return ids;
}

void writeAction(FieldWriter& f, const ZrDbAssocAction& action)
{
    putAll(f, dependencyCode, action.dependencies());
}

// What came as groups is looked for when the command has ended: it may get its place in the drawing later.
void readAction(const FieldReader& f, ZrDbAssocAction& action)
{
    dataOf(&action).dependencies = getAll(f, dependencyCode);
    action.setStatus(ZrDbAssocStatus::Changed);
    // Without a drawing there is no evaluation to tell, and the action just keeps its changed
    // status.
    if (f.finder.drawing())
        evaluationOf(f.finder.drawing()->imp()).hasNewActions = true;
}

void write(FieldWriter& f, const ZrDbConstrainedGeometry& geometry, int objectCode, int edgeCode,
           int placeCode)
{
    // Edge and place say nothing without their object, so all three are left out together.
    if (geometry.object.isErased())
        return;
    f.put(objectCode, geometry.object);
    if (geometry.edge)
        f.put(edgeCode, geometry.edge);
    if (geometry.place)
        f.put(placeCode, geometry.place);
}
} // namespace

void fields(FieldWriter& f, ZrDbAssocDependency& dependency)
{
    f.put(330, dependency.dependentOnObject());
    f.put(70, dependency.access());
}

void fields(FieldReader& f, ZrDbAssocDependency& dependency)
{
    // Without group 70 the access counts as 1.
    dependency.dependOn(f.valueOr(330, ZrDbObjectId()), f.valueOr(70, 1));
}

void fields(FieldWriter& f, ZrDbAssocNetwork& network)
{
    writeAction(f, network);
    putAll(f, actionCode, network.getActions());
}

void fields(FieldReader& f, ZrDbAssocNetwork& network)
{
    readAction(f, network);
    network.setActions(getAll(f, actionCode));
}

void fields(FieldWriter& f, ZrDbAssocVariable& variable)
{
    writeAction(f, variable);
    f.put(1, variable.name());
    f.put(3, variable.expression());
    // The reader below takes name and expression, not this value.
    f.put(40, variable.value());
}

void fields(FieldReader& f, ZrDbAssocVariable& variable)
{
    readAction(f, variable);
    variable.setName(f.valueOr(1, ZrString()));
    variable.setExpression(f.valueOr(3, ZrString(L"0")));
}

void fields(FieldWriter& f, ZrDbAssoc2dConstraintGroup& group)
{
    writeAction(f, group);
    const ZrGePlane& plane = group.getWorkPlane();
    f.put(10, plane.pointOnPlane());
    f.put(11, plane.xAxis());
    f.put(12, plane.yAxis());
    for (const ZrDbAssocConstraint& each : group.constraints()) {
        // The kind has to go first, as the reader opens a new constraint at each one.
        f.put(kindCode, each.kind);
        write(f, each.first, firstCode, edgeOfFirst, placeOfFirst);
        write(f, each.second, secondCode, edgeOfSecond, placeOfSecond);
        f.put(variableCode, each.variable);
        f.put(dimensionCode, each.dimension);
    }
}

void fields(FieldReader& f, ZrDbAssoc2dConstraintGroup& group)
{
    using Place = ZrDbConstrainedGeometry::Place;
    readAction(f, group);
    group.setWorkPlane(ZrGePlane(f.valueOr(10, ZrGePoint3d()), f.valueOr(11, ZrGeVector3d::kXAxis),
                                 f.valueOr(12, ZrGeVector3d::kYAxis)));
    std::vector<ZrDbAssocConstraint> constraints;
    for (const Group& field : f.from.fields()) {
        const auto number = static_cast<int>(field.integer);
        const auto object = [&] { return f.finder.byHandle(static_cast<std::uint64_t>(field.integer)); };
        if (field.code == kindCode)
            constraints.emplace_back().kind = static_cast<ZrDbAssocConstraint::Kind>(number);
        // Groups ahead of the first kind, such as the plane in 10 to 12, belong to no constraint.
        if (constraints.empty())
            continue;
        // Taken anew for each group, since emplace_back may have moved the elements.
        ZrDbAssocConstraint& last = constraints.back();
        // For example 70 = 3, 331 = A, 91 = 2, 332 = B gives one constraint of kind 3 between edge
        // 2 of A and B; the next 70 opens another.
        switch (field.code) {
        case firstCode: last.first.object = object(); break;
        case secondCode: last.second.object = object(); break;
        case edgeOfFirst: last.first.edge = number; break;
        case edgeOfSecond: last.second.edge = number; break;
        case placeOfFirst: last.first.place = static_cast<Place>(number); break;
        case placeOfSecond: last.second.place = static_cast<Place>(number); break;
        case variableCode: last.variable = object(); break;
        case dimensionCode: last.dimension = object(); break;
        default: break;
        }
    }
    group.setConstraints(constraints);
}

} // namespace zr
