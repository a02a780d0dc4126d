// Grips of a part that is selected alone, for entities whose parts have more than their own grips would tell.
// Modules attach theirs to classes of their own (ZrRxClass::addX).
#pragma once

#include "database/ZrDbEntity.h"
#include "database/ZrDbMultiModesGripPE.h"

class ZrDbPartGripsPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbPartGripsPE)

public:
    // False: nothing is known of this part.
    virtual bool getGripPoints(const ZrDbEntity& entity, const ZrDbSubentId& part,
                               ZrArray<ZrGePoint3d>& points) const = 0;
    virtual Zorv::ErrorStatus moveGripPointAt(ZrDbEntity& entity, const ZrDbSubentId& part, int index,
                                              const ZrGeVector3d& way) const = 0;

    virtual std::vector<GripMeasure> measures(const ZrDbEntity&, const ZrDbSubentId&, int /*index*/) const
    {
        return {};
    }

    static const ZrDbPartGripsPE* of(const ZrDbEntity& entity) { return cast(entity.isA()->queryX(desc())); }
};
