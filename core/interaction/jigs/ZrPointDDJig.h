// Asks for the next point while a segment from a fixed one shows its length and its angle.
#pragma once

#include <functional>
#include <optional>

#include "jigs/ShownLength.h"
#include "jigs/ZirDDJig.h"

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

    // A curve in place of the segment, made anew for each place of the pointer. Null: there is none for it.
    // Without a function there is only the rubber band.
    using CurveTo = std::function<std::unique_ptr<ZrDbEntity>(const ZrGePoint3d& point)>;
    void showCurve(CurveTo curveTo);
    // Where the length stands, if it isn't that from the first point to the other.
    using Span = std::function<ShownLength(const ZrGePoint3d& point)>;
    void showLengthOf(Span span) { m_span = std::move(span); }
    void hideBand() { m_hidesBand = true; }

    ZrGeVector3d direction() const; // 1 long, in the world

    DragStatus sampler() override;
    bool update() override;
    ZrDbEntity* entity() const override;
    ZrArray<ZrDbDimData*>* dimData(double dimScale) override;
    Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value) override;

protected:
    enum Size { Length = 1, Angle = 2 };

    virtual DragStatus sample(ZrGePoint3d& point);
    bool goTo(const ZrGePoint3d& point); // false: no curve leads there, and all stays as it was
    const ZrGePoint3d& base() const { return m_base; }
    // Typed sizes count from there, whichever came first: an earlier one may have turned the result round.
    const ZrGePoint3d& pointer() const { return m_pointer; }
    const ZrGePoint3d& result() const { return m_result; }
    ZrGePoint3d pointAtAngle(double angle, double length) const;
    const ZirDDJig::UcsPlane& plane() const { return m_plane; }

    // Which sizes there are, and what typed ones do. The array owns what is added.
    virtual void addSizes(ZrArray<ZrDbDimData*>& sizes);
    virtual void placeSize(ZrDbDimData& size, double scale);
    virtual ZirDDJig::ShownTurn turn() const; // to the result, where only that is typed
    virtual ZrGePoint3d constrained(const ZrGePoint3d& pointer) const;
    virtual bool holdsSizes() const { return m_heldLength || m_heldAngle; }
    void markHeld(const ZrDbDimData& dimData, bool isHeld);
    const std::optional<double>& heldLength() const { return m_heldLength; }
    const std::optional<double>& heldAngle() const { return m_heldAngle; }
    const ZrString& keywords() const { return m_keywords; }
    int inputControls() const { return m_inputControls; }

private:
    const ZirDDJig::UcsPlane m_plane;
    const Mode m_mode;
    std::unique_ptr<ZrDbCurve> m_segment;
    CurveTo m_curveTo;
    std::unique_ptr<ZrDbEntity> m_curve;
    Span m_span;
    ZrGePoint3d m_base, m_pointer, m_result; // the first point, the pointer, what comes of it
    ZrGePoint3d m_current;                   // what the drag compares the pointer with
    ZrArray<ZrDbDimData*> m_sizes;
    ZrString m_keywords;
    int m_inputControls = 0;
    double m_startWidth = 0, m_endWidth = 0;
    bool m_showsLength = true, m_showsAngle = true, m_hidesBand = false;
    std::optional<double> m_heldLength, m_heldAngle; // typed; the pointer decides the rest

    bool addDimData();
    void updateDimData();
    ZrDbDimData* size(long long which) const;
    void moveEnd();
};
