/*
 * Keeps objects in line with geometric rules: it turns them into numbers on the group's plane,
 * solves the rules as equations and writes back what moved. An evaluation renumbers edges in
 * keepEdges(), then a Sketch gathers objects, rules and values; its run() either solves, or
 * measures the values from the objects as they lie and drops the rules they break. The numbers it
 * leaves stay in the group's data, so the next one can tell what has changed since. connect()
 * derives the group's dependencies from its constraints, and a dimension finds its text through
 * the group that owns its dependency.
 */
#include "database/ZrDbAssoc2dConstraintGroup.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <set>

#include "database/assoc/constraint_group.h"
#include "database/assoc/rules.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "geometry/matrices.h"

// dependOn() makes dependencies through kind->create(), so both dependency classes need a way to
// be instantiated.
ZR_RX_CLASS(ZrDbAssocGeomDependency, L"ZrDbAssocDependency", zrrxInstantiateClass<ZrDbAssocGeomDependency>)
ZR_RX_CLASS(ZrDbAssocDimDependencyBodyBase, L"ZrDbAssocDependency",
            zrrxInstantiateClass<ZrDbAssocDimDependencyBodyBase>)
ZR_RX_CLASS(ZrDbAssoc2dConstraintGroup, L"ZrDbAssocAction", zrrxInstantiateClass<ZrDbAssoc2dConstraintGroup>)

using Status = Zorv::ErrorStatus;
using Constraint = ZrDbAssocConstraint;
using zr::seen;
using Data = zr::ConstraintGroupData;

// The cast holds because the group's constructor hands a Data to its base. The result is writable
// even through a const group, which lets const methods such as geometryMirrored() leave notes for
// the next evaluation.
Data& zr::dataOf(const ZrDbAssoc2dConstraintGroup* group)
{
    return static_cast<Data&>(*group->imp());
}
static Data& data(const ZrDbAssoc2dConstraintGroup* group)
{
    return zr::dataOf(group);
}

// ---- Dimensions that show a value

ZrDbObjectId ZrDbAssocDimDependencyBodyBase::getFromEntity(const ZrDbEntity* dimension)
{
    ZrDbObjectIdArray dependencies;
    // Asks for writers alone: connect() gives a dimension's dependency the access Writes, and mere
    // readers are passed over.
    getDependenciesOnObject(dimension, false, true, dependencies);
    for (const ZrDbObjectId each : dependencies)
        if (seen<ZrDbAssocDimDependencyBodyBase>(each))
            return each;
    return {};
}

// The dependency doesn't store its variable: the owning group is searched for the constraint that
// names the dimension. Null when the owner is no group or none of its constraints has that
// dimension.
ZrDbObjectId ZrDbAssocDimDependencyBodyBase::variable() const
{
    const auto* const group = seen<ZrDbAssoc2dConstraintGroup>(ownerId());
    if (!group)
        return {};
    const auto found = std::ranges::find(group->constraints(), dependentOnObject(), &Constraint::dimension);
    return found == group->constraints().end() ? ZrDbObjectId() : found->variable;
}

// A variable d1 with the expression 10 gives "d1=10". It is the expression and not the computed
// value, so a formula stays visible. Empty without a variable.
ZrString ZrDbAssocDimDependencyBodyBase::composeEntityText() const
{
    const auto* const shown = seen<ZrDbAssocVariable>(variable());
    return shown ? shown->name() + L"=" + shown->expression() : ZrString();
}

// ---- The group

ZrDbAssoc2dConstraintGroup::ZrDbAssoc2dConstraintGroup(const ZrGePlane& plane) : ZrDbAssocAction(new Data)
{
    data(this).plane = plane;
}

const ZrGePlane& ZrDbAssoc2dConstraintGroup::getWorkPlane() const
{
    return data(this).plane;
}
Status ZrDbAssoc2dConstraintGroup::setWorkPlane(const ZrGePlane& plane)
{
    return zr::change(this, true, [&] { data(this).plane = plane; });
}
const std::vector<Constraint>& ZrDbAssoc2dConstraintGroup::constraints() const
{
    return data(this).constraints;
}
// The group is queued only once the change has succeeded. Its dependencies follow the new
// constraints when connect() runs next.
Status ZrDbAssoc2dConstraintGroup::setConstraints(const std::vector<Constraint>& constraints)
{
    const Status status = zr::change(this, true, [&] { data(this).constraints = constraints; });
    if (status == Zorv::eOk)
        setStatus(ZrDbAssocStatus::Changed);
    return status;
}

// Asks the next evaluation that isn't a sample to take the objects as they lie. Samples leave the
// flag set; dropOthers() clears it.
void ZrDbAssoc2dConstraintGroup::geometryMirrored() const
{
    data(this).adapts = true;
    setStatus(ZrDbAssocStatus::Changed);
}

// Notes an evenly scaled object in each group that writes to it, so that the group can change its
// values rather than pull the object back to its old size. Moves and turns have the scale 1 and
// leave no note, nor do uneven scales.
void zr::tellScaled(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix)
{
    constexpr double none = 1e-12;
    if (!matrix.isUniScaledOrtho() || std::abs(matrix.scale() - 1) < none)
        return;
    ZrDbObjectIdArray actions;
    ZrDbAssocAction::getActionsDependentOnObject(&entity, false, true, actions);
    for (const ZrDbObjectId each : actions)
        if (const auto* const group = seen<ZrDbAssoc2dConstraintGroup>(each))
            dataOf(group).scaled.insert(entity.objectId());
}

// Each sort of object has its own dependency class, since dependOn() clears out just those of
// exactly the class it is given. Constraints with one side or no value put null ids into the sets;
// dependOn() takes them out.
void ZrDbAssoc2dConstraintGroup::connect()
{
    std::set<ZrDbObjectId> geometry, variables, dimensions;
    for (const Constraint& each : constraints()) {
        geometry.insert({each.first.object, each.second.object});
        variables.insert(each.variable);
        dimensions.insert(each.dimension);
    }
    // With both accesses, groups that share geometry get no place before or behind each other in
    // the evaluation, while the plain Reads of a variable puts the group behind it.
    constexpr int both = ZrDbAssocDependency::Reads | ZrDbAssocDependency::Writes;
    dependOn(geometry, ZrDbAssocGeomDependency::desc(), both);
    dependOn(variables, ZrDbAssocDependency::desc(), ZrDbAssocDependency::Reads);
    dependOn(dimensions, ZrDbAssocDimDependencyBodyBase::desc(), ZrDbAssocDependency::Writes);
    ZrDbAssocAction::connect();
}

namespace
{
constexpr double degree = std::numbers::pi / 180;

// Variables hold angles in degrees, equations in radians: 90 becomes about 1.5708. Without a
// variable the result is 0, so rules that have no value can pass through here too.
double valueOf(const Constraint& constraint)
{
    const auto* const variable = seen<ZrDbAssocVariable>(constraint.variable);
    const double value = variable ? variable->value() : 0;
    return constraint.kind == Constraint::Angle ? value * degree : value;
}

// One evaluation of a group: its objects as numbers, and back.
class Sketch
{
public:
    Sketch(ZrDbAssoc2dConstraintGroup& group, ZrDbAssocEvaluationCallback& callback)
        : m_group(group), m_data(data(&group)), m_callback(callback)
    {
        // The order of the three loops matters: rules look up their objects in m_places, and Fix
        // reads m_before, so the objects have to be in first.
        for (const Constraint& each : constraints())
            for (const ZrDbConstrainedGeometry* const side : {&each.first, &each.second})
                if (!side->object.isNull())
                    add(side->object);
        for (int rule = 0; rule < static_cast<int>(constraints().size()); ++rule)
            addRule(rule);
        // Round elements with a start bring equations of their own, whatever the rules. The mark
        // ofArc makes measuring, dropping and showing pass over them, as no constraint stands
        // behind them.
        for (const auto& [id, place] : m_places)
            if (place.element.isRound() && place.element.start >= 0)
                addEquations(zr::equationsOfArc(place.element.movedBy(place.first)), ofArc);
    }

    Status run()
    {
        const bool adapts =
            m_data.adapts || m_callback.evaluationMode() == ZrDbAssocEvaluationCallback::ActionsAdapt;
        // When the rules adapt, the objects aren't solved or moved, so a sample has nothing to
        // show.
        if (adapts && m_callback.isSample())
            return Zorv::eOk; // the objects lie where the user has them
        if (adapts || isScaled())
            measureValues();
        // Notes of scaling serve one evaluation that counts; samples leave them for it.
        if (!m_callback.isSample())
            m_data.scaled.clear();
        if (adapts)
            dropOthers();
        else if (!m_equations.solve())
            return Zorv::eConstraintsConflict;
        else if (m_equations.hasGivenWay() && isTurned())
            return Zorv::eConstraintsForbidRotation;
        // write() also refreshes the numbers that keep() stores. keep() replaces the constraints,
        // after which the rule numbers mean nothing, so it has to come last.
        if (const Status status = write(); status != Zorv::eOk)
            return status;
        showValues();
        if (!m_callback.isSample())
            keep();
        return Zorv::eOk;
    }

private:
    static constexpr int ofArc = -1; // no rule

    struct Place {
        int first = 0; // of its numbers; as many as it had before
        std::vector<double> numbers;
        zr::FlatElement element;
    };

    const std::vector<Constraint>& constraints() const { return m_group.constraints(); }
    const Constraint& constraintOf(int rule) const { return constraints()[static_cast<std::size_t>(rule)]; }

    // The tolerance grows with the number, since large coordinates carry larger rounding errors:
    // at 1,000,000 it is 0.000000101 rather than 0.000000001.
    static bool isSame(double a, double b)
    {
        constexpr double near = 1e-9, roundings = 1e-13;
        return std::abs(a - b) <= near + roundings * std::abs(a);
    }

    bool isTurned() const
    {
        return m_callback.getTransformationType() == ZrDbAssocEvaluationCallback::Rotation;
    }

    // Appends the object's numbers to the common list and remembers where they begin: after a
    // first object with four numbers the next starts at 4. One that can't be used or gives no
    // numbers stays out of m_places, and elementOf() is then empty for it.
    void add(ZrDbObjectId id)
    {
        if (m_places.contains(id))
            return;
        const zr::ObjectInUse entity(m_callback, m_group, id, false);
        if (!entity)
            return;
        Place place{static_cast<int>(m_equations.values.size()), zr::flatNumbers(*entity.get(), m_data.plane),
                    zr::flatElement(*entity.get(), 0)};
        if (place.numbers.empty())
            return;
        const auto known = m_data.known.find(id);
        // The known numbers compare only while their count is the same. For a new object, or a
        // polyline with more corners than before, the current numbers stand in, so nothing counts
        // as changed.
        const bool isKnown = known != m_data.known.end() && known->second.size() == place.numbers.size();
        const std::vector<double>& before = isKnown ? known->second : place.numbers;
        std::vector<bool> isChanged;
        for (std::size_t i = 0; i < place.numbers.size(); ++i)
            isChanged.push_back(!isSame(place.numbers[i], before[i]));
        // If x goes from 0 to 5 and y stays, both are marked as held, not x alone. With an odd
        // count the last number stands by itself.
        for (std::size_t x = 0; x + 1 < isChanged.size(); x += 2) // points as a whole
            isChanged[x] = isChanged[x + 1] = isChanged[x] || isChanged[x + 1];
        const bool isAnyChanged = std::ranges::find(isChanged, true) != isChanged.end();
        if (isAnyChanged && isTurned())
            isChanged.assign(isChanged.size(), true); // also round one of its points
        // values, isHeld and m_before run in parallel: an index means the same number in all
        // three. before may refer to place.numbers, so it has to be copied ahead of the move
        // below.
        m_equations.values.insert(m_equations.values.end(), place.numbers.begin(), place.numbers.end());
        m_equations.isHeld.insert(m_equations.isHeld.end(), isChanged.begin(), isChanged.end());
        m_before.insert(m_before.end(), before.begin(), before.end());
        m_places[id] = std::move(place);
    }

    // Of an edge, too. Empty: the object is gone, or lies elsewhere.
    zr::FlatElement elementOf(const ZrDbConstrainedGeometry& geometry) const
    {
        const auto place = m_places.find(geometry.object);
        if (place == m_places.end())
            return {};
        // The stored element is that of the whole object, so an edge is taken from the entity.
        // Either counts from the object's own first number, and movedBy() shifts it to the common
        // list.
        const auto* const entity = geometry.edge ? seen<ZrDbEntity>(geometry.object) : nullptr;
        return (entity ? zr::flatElement(*entity, geometry.edge) : place->second.element)
            .movedBy(place->second.first);
    }

    void addRule(int rule)
    {
        const Constraint& constraint = constraintOf(rule);
        const zr::FlatElement first = elementOf(constraint.first);
        // Fix gets m_before and not the current numbers, so it goes by where the last evaluation
        // left the object, even if it has been moved since.
        const std::vector<zr::Equation> equations =
            constraint.kind == Constraint::Fix
                ? zr::equationsOfFix(first, constraint.first.place, m_before)
                : zr::equationsOf(constraint, first, elementOf(constraint.second), valueOf(constraint));
        // The equations go in even when the rule is found lost below; its constraint is taken away
        // by keep(), after this evaluation.
        addEquations(equations, rule);
        if (equations.empty() || (!constraint.dimension.isNull() && constraint.dimension.isErased()))
            m_lost.insert(rule); // an object is gone, or the dimension that showed the value
    }
    void addEquations(const std::vector<zr::Equation>& equations, int rule)
    {
        for (zr::Equation each : equations) {
            each.rule = rule;
            m_equations.equations.push_back(std::move(each));
        }
    }

    // As a whole: so its lengths are.
    bool isScaled() const
    {
        return std::ranges::all_of(m_places, [this](const auto& each) {
            return m_data.scaled.contains(each.first) || m_callback.isScaled(each.first);
        });
    }

    // Formulas may be right once the others are.
    void measureValues()
    {
        // With d1 = 10 and d2 = d1 * 2, scaling by 2 first sets d1 to 20. Then d2 computes 40,
        // which is what it measures, and keeps its formula. The other way round, 40 would replace
        // the formula.
        for (const bool isFormula : {false, true})
            for (zr::Equation& each : m_equations.equations)
                if (each.rule != ofArc && !m_equations.isTrue(each) && hasFormula(each.rule) == isFormula)
                    measure(each);
    }

    bool hasFormula(int rule) const
    {
        const auto* const variable = seen<ZrDbAssocVariable>(constraintOf(rule).variable);
        return variable &&
               !ZrDbAssocVariable::usedIn(variable->expression(), variable->owningNetwork()).empty();
    }

    void measure(zr::Equation& equation)
    {
        const Constraint& constraint = constraintOf(equation.rule);
        const ZrDbObjectPointer<ZrDbAssocVariable> variable(constraint.variable, ZrDb::kForWrite);
        if (!variable)
            return;
        // From here the equation holds for the objects as they lie. That is all a sample needs, so
        // the variable keeps its value. Rules without a variable don't get this far and stay
        // untrue.
        equation.given += m_equations.errorOf(equation);
        if (m_callback.isSample())
            return;
        // Evaluated before the comparison, because variables in its expression may have been
        // measured just now.
        variable->evaluate(m_callback);
        if (isSame(valueOf(constraint), equation.given))
            return;
        variable->setValue(constraint.kind == Constraint::Angle ? equation.given / degree : equation.given);
        variable->evaluate(m_callback);
    }

    void dropOthers()
    {
        m_data.adapts = false;
        // Values have been measured by now, so what is still untrue can't be met by another value.
        // One untrue equation is enough to lose the whole rule.
        for (const zr::Equation& each : m_equations.equations)
            if (each.rule != ofArc && !m_equations.isTrue(each))
                m_lost.insert(each.rule);
    }

    // All that has moved can be changed, or nothing is.
    Status write()
    {
        constexpr double still = 1e-10;
        // The first loop opens what has moved, the second changes it, so a locked layer or a
        // cancel ends this before the first object is touched. The objects stay open until the map
        // goes.
        std::map<Place*, std::unique_ptr<zr::ObjectInUse>> moved;
        for (auto& [id, place] : m_places) {
            const std::vector<double> now = numbersOf(place);
            // Compared with the numbers the object has now and not with m_before: what was moved
            // by hand and left there by the solver needs no writing.
            if (std::ranges::equal(now, place.numbers,
                                   [](double a, double b) { return std::abs(a - b) <= still; }))
                continue;
            auto& entity = moved[&place] = std::make_unique<zr::ObjectInUse>(m_callback, m_group, id, true);
            if (!*entity || m_callback.cancelActionEvaluation())
                return *entity ? Zorv::eCancelled : Zorv::eOnLockedLayer;
        }
        for (const auto& [place, entity] : moved) {
            place->numbers = numbersOf(*place);
            if (const Status status = zr::setFlatNumbers(*entity->get(), m_data.plane, place->numbers);
                status != Zorv::eOk)
                return status;
        }
        return Zorv::eOk;
    }
    std::vector<double> numbersOf(const Place& place) const
    {
        const auto first = m_equations.values.begin() + place.first;
        return {first, first + static_cast<std::ptrdiff_t>(place.numbers.size())};
    }

    // Goes by the last evaluation, so an object moved by hand counts even if the solver left it
    // where it was. One number is enough.
    bool hasMoved(const zr::Equation& equation) const
    {
        return std::ranges::any_of(equation.places, [this](int place) {
            const auto at = static_cast<std::size_t>(place);
            return !isSame(m_equations.values[at], m_before[at]);
        });
    }

    // A sample touches just the dimensions whose geometry has moved. Otherwise the rest are done
    // too, since a text can change with its expression while the geometry stays.
    void showValues()
    {
        for (const zr::Equation& each : m_equations.equations)
            if (each.rule != ofArc && constraintOf(each.rule).hasValue() &&
                (hasMoved(each) || !m_callback.isSample()))
                showValue(each, constraintOf(each.rule));
    }

    void showValue(const zr::Equation& equation, const Constraint& constraint)
    {
        const auto* const body = seen<ZrDbAssocDimDependencyBodyBase>(
            ZrDbAssocDimDependencyBodyBase::getFromEntity(seen<ZrDbEntity>(constraint.dimension)));
        if (!body)
            return;
        std::vector<ZrGePoint3d> points;
        for (const ZrGePoint2d& point : zr::measuredPoints(equation, m_equations.values))
            points.push_back(zr::fromPlane(m_data.plane, point.x, point.y));
        const zr::ObjectInUse entity(m_callback, m_group, constraint.dimension, true);
        if (ZrDbDimension* const dimension = ZrDbDimension::cast(entity.get()))
            zr::showValue(*dimension, points, body->composeEntityText(),
                          hasMoved(equation) ? zr::LineOfDimension::KeepsDistance
                                             : zr::LineOfDimension::Stays);
    }

    // What the next evaluation compares with.
    void keep()
    {
        std::map<ZrDbObjectId, std::vector<double>> known;
        for (const auto& [id, place] : m_places)
            known[id] = place.numbers;
        std::vector<Constraint> kept, lost;
        for (int rule = 0; rule < static_cast<int>(constraints().size()); ++rule)
            (m_lost.contains(rule) ? lost : kept).push_back(constraintOf(rule));
        // The group is opened for writing only when something differs, so an evaluation without
        // effect doesn't modify it.
        if ((lost.empty() && known == m_data.known) || m_group.assertWriteEnabled() != Zorv::eOk)
            return;
        m_data.known = std::move(known);
        // connect() reads the constraints, so the kept ones must be in place by then. The lost
        // ones are erased after the group has let go of its dependencies on them.
        m_data.constraints = std::move(kept);
        m_group.connect();
        std::ranges::for_each(lost, zr::eraseValue);
    }

    ZrDbAssoc2dConstraintGroup& m_group;
    Data& m_data;
    ZrDbAssocEvaluationCallback& m_callback;
    zr::Equations m_equations;
    std::map<ZrDbObjectId, Place> m_places;
    std::vector<double> m_before; // all numbers, as the last evaluation has left them
    std::set<int> m_lost;         // rules that no longer hold
};
} // namespace

// Compares the points of one list with those of the other taken from its end: (0,0), (10,0)
// against (10,0), (0,0) is true. Lists of different length are never turned round.
static bool isTurnedRound(const std::vector<double>& before, const std::vector<double>& now)
{
    constexpr double still = 1e-9;
    bool isSame = before.size() == now.size();
    for (std::size_t i = 0; isSame && i + 1 < now.size(); i += 2)
        isSame = std::abs(now[i] - before[now.size() - 2 - i]) < still &&
                 std::abs(now[i + 1] - before[now.size() - 1 - i]) < still;
    return isSame;
}

// A place that is neither end stays as it is.
static void swapEnds(ZrDbConstrainedGeometry& side)
{
    if (side.place == ZrDbConstrainedGeometry::Start)
        side.place = ZrDbConstrainedGeometry::End;
    else if (side.place == ZrDbConstrainedGeometry::End)
        side.place = ZrDbConstrainedGeometry::Start;
}

// A line or polyline that was turned round begins at its other end. That, or other corners, gives edges
// other numbers.
static void keepEdges(ZrDbAssoc2dConstraintGroup& group)
{
    // Works on a copy; the comparison at the end then shows whether the group has to be opened for
    // writing at all.
    std::vector<Constraint> constraints = group.constraints();
    for (Constraint& each : constraints)
        for (ZrDbConstrainedGeometry* const side : {&each.first, &each.second}) {
            // A line has edge 0 and ends that can swap. On other objects edge 0 means the whole,
            // and there is nothing to renumber.
            const bool isLine = side->edge == 0 && seen<ZrDbLine>(side->object);
            const auto* const entity = side->edge > 0 || isLine ? seen<ZrDbEntity>(side->object) : nullptr;
            const auto known = data(&group).known.find(side->object);
            if (!entity || known == data(&group).known.end())
                continue;
            const std::vector<double> now = zr::flatNumbers(*entity, group.getWorkPlane());
            // Corners that were at most moved keep their order, and the edges their numbers.
            if (now.size() == known->second.size() && !isTurnedRound(known->second, now))
                continue;
            if (isLine) {
                swapEnds(*side);
                continue;
            }
            // A negative result is an edge that now runs the other way: -2 is stored as 2, with
            // the ends swapped. 0 means that it is gone, and can't be stored as such, since
            // elementOf() takes 0 for the whole object.
            const int edge = zr::edgeAfterChange(known->second, now, side->edge);
            if (edge < 0)
                swapEnds(*side);
            side->edge = edge ? std::abs(edge) : ZrDbConstrainedGeometry::lostEdge;
        }
    if (constraints != group.constraints() && group.assertWriteEnabled() == Zorv::eOk)
        data(&group).constraints = std::move(constraints);
}

Status ZrDbAssoc2dConstraintGroup::evaluate(ZrDbAssocEvaluationCallback& callback)
{
    // Comes first, since the Sketch reads the edges from the constraints while it is built. A
    // sample leaves the stored constraints alone.
    if (!callback.isSample())
        keepEdges(*this);
    return Sketch(*this, callback).run();
}

// One sequence serves reading and writing, so a change of its order changes the stored layout.
// adapts and scaled aren't in it.
void zr::ConstraintGroupData::fields(Fields& f)
{
    ActionData::fields(f);
    ZrGePoint3d origin = plane.pointOnPlane();
    ZrGeVector3d x = plane.xAxis(), y = plane.yAxis();
    f(0, origin);
    f(0, x);
    f(0, y);
    f.list(constraints, [&](Constraint& each) {
        f(0, each.kind);
        for (ZrDbConstrainedGeometry* const side : {&each.first, &each.second}) {
            f(watched(), side->object);
            f(0, side->edge);
            f(0, side->place);
        }
        f(watched(), each.variable);
        f(watched(), each.dimension);
    });
    // The keys of a map are const and can't be read into, so its entries pass through a vector of
    // pairs.
    std::vector<std::pair<ZrDbObjectId, std::vector<double>>> places(known.begin(), known.end());
    f.list(places, [&](auto& each) {
        f(watched(), each.first);
        f.packed(each.second);
    });
    if (!f.reads())
        return;
    plane = ZrGePlane(origin, x, y);
    known = {std::make_move_iterator(places.begin()), std::make_move_iterator(places.end())};
    // Several lost objects share the null id, which the map holds once, so one call clears them.
    known.erase(ZrDbObjectId()); // gone since
}
