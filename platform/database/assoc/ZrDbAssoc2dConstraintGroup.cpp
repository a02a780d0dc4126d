#include "database/ZrDbAssoc2dConstraintGroup.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <set>

#include "database/assoc/constraint_group.h"
#include "database/assoc/rules.h"
#include "database/entity/setters.h"
#include "database/open_objects.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbDwgFiler.h"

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

void ZrDbAssoc2dConstraintGroup::connect()
{
    ZrDbObjectIdArray geometry, variables, dimensions;
    const auto add = [](ZrDbObjectIdArray& list, ZrDbObjectId id) {
        if (!id.isErased() && !list.contains(id))
            list.append(id);
    };
    for (const Constraint& each : constraints()) {
        add(geometry, each.first.object);
        add(geometry, each.second.object);
        add(variables, each.variable);
        add(dimensions, each.dimension);
    }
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
    Sketch(ZrDbAssoc2dConstraintGroup& group, ZrDbAssocEvaluationCallback& callback)
        : m_group(group), m_data(data(&group)), m_callback(callback)
    {
        for (const Constraint& each : group.constraints())
            for (const ZrDbConstrainedGeometry* const side : {&each.first, &each.second})
                if (!side->object.isNull())
                    add(side->object);
        for (const Constraint& each : group.constraints())
            addEquations(each);
        for (const auto& [id, place] : m_places)
            if (place.element.isRound() && place.element.start >= 0)
                addEquations(zr::equationsOfArc(place.element.movedBy(place.first)), -1);
    }

    Status run()
    {
        const bool adapts =
            m_data.adapts || m_callback.evaluationMode() == ZrDbAssocEvaluationCallback::ActionsAdapt;
        if (adapts && m_callback.isSample())
            return Zorv::eOk; // the objects lie where the user has them
        if (adapts)
            adapt();
        else if (!m_equations.solve())
            return Zorv::eConstraintsConflict;
        else if (m_equations.hasGivenWay() && isTurned())
            return Zorv::eConstraintsForbidRotation;
        if (const Status status = write(); status != Zorv::eOk)
            return status;
        showValues();
        if (!m_callback.isSample())
            keep();
        return Zorv::eOk;
    }

private:
    struct Place {
        int first = 0; // of its numbers; as many as it had before
        std::vector<double> numbers;
        zr::FlatElement element;
    };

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
        constexpr double still = 1e-9;
        std::vector<bool> isChanged;
        for (std::size_t i = 0; i < place.numbers.size(); ++i)
            isChanged.push_back(isKnown && std::abs(place.numbers[i] - known->second[i]) > still);
        for (std::size_t x = 0; x + 1 < isChanged.size(); x += 2) // points as a whole
            isChanged[x] = isChanged[x + 1] = isChanged[x] || isChanged[x + 1];
        const bool isAnyChanged = std::ranges::find(isChanged, true) != isChanged.end();
        if (isAnyChanged && isTurned())
            isChanged.assign(isChanged.size(), true); // also round one of its points
        m_equations.values.insert(m_equations.values.end(), place.numbers.begin(), place.numbers.end());
        m_equations.isHeld.insert(m_equations.isHeld.end(), isChanged.begin(), isChanged.end());
        m_hasMoved |= isAnyChanged;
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

    void addEquations(const Constraint& constraint)
    {
        const int rule = m_rules++;
        const zr::FlatElement first = elementOf(constraint.first);
        if (constraint.kind != Constraint::Fix) {
            addEquations(
                zr::equationsOf(constraint, first, elementOf(constraint.second), valueOf(constraint)), rule);
            return;
        }
        std::vector<double> places = m_equations.values; // where they were before the change
        for (const auto& [id, place] : m_places)
            if (const auto known = m_data.known.find(id);
                known != m_data.known.end() && known->second.size() == place.numbers.size())
                std::ranges::copy(known->second, places.begin() + place.first);
        addEquations(zr::equationsOfFix(first, constraint.first.place, places), rule);
    }
    void addEquations(const std::vector<zr::Equation>& equations, int rule)
    {
        for (zr::Equation each : equations) {
            each.rule = rule;
            m_equations.equations.push_back(std::move(each));
        }
    }

    // Values become what is measured, the rest goes.
    void adapt()
    {
        m_data.adapts = false;
        for (const zr::Equation& each : m_equations.equations) {
            if (each.rule < 0 || m_equations.isTrue(each))
                continue;
            const ZrDbObjectId variable = m_group.constraints()[static_cast<std::size_t>(each.rule)].variable;
            if (variable.isNull())
                m_broken.insert(each.rule);
            else
                measure(each, variable);
        }
    }

    void measure(const zr::Equation& equation, ZrDbObjectId id) const
    {
        const double value = equation.given + m_equations.errorOf(equation);
        const ZrDbObjectPointer<ZrDbAssocVariable> variable(id, ZrDb::kForWrite);
        if (variable)
            variable->setValue(isAngle(equation.rule) ? value / degree : value);
    }
    bool isAngle(int rule) const
    {
        return m_group.constraints()[static_cast<std::size_t>(rule)].kind == Constraint::Angle;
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
        m_hasMoved |= !moved.empty();
        return Zorv::eOk;
    }
    std::vector<double> numbersOf(const Place& place) const
    {
        const auto first = m_equations.values.begin() + place.first;
        return {first, first + static_cast<std::ptrdiff_t>(place.numbers.size())};
    }

    void showValues()
    {
        for (const zr::Equation& each : m_equations.equations) {
            const ZrDbObjectId id =
                each.rule < 0 ? ZrDbObjectId()
                              : m_group.constraints()[static_cast<std::size_t>(each.rule)].dimension;
            const auto* const body = seen<ZrDbAssocDimDependencyBodyBase>(
                ZrDbAssocDimDependencyBodyBase::getFromEntity(seen<ZrDbEntity>(id)));
            if (!body)
                continue;
            std::vector<ZrGePoint3d> points;
            for (const ZrGePoint2d& point : zr::measuredPoints(
                     each, elementOf(m_group.constraints()[static_cast<std::size_t>(each.rule)].first),
                     m_equations.values))
                points.push_back(zr::fromPlane(m_data.plane, point.x, point.y));
            const zr::ObjectInUse dimension(m_callback, m_group, id, true);
            if (dimension && ZrDbDimension::cast(dimension.get()))
                zr::showValue(*ZrDbDimension::cast(dimension.get()), points, body->composeEntityText(),
                              m_hasMoved ? zr::DimensionLine::KeepsDistance : zr::DimensionLine::Stays);
        }
    }

    // Constraints without equations have lost an object. A dimension that was erased takes its constraint
    // along.
    bool isLost(int rule) const
    {
        const Constraint& constraint = m_group.constraints()[static_cast<std::size_t>(rule)];
        return (!constraint.dimension.isNull() && constraint.dimension.isErased()) ||
               m_broken.contains(rule) ||
               std::ranges::find(m_equations.equations, rule, &zr::Equation::rule) ==
                   m_equations.equations.end();
    }

    // What the next evaluation compares with.
    void keep()
    {
        std::map<ZrDbObjectId, std::vector<double>> known;
        for (const auto& [id, place] : m_places)
            known[id] = place.numbers;
        std::vector<Constraint> kept, lost;
        for (int i = 0; i < m_rules; ++i)
            (isLost(i) ? lost : kept).push_back(m_group.constraints()[static_cast<std::size_t>(i)]);
        if ((lost.empty() && known == m_data.known) || m_group.assertWriteEnabled() != Zorv::eOk)
            return;
        m_data.known = std::move(known);
        m_data.constraints = std::move(kept);
        m_group.connect();
        std::ranges::for_each(lost, zr::eraseValue);
    }

    ZrDbAssoc2dConstraintGroup& m_group;
    Data& m_data;
    ZrDbAssocEvaluationCallback& m_callback;
    zr::Equations m_equations;
    std::map<ZrDbObjectId, Place> m_places;
    int m_rules = 0;
    std::set<int> m_broken;
    bool m_hasMoved = false;
};
} // namespace

Status ZrDbAssoc2dConstraintGroup::evaluate(ZrDbAssocEvaluationCallback& callback)
{
    return Sketch(*this, callback).run();
}

void ZrDbAssoc2dConstraintGroup::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbAssocAction::dwgOutFields(filer);
    const Data& own = data(this);
    filer->writePoint(own.plane.pointOnPlane());
    filer->writeVector(own.plane.xAxis());
    filer->writeVector(own.plane.yAxis());
    filer->writeUInt(own.constraints.size());
    for (const Constraint& each : own.constraints) {
        filer->writeInt(each.kind);
        for (const ZrDbConstrainedGeometry* const side : {&each.first, &each.second}) {
            filer->writeSoftPointerId(side->object);
            filer->writeInt(side->edge);
            filer->writeInt(side->place);
        }
        filer->writeSoftPointerId(each.variable);
        filer->writeSoftPointerId(each.dimension);
    }
    filer->writeUInt(own.known.size());
    for (const auto& [id, numbers] : own.known) {
        filer->writeSoftPointerId(id);
        filer->writeUInt(numbers.size());
        filer->writeBytes(numbers.data(), numbers.size() * sizeof(double));
    }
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
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        Constraint& each = own.constraints.emplace_back();
        each.kind = static_cast<Constraint::Kind>(filer->readInt());
        for (ZrDbConstrainedGeometry* const side : {&each.first, &each.second}) {
            side->object = filer->readSoftPointerId();
            side->edge = static_cast<int>(filer->readInt());
            side->place = static_cast<ZrDbConstrainedGeometry::Place>(filer->readInt());
        }
        each.variable = filer->readSoftPointerId();
        each.dimension = filer->readSoftPointerId();
    }
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        const ZrDbObjectId id = filer->readSoftPointerId();
        const std::uint64_t count = filer->readUInt();
        if (count > filer->bytesLeft() / sizeof(double))
            filer->setFilerStatus(Zorv::eUnreadable);
        std::vector<double> numbers(filer->filerStatus() == Zorv::eOk ? count : 0);
        filer->readBytes(numbers.data(), numbers.size() * sizeof(double));
        if (!id.isNull())
            own.known[id] = std::move(numbers);
    }
    return filer->filerStatus();
}
