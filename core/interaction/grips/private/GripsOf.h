// What the grips of one kind of object can do besides stretching it: a class derived from GripsOf says it,
// and one object of that class makes it known.
#pragma once

#include <vector>

#include "database/ZrDbMultiModesGripPE.h"

namespace GripWay
{
// The value travels as a plain unsigned mode and is cast back in GripsOf. Stretch has to stay 0,
// which SizeLine::of takes for plain pulling.
enum Way : unsigned {
    Stretch,
    AddVertex,
    RemoveVertex,
    MakeArc,
    MakeLine,
    Lengthen,
    Radius,
    HatchOrigin,
    HatchAngle,
    HatchScale
};
using Ways = std::vector<Way>;

GripMode modeOf(Way way);
} // namespace GripWay

template <class Entity> class GripsOf : public ZrDbMultiModesGripPE
{
public:
    using Status = Zorv::ErrorStatus;
    using Way = GripWay::Way;
    using Ways = GripWay::Ways;

    // Hands this very object to the class of Entity, where queryX finds it, so it has to live as
    // long as grips are asked for.
    GripsOf() { Entity::rxInit()->addX(ZrDbMultiModesGripPE::rxInit(), this); }

    std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        std::vector<GripMode> modes;
        // The result of the cast is used unchecked: the object has to be an Entity, as it is when
        // found through its class.
        for (const Way way : waysOf(*Entity::cast(&entity), grip.index))
            modes.push_back(GripWay::modeOf(way));
        return modes;
    }
    Status moveGrip(ZrDbEntity& entity, const ZrDbGripData& grip, unsigned mode,
                    const ZrGeVector3d& way) const override
    {
        return move(*Entity::cast(&entity), grip, static_cast<Way>(mode), way);
    }

    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbGripData& grip,
                                      unsigned mode) const override
    {
        return measure(*Entity::cast(&entity), grip.index, static_cast<Way>(mode));
    }

private:
    // Stretch comes first in a list that isn't empty, since GripModes takes position 0 for moving
    // as usual. An empty list offers nothing.
    virtual Ways waysOf(const Entity& entity, int grip) const = 0;
    virtual std::vector<GripMeasure> measure(const Entity&, int, Way) const { return {}; }
    virtual Status move(Entity& entity, const ZrDbGripData& grip, Way mode,
                        const ZrGeVector3d& way) const = 0;
};
