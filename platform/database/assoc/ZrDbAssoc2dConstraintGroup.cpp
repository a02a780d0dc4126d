#include "database/ZrDbAssoc2dConstraintGroup.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <set>

#include "database/assoc/constraint_group.h"
#include "database/assoc/copies.h"
#include "database/assoc/rules.h"
#include "database/entity/setters.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbLine.h"
#include "geometry/matrices.h"

ZR_RX_CLASS(ZrDbAssocGeomDependency, L"ZrDbAssocDependency", zrrxInstantiateClass<ZrDbAssocGeomDependency>)
ZR_RX_CLASS(ZrDbAssocDimDependencyBodyBase, L"ZrDbAssocDependency",
            zrrxInstantiateClass<ZrDbAssocDimDependencyBodyBase>)
ZR_RX_CLASS(ZrDbAssoc2dConstraintGroup, L"ZrDbAssocAction", zrrxInstantiateClass<ZrDbAssoc2dConstraintGroup>)

using Status = Zorv::ErrorStatus;
using Constraint = ZrDbAssocConstraint;
using zr::seen;
using Data = zr::ConstraintGroupData;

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
    getDependenciesOnObject(dimension, false, true, dependencies);
    for (const ZrDbObjectId each : dependencies)
        if (seen<ZrDbAssocDimDependencyBodyBase>(each))
            return each;
    return {};
}

ZrDbObjectId ZrDbAssocDimDependencyBodyBase::variable() const
{
    const auto* const group = seen<ZrDbAssoc2dConstraintGroup>(ownerId());
    if (!group)
        return {};
    const auto found = std::ranges::find(group->constraints(), dependentOnObject(), &Constraint::dimension);
    return found == group->constraints().end() ? ZrDbObjectId() : found->variable;
}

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
Status ZrDbAssoc2dConstraintGroup::setConstraints(const std::vector<Constraint>& constraints)
{
    const Status status = zr::change(this, true, [&] { data(this).constraints = constraints; });
    if (status == Zorv::eOk)
        setStatus(ZrDbAssocStatus::Changed);
    return status;
}

void ZrDbAssoc2dConstraintGroup::geometryMirrored() const
{
    data(this).adapts = true;
    setStatus(ZrDbAssocStatus::Changed);
}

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

void ZrDbAssoc2dConstraintGroup::connect()
{
    std::set<ZrDbObjectId> geometry, variables, dimensions;
    const auto addObjects = [&](const Constraint& each) {
        geometry.insert({each.first.object, each.second.object});
        dimensions.insert(each.dimension);
    };
    for (const Constraint& each : constraints()) {
        addObjects(each);
        variables.insert(each.variable);
    }
    for (const zr::SleepingRule& each : data(this).asleep) // it has to hear when they come back
        addObjects(each.constraint);
    constexpr int both = ZrDbAssocDependency::Reads | ZrDbAssocDependency::Writes;
    dependOn(geometry, ZrDbAssocGeomDependency::desc(), both);
    dependOn(variables, ZrDbAssocDependency::desc(), ZrDbAssocDependency::Reads);
    dependOn(dimensions, ZrDbAssocDimDependencyBodyBase::desc(), ZrDbAssocDependency::Writes);
    ZrDbAssocAction::connect();
}

namespace
{
constexpr double degree = std::numbers::pi / 180;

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
    // What has come back follows the others.
    Sketch(ZrDbAssoc2dConstraintGroup& group, ZrDbAssocEvaluationCallback& callback,
           const std::set<ZrDbObjectId>& cameBack)
        : m_group(group), m_data(data(&group)), m_callback(callback), m_cameBack(cameBack)
    {
        for (const Constraint& each : constraints())
            for (const ZrDbConstrainedGeometry* const side : {&each.first, &each.second})
                if (!side->object.isNull())
                    add(side->object);
        for (int rule = 0; rule < static_cast<int>(constraints().size()); ++rule)
            addRule(rule);
        for (const auto& [id, place] : m_places)
            if (place.element.isRound() && place.element.start >= 0)
                addEquations(zr::equationsOfArc(place.element.movedBy(place.first)), ofArc);
    }

    Status run()
    {
        const bool adapts =
            m_data.adapts || m_callback.evaluationMode() == ZrDbAssocEvaluationCallback::ActionsAdapt;
        if (adapts && m_callback.isSample())
            return Zorv::eOk; // the objects lie where the user has them
        if (adapts)
            adapt();
        else
            scaleLengths();
        if (!m_callback.isSample())
            m_data.scaled.clear();
        if (!adapts && !m_equations.solve())
            return Zorv::eConstraintsConflict;
        if (!adapts && m_equations.hasGivenWay() && isTurned())
            return Zorv::eConstraintsForbidRotation;
        if (const Status status = write(); status != Zorv::eOk)
            return status;
        showValues();
        if (m_callback.isSample())
            return Zorv::eOk;
        keep();
        if (m_heldSizes)
            zrdbTellLoss(ZrString::format(zr::databaseText(Message::ConstrainedSizesStay), m_heldSizes));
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

    static bool isSame(double a, double b)
    {
        constexpr double near = 1e-9, roundings = 1e-13;
        return std::abs(a - b) <= near + roundings * std::abs(a);
    }

    bool isTurned() const
    {
        return m_callback.getTransformationType() == ZrDbAssocEvaluationCallback::Rotation;
    }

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
        const bool isKnown = known != m_data.known.end() && known->second.size() == place.numbers.size();
        const std::vector<double>& before = isKnown ? known->second : place.numbers;
        std::vector<bool> isChanged;
        for (std::size_t i = 0; i < place.numbers.size(); ++i)
            isChanged.push_back(!isSame(place.numbers[i], before[i]));
        for (std::size_t x = 0; x + 1 < isChanged.size(); x += 2) // points as a whole
            isChanged[x] = isChanged[x + 1] = isChanged[x] || isChanged[x + 1];
        const bool isAnyChanged = std::ranges::find(isChanged, true) != isChanged.end();
        if (isAnyChanged && isTurned())
            isChanged.assign(isChanged.size(), true); // also round one of its points
        if (!m_cameBack.empty())
            isChanged.assign(isChanged.size(), !m_cameBack.contains(id));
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
        const auto* const entity = geometry.edge ? seen<ZrDbEntity>(geometry.object) : nullptr;
        return (entity ? zr::flatElement(*entity, geometry.edge) : place->second.element)
            .movedBy(place->second.first);
    }

    void addRule(int rule)
    {
        const Constraint& constraint = constraintOf(rule);
        const zr::FlatElement first = elementOf(constraint.first);
        const std::vector<zr::Equation> equations =
            constraint.kind == Constraint::Fix
                ? zr::equationsOfFix(first, constraint.first.place, m_before)
                : zr::equationsOf(constraint, first, elementOf(constraint.second), valueOf(constraint));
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

    // Values become what is measured, the rest goes. Formulas may be right once the others are.
    void adapt()
    {
        m_data.adapts = false;
        for (const bool isFormula : {false, true})
            for (zr::Equation& each : m_equations.equations) {
                if (each.rule == ofArc || m_equations.isTrue(each) || hasFormula(each.rule) != isFormula)
                    continue;
                if (constraintOf(each.rule).variable.isNull())
                    m_lost.insert(each.rule);
                else if (!isFormula ||
                         !(isSame(currentValue(each.rule), measured(each)) || suitsOnceScaled(each)))
                    measure(each);
            }
    }

    // In another unit a width that the formula names has another number, unless others here need that. False:
    // that doesn't help, as in width+5.
    bool suitsOnceScaled(const zr::Equation& equation) const
    {
        const double before = currentValue(equation.rule), now = measured(equation);
        const auto* const formula = seen<ZrDbAssocVariable>(constraintOf(equation.rule).variable);
        if (before == 0 || constraintOf(equation.rule).kind == Constraint::Angle)
            return false;
        for (const ZrDbObjectId id :
             ZrDbAssocVariable::usedIn(formula->expression(), formula->owningNetwork())) {
            const ZrDbObjectPointer<ZrDbAssocVariable> used(id, ZrDb::kForWrite);
            if (!used || isValueOfRule(id) || !isOnlyFor(*used) ||
                !ZrDbAssocVariable::usedIn(used->expression(), used->owningNetwork()).empty())
                continue;
            const ZrString expression = used->expression();
            used->setValue(used->value() * now / before);
            used->evaluate(m_callback);
            if (isSame(currentValue(equation.rule), now))
                return true;
            used->setExpression(expression);
            used->evaluate(m_callback);
            currentValue(equation.rule);
        }
        return false;
    }

    bool isValueOfRule(ZrDbObjectId variable) const
    {
        return std::ranges::find(constraints(), variable, &Constraint::variable) != constraints().end();
    }

    // All that reads it are values of this group.
    bool isOnlyFor(const ZrDbAssocVariable& variable) const
    {
        ZrDbObjectIdArray readers;
        ZrDbAssocAction::getActionsDependentOnObject(&variable, true, false, readers);
        return std::ranges::all_of(readers, [this](ZrDbObjectId each) { return isValueOfRule(each); });
    }

    double measured(const zr::Equation& equation) const
    {
        return equation.given + m_equations.errorOf(equation);
    }

    void measure(const zr::Equation& equation)
    {
        const double value = measured(equation);
        giveOwnVariable(equation.rule, value);
        const Constraint& constraint = constraintOf(equation.rule);
        if (isSame(currentValue(equation.rule), value)) // by a formula with variables of its own
            return;
        const ZrDbObjectPointer<ZrDbAssocVariable> variable(constraint.variable, ZrDb::kForWrite);
        if (!variable)
            return;
        variable->setValue(constraint.kind == Constraint::Angle ? value / degree : value);
        variable->evaluate(m_callback); // formulas with it are looked at next
    }

    // Others that have had the same value keep it.
    void giveOwnVariable(int rule, double value)
    {
        const ZrDbObjectId shared = constraintOf(rule).variable;
        const auto* const variable = seen<ZrDbAssocVariable>(shared);
        if (!variable || !isNeededByOthers(*variable, value) || m_group.assertWriteEnabled() != Zorv::eOk)
            return;
        const auto isIt = [&](const OwnVariable& each) {
            return each.before == shared && isSame(each.value, value);
        };
        auto found = std::ranges::find_if(m_ownVariables, isIt);
        if (found == m_ownVariables.end()) {
            const ZrDbObjectPointer<ZrDbAssocNetwork> network(variable->owningNetwork(), ZrDb::kForWrite);
            const ZrDbObjectId made = network ? zr::addCopy(*variable, *network, ownNames()) : ZrDbObjectId();
            if (made.isNull())
                return;
            found = m_ownVariables.insert(found, {shared, value, made});
        }
        m_data.constraints[static_cast<std::size_t>(rule)].variable = found->now;
    }

    // Of variables that this evaluation has made, behind those of the ones that they take the place of.
    std::vector<std::pair<ZrString, ZrString>> ownNames() const
    {
        std::vector<std::pair<ZrString, ZrString>> names;
        for (const OwnVariable& each : m_ownVariables)
            names.emplace_back(seen<ZrDbAssocVariable>(each.before)->name(),
                               seen<ZrDbAssocVariable>(each.now)->name());
        return names;
    }

    bool isNeededByOthers(const ZrDbAssocVariable& variable, double value) const
    {
        ZrDbObjectIdArray readers;
        ZrDbAssocAction::getActionsDependentOnObject(&variable, true, false, readers);
        const auto isOtherGroup = [this](ZrDbObjectId each) {
            return each != m_group.objectId() && seen<ZrDbAssoc2dConstraintGroup>(each);
        };
        const auto hasOtherValue = [&](const zr::Equation& each) {
            return each.rule != ofArc && constraintOf(each.rule).variable == variable.objectId() &&
                   !isSame(measured(each), value);
        };
        return std::ranges::any_of(readers, isOtherGroup) ||
               std::ranges::any_of(m_equations.equations, hasOtherValue);
    }

    // What is scaled together with all that it is tied to has longer sides, as the user wants.
    void scaleLengths()
    {
        const std::set<ZrDbObjectId> scaled = scaledChains();
        countHeldSizes(scaled);
        for (const bool isFormula : {false, true}) // may be right once the others are
            for (zr::Equation& each : m_equations.equations)
                if (each.rule != ofArc && scaled.contains(constraintOf(each.rule).first.object) &&
                    !m_equations.isTrue(each) && hasFormula(each.rule) == isFormula)
                    scaleLength(each);
    }

    void countHeldSizes(const std::set<ZrDbObjectId>& scaled)
    {
        for (const zr::Equation& each : m_equations.equations)
            if (each.rule != ofArc && constraintOf(each.rule).hasValue() && !m_equations.isTrue(each)) {
                const ZrDbObjectId object = constraintOf(each.rule).first.object;
                m_heldSizes += m_data.scaled.contains(object) && !scaled.contains(object);
            }
    }

    bool hasFormula(int rule) const
    {
        const auto* const variable = seen<ZrDbAssocVariable>(constraintOf(rule).variable);
        return variable &&
               !ZrDbAssocVariable::usedIn(variable->expression(), variable->owningNetwork()).empty();
    }

    void scaleLength(zr::Equation& equation)
    {
        if (!seen<ZrDbAssocVariable>(constraintOf(equation.rule).variable))
            return;
        if (!m_callback.isSample() && !isSame(currentValue(equation.rule), measured(equation)))
            measure(equation);
        equation.given = measured(equation);
    }

    double currentValue(int rule) const
    {
        if (const ZrDbObjectPointer<ZrDbAssocVariable> open(constraintOf(rule).variable, ZrDb::kForWrite);
            open)
            open->evaluate(m_callback);
        return valueOf(constraintOf(rule));
    }

    std::set<ZrDbObjectId> scaledChains() const
    {
        std::set<ZrDbObjectId> scaled;
        for (const auto& [id, place] : m_places)
            if (m_data.scaled.contains(id) || m_callback.isScaled(id))
                scaled.insert(id);
        for (std::size_t before = 0; before != scaled.size();) {
            before = scaled.size();
            for (const Constraint& each : constraints())
                if (!each.second.object.isNull() &&
                    scaled.contains(each.first.object) != scaled.contains(each.second.object)) {
                    scaled.erase(each.first.object);
                    scaled.erase(each.second.object);
                }
        }
        return scaled;
    }

    // All that has moved can be changed, or nothing is.
    Status write()
    {
        constexpr double still = 1e-10;
        std::map<Place*, std::unique_ptr<zr::ObjectInUse>> moved;
        for (auto& [id, place] : m_places) {
            const std::vector<double> now = numbersOf(place);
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

    bool hasMoved(const zr::Equation& equation) const
    {
        return std::ranges::any_of(equation.places, [this](int place) {
            const auto at = static_cast<std::size_t>(place);
            return !isSame(m_equations.values[at], m_before[at]);
        });
    }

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
        if ((lost.empty() && m_ownVariables.empty() && known == m_data.known) ||
            m_group.assertWriteEnabled() != Zorv::eOk)
            return;
        for (const Constraint& each : lost)
            if (zr::SleepingRule rule{each, erasedOf(each)}; !rule.erased.empty())
                m_data.asleep.push_back(std::move(rule));
        m_data.known = std::move(known);
        m_data.constraints = std::move(kept);
        m_group.connect();
        std::ranges::for_each(lost, zr::eraseValue);
    }

    static std::vector<ZrDbObjectId> erasedOf(const Constraint& constraint)
    {
        std::vector<ZrDbObjectId> erased;
        for (const ZrDbObjectId each :
             {constraint.first.object, constraint.second.object, constraint.dimension})
            if (!each.isNull() && each.isErased())
                erased.push_back(each);
        return erased;
    }

    struct OwnVariable {
        ZrDbObjectId before;
        double value;
        ZrDbObjectId now;
    };

    ZrDbAssoc2dConstraintGroup& m_group;
    Data& m_data;
    ZrDbAssocEvaluationCallback& m_callback;
    const std::set<ZrDbObjectId>& m_cameBack;
    std::vector<OwnVariable> m_ownVariables; // that this evaluation has made
    zr::Equations m_equations;
    std::map<ZrDbObjectId, Place> m_places;
    std::vector<double> m_before; // all numbers, as the last evaluation has left them
    std::set<int> m_lost;         // rules that no longer hold
    int m_heldSizes = 0;          // of scaled objects
};
} // namespace

static bool isTurnedRound(const std::vector<double>& before, const std::vector<double>& now)
{
    constexpr double still = 1e-9;
    bool isSame = before.size() == now.size();
    for (std::size_t i = 0; isSame && i + 1 < now.size(); i += 2)
        isSame = std::abs(now[i] - before[now.size() - 2 - i]) < still &&
                 std::abs(now[i + 1] - before[now.size() - 1 - i]) < still;
    return isSame;
}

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
    std::vector<Constraint> constraints = group.constraints();
    for (Constraint& each : constraints)
        for (ZrDbConstrainedGeometry* const side : {&each.first, &each.second}) {
            const bool isLine = side->edge == 0 && seen<ZrDbLine>(side->object);
            const auto* const entity = side->edge > 0 || isLine ? seen<ZrDbEntity>(side->object) : nullptr;
            const auto known = data(&group).known.find(side->object);
            if (!entity || known == data(&group).known.end())
                continue;
            const std::vector<double> now = zr::flatNumbers(*entity, group.getWorkPlane());
            if (now.size() == known->second.size() && !isTurnedRound(known->second, now))
                continue;
            if (isLine) {
                swapEnds(*side);
                continue;
            }
            const int edge = zr::edgeAfterChange(known->second, now, side->edge);
            if (edge < 0)
                swapEnds(*side);
            side->edge = edge ? std::abs(edge) : ZrDbConstrainedGeometry::lostEdge;
        }
    if (constraints != group.constraints() && group.assertWriteEnabled() == Zorv::eOk)
        data(&group).constraints = std::move(constraints);
}

// Answers the objects that have their rules again.
static std::set<ZrDbObjectId> wakeRules(ZrDbAssoc2dConstraintGroup& group)
{
    Data& own = data(&group);
    const auto isErased = [](ZrDbObjectId each) { return each.isErased(); };
    const auto sleepsOn = [&](const zr::SleepingRule& each) {
        return std::ranges::any_of(each.erased, isErased);
    };
    std::set<ZrDbObjectId> cameBack;
    if (std::ranges::all_of(own.asleep, sleepsOn) || group.assertWriteEnabled() != Zorv::eOk)
        return cameBack;
    const auto awake = std::ranges::stable_partition(own.asleep, sleepsOn);
    for (const zr::SleepingRule& each : awake) {
        zr::bringBackValue(each.constraint);
        own.constraints.push_back(each.constraint);
        cameBack.insert(each.erased.begin(), each.erased.end());
    }
    own.asleep.erase(awake.begin(), awake.end());
    group.connect();
    return cameBack;
}

Status ZrDbAssoc2dConstraintGroup::evaluate(ZrDbAssocEvaluationCallback& callback)
{
    std::set<ZrDbObjectId> cameBack;
    if (!callback.isSample()) {
        cameBack = wakeRules(*this);
        keepEdges(*this);
    }
    return Sketch(*this, callback, cameBack).run();
}

static void write(ZrDbDwgFiler& filer, const Constraint& constraint)
{
    filer.writeInt(constraint.kind);
    for (const ZrDbConstrainedGeometry* const side : {&constraint.first, &constraint.second}) {
        filer.writeSoftPointerId(side->object);
        filer.writeInt(side->edge);
        filer.writeInt(side->place);
    }
    filer.writeSoftPointerId(constraint.variable);
    filer.writeSoftPointerId(constraint.dimension);
}

static void read(ZrDbDwgFiler& filer, Constraint& constraint)
{
    constraint.kind = static_cast<Constraint::Kind>(filer.readInt());
    for (ZrDbConstrainedGeometry* const side : {&constraint.first, &constraint.second}) {
        side->object = filer.readSoftPointerId();
        side->edge = static_cast<int>(filer.readInt());
        side->place = static_cast<ZrDbConstrainedGeometry::Place>(filer.readInt());
    }
    constraint.variable = filer.readSoftPointerId();
    constraint.dimension = filer.readSoftPointerId();
}

static void write(ZrDbDwgFiler& filer, const std::vector<zr::SleepingRule>& rules)
{
    filer.writeUInt(rules.size());
    for (const zr::SleepingRule& rule : rules) {
        write(filer, rule.constraint);
        filer.writeUInt(rule.erased.size());
        for (const ZrDbObjectId each : rule.erased)
            filer.writeSoftPointerId(each);
    }
}

static void read(ZrDbDwgFiler& filer, std::vector<zr::SleepingRule>& rules)
{
    rules.resize(filer.readUInt());
    for (zr::SleepingRule& rule : rules) {
        read(filer, rule.constraint);
        rule.erased.resize(filer.readUInt());
        for (ZrDbObjectId& each : rule.erased)
            each = filer.readSoftPointerId();
    }
}

void ZrDbAssoc2dConstraintGroup::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbAssocAction::dwgOutFields(filer);
    const Data& own = data(this);
    filer->writePoint(own.plane.pointOnPlane());
    filer->writeVector(own.plane.xAxis());
    filer->writeVector(own.plane.yAxis());
    filer->writeUInt(own.constraints.size());
    for (const Constraint& each : own.constraints)
        write(*filer, each);
    filer->writeUInt(own.known.size());
    for (const auto& [id, numbers] : own.known) {
        filer->writeSoftPointerId(id);
        filer->writeUInt(numbers.size());
        filer->writeBytes(numbers.data(), numbers.size() * sizeof(double));
    }
    if (filer->filerType() == ZrDbDwgFiler::kUndo)
        write(*filer, own.asleep);
}

Status ZrDbAssoc2dConstraintGroup::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbAssocAction::dwgInFields(filer);
    Data& own = data(this);
    const ZrGePoint3d origin = filer->readPoint();
    const ZrGeVector3d x = filer->readVector(), y = filer->readVector();
    own.plane = ZrGePlane(origin, x, y);
    own.constraints.clear();
    own.known.clear();
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left)
        read(*filer, own.constraints.emplace_back());
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        const ZrDbObjectId id = filer->readSoftPointerId();
        const std::uint64_t count = filer->readUInt();
        if (count > filer->bytesLeft() / sizeof(double))
            filer->setFilerStatus(Zorv::eUnreadable);
        std::vector<double> numbers(filer->filerStatus() == Zorv::eOk ? count : 0);
        filer->readAll(numbers);
        if (!id.isNull())
            own.known[id] = std::move(numbers);
    }
    own.asleep.clear();
    if (filer->filerType() == ZrDbDwgFiler::kUndo && filer->filerStatus() == Zorv::eOk)
        read(*filer, own.asleep);
    return filer->filerStatus();
}
