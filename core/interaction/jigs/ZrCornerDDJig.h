// Asks for the corner of a rectangle while its sides show how long they are. Typed ones hold.
#pragma once

#include "jigs/ZrPointDDJig.h"

class ZrCornerDDJig : public ZrPointDDJig
{
public:
    enum class From { Corner, Centre };
    ZrCornerDDJig(const ZrGePoint3d& basePoint, From from);

    Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value) override;

private:
    enum Side { AlongX = 1, AlongY };

    void addSizes(ZrArray<ZrDbDimData*>& sizes) override;
    void placeSize(ZrDbDimData& size, double scale) override;
    ZrGePoint3d constrained(const ZrGePoint3d& pointer) const override;
    bool holdsSizes() const override { return m_heldX || m_heldY; }

    const double m_share; // of a side, that lies between the first point and the corner
    std::optional<double> m_heldX, m_heldY;
};
