// A module lets the user round a corner, and makes an action of it by which the arc follows its curves.
//
//     struct Following : ZrDbAssocFilletDataInterface { … } data;
//     zrdbAssocFillet(&data);
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrGePoint3d;

class ZrDbAssocFilletDataInterface
{
public:
    enum PolylineOption { Ends = 0, GoesOn = 1, IsPlain = 2 }; // IsPlain: the module leaves this corner alone

    virtual ~ZrDbAssocFilletDataInterface() = default;

    virtual void setAssocFilletRadius(double radius) = 0; // also each time the user gives another one
    virtual void setAssocFilletCurveId(int index,
                                       const ZrDbObjectId& curve) = 0; // 0 or 1, as they are picked
    virtual void addAssocFilletArcIdx(int segment) = 0;            // the arc became this one of a polyline
    virtual void setAssocFilletArcId(const ZrDbObjectId& arc) = 0; // or the polyline itself
    virtual void setAssocFilletCenter(const ZrGePoint3d& center) = 0;
    virtual void createAssocFilletAction() = 0; // all that was picked and made has been told
    virtual int getPolylineOption() = 0;        // PolylineOption, when both curves are known
};

// FILLET as the user knows it, always trimming. Closed curves are refused.
void zrdbAssocFillet(ZrDbAssocFilletDataInterface* data);

// Whoever makes such actions knows their arcs. FILLET gives one another radius when it is picked first, and
// takes none as the second curve.
class ZrDbAssocNetworkUtilities
{
public:
    virtual bool isAssociativeFilletArc(const ZrDbObjectId& object) const = 0;

    static const ZrDbAssocNetworkUtilities* getAssocNetworkUtilities(); // null: nobody makes any
    static void setAssocNetworkUtilities(const ZrDbAssocNetworkUtilities* utilities); // borrowed

protected:
    ~ZrDbAssocNetworkUtilities() = default;
};
