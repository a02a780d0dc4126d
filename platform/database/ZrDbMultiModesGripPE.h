// What one grip can do to its object besides stretching it, such as to add or to remove a vertex.
#pragma once

#include <functional>
#include <vector>

#include "database/ZrDbGripData.h"
#include "runtime/ZrRxObject.h"

class ZrDbEntity;

struct GripMode {
    enum Answer { Place, Angle, Distance };

    unsigned id = 0;                // the object's own number of it
    ZrString name;                  // in menus
    ZrString heading{}, question{}; // empty: those of stretching
    Answer answer = Place;
    bool actsAtOnce = false; // from the menu: no place matters
    bool isInForce = false;  // what it would do is so already
    ZrString command{};      // runs instead
};

// A size of the object: how far the grip is from a place.
struct GripMeasure {
    ZrGePoint3d from;
    bool isRadius = false; // its direction says nothing
    bool isOnLine = false; // the grip goes straight to it or away from it, and nowhere else
    // For a place that moves as the grip does, like the centre of an arc whose ends stay: where it is then,
    // and where the grip has to be for a size.
    std::function<ZrGePoint3d(const ZrGePoint3d& grip)> fromFor{};
    std::function<ZrGePoint3d(double size)> gripFor{};
    // For a length along a curve, which no straight size shows: how much longer it gets. gripFor takes that.
    std::function<double(const ZrGePoint3d& grip)> growthFor{};

    ZrGePoint3d fromAt(const ZrGePoint3d& grip) const { return fromFor ? fromFor(grip) : from; }
};

class ZrDbMultiModesGripPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbMultiModesGripPE)

public:
    // The first one is that of a plain grip, which moveGrip never hears of. Fewer than two: it has no others.
    virtual std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const = 0;
    // The grip goes that way; for an angle it points there, and a distance is as long.
    virtual Zorv::ErrorStatus moveGrip(ZrDbEntity& entity, const ZrDbGripData& grip, unsigned mode,
                                       const ZrGeVector3d& way) const = 0;
    virtual std::vector<GripMeasure> measures(const ZrDbEntity&, const ZrDbGripData&, unsigned /*mode*/) const
    {
        return {};
    }
    virtual bool isExtra(const ZrDbEntity&, const ZrDbGripData&) const
    {
        return false;
    } // left out by GRIPS 1
};
