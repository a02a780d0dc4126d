// Sizes of an object beside one of its grips. While the grip is dragged they follow it, and the user may type
// into them.
#pragma once

#include <memory>
#include <optional>

#include "database/ZrDbMultiModesGripPE.h"
#include "grips/grips.h"
#include "jigs/ZirDDJig.h"

class ZrDynamicDimManager;

class GripSizes
{
public:
    enum Use { WhileHovered, WhileDragged };

    GripSizes(const grip& place, Use use, unsigned mode = 0);
    ~GripSizes();
    GripSizes(const GripSizes&) = delete;
    GripSizes& operator=(const GripSizes&) = delete;

    const ZrArray<ZrDbDimData*>& records() const { return m_records; } // the objects' own first
    void follow(const ZrGePoint3d& place);

    // While it is dragged
    void show(bool on);
    ZrGePoint3d constrained(const ZrGePoint3d& place) const; // by a typed size that holds
    std::optional<ZrGePoint3d> held() const; // where that puts the grip; none: nothing is typed
    // The user has typed one, and perhaps goes on to another. None: it applies to the object directly.
    std::optional<ZrGePoint3d> takeTyped(const ZrGeVector3d& way);

private:
    enum Kind { Length, Change, Angle, kinds };

    void addMeasures(const gripee& claim, Use use, unsigned mode);
    ZrGeVector3d directionTo(const ZrGePoint3d& place, const ZrGePoint3d& from) const;
    ZrGePoint3d placeFor(const ZrDbDimData& record, double value, const ZrGePoint3d& near) const;

    ZirDDJig::UcsPlane m_plane = ZirDDJig::getUcsPlane();
    ZrGePoint3d m_grip, m_place; // where it was, and is
    std::vector<GripMeasure> m_measures;
    ZrArray<ZrDbDimData*> m_records;
    std::unique_ptr<ZrDynamicDimManager> m_manager;
    struct Held {
        const ZrDbDimData* record;
        double value;
    };
    std::vector<Held> m_held; // of one place that is measured from
};
