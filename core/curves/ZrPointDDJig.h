// Asks for the next point while a segment from a fixed one shows its length and its angle.
#pragma once

#include <optional>

#include "curves/ZirDDJig.h"

class ZrDb3PointAngularDimension;
class ZrDbAlignedDimension;
class ZrDbCurve;

class ZrPointDDJig : public ZrEdJig
{
public:
    // Who asks. Lines follow the pointer in space, all others stay at the height of the first point.
    enum Mode { Line = 1, Circle = 2, Arc = 3, Ellipse = 4, Other = 5 };

    ZrPointDDJig(const ZrGePoint3d& basePoint, Mode mode, bool drawsLine);
    ~ZrPointDDJig() override;

    DragStatus ddGetPoint(ZrGePoint3d& point); // world coordinates
    void setStartEndwidth(double start, double end);
    void setKeywords(const ZrString& keywords) { m_keywords = keywords; }
    void setInputControls(int controls)
    {
        m_inputControls = controls;
    } // UserInputControls; 0: the usual ones
    void setShownSizes(bool length, bool angle);
    bool isLengthNegative() const { return m_isLengthNegative; } // as typed
    bool isAngleNegative() const { return m_isAngleNegative; }

    DragStatus sampler() override;
    bool update() override;
    ZrDbEntity* entity() const override;
    ZrArray<ZrDbDimData*>* dimData(double dimScale) override;
    Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value) override;

private:
    enum Size { Length = 1, Angle = 2 };

    const ZirDDJig::UcsPlane m_plane;
    const Mode m_mode;
    std::unique_ptr<ZrDbCurve> m_segment;
    ZrGePoint3d m_base, m_current, m_result; // the first point, the pointer, what comes of it
    ZrArray<ZrDbDimData*> m_sizes;
    ZrString m_keywords;
    int m_inputControls = 0;
    double m_startWidth = 0, m_endWidth = 0;
    bool m_showsLength = true, m_showsAngle = true;
    bool m_isLengthNegative = false, m_isAngleNegative = false;
    std::optional<double> m_heldLength, m_heldAngle; // typed; the pointer decides the rest

    bool addDimData();
    void updateDimData();
    void updateLength(ZrDbAlignedDimension& dimension, double scale);
    void updateAngle(ZrDb3PointAngularDimension& dimension, double scale);
    ZrDbDimData* size(long long which) const;
    ZrGeVector3d direction() const;
    ZrGePoint3d pointAtAngle(double angle, double length) const;
    ZrGePoint3d constrained(const ZrGePoint3d& pointer) const;
};
