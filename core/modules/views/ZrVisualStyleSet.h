// Shows objects of the current drawing in one colour, above all others: what a check has found. Their own
// picture is away until they leave the set.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"

class ZrVisualStyleSet : public ZrDbEntity
{
public:
    ZrVisualStyleSet() = default;
    ~ZrVisualStyleSet() override; // before the drawing is closed
    ZrVisualStyleSet(const ZrVisualStyleSet&) = delete;
    ZrVisualStyleSet& operator=(const ZrVisualStyleSet&) = delete;

    // Without a colour: that of the drawing for interfering objects.
    bool Init(const std::vector<ZrDbObjectId>& objects, short colorIndex = -1); // false: no drawing is shown
    void replace(const std::vector<ZrDbObjectId>& objects);
    void removeAll() { replace({}); }
    void update(); // they have changed

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;

private:
    std::vector<ZrDbObjectId> m_objects;
    ZrCmColor m_colour;
};
