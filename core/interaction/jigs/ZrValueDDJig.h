// Asks for a length or an angle from a fixed point, while a curve shows what comes of it. A size that is
// typed at the pointer is the answer.
#pragma once

#include "jigs/ZrPointDDJig.h"

class CZrGetUserInput;

class ZrValueDDJig : public ZrPointDDJig
{
public:
    // One request with the input's own rules: a UDStatus.
    using Read = std::function<int(CZrGetUserInput& input, double& value)>;
    enum class Kind { Length, Angle }; // radians from the user's X axis

    // Controls: InputControl.
    ZrValueDDJig(const ZrGePoint3d& basePoint, Kind kind, Read read, unsigned controls);

    DragStatus ddGetValue(double& value);
    double value() const; // for the curve
    bool hasTypedAngle() const { return heldAngle().has_value(); }

    Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value) override;

private:
    DragStatus sample(ZrGePoint3d& point) override;
    ZirDDJig::ShownTurn turn() const override;
    ZrGePoint3d placeOf(double value) const;

    const Kind m_kind;
    const Read m_read;
    const unsigned m_controls;
    double m_value = 0;
};
