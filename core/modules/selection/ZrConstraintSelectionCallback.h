// Modules that take part while the user picks objects for geometric constraints. Callbacks belong to their
// module, which takes them back before they end; the last one registered is asked first.
#pragma once

#include "database/ZrDbFullSubentPath.h"

class ZrConstraintSelectionCallback
{
public:
    enum ConstraintType : int {}; // the module that asks for constraints numbers them

    virtual ~ZrConstraintSelectionCallback() = default;
    virtual void selectedObject(const ZrGePoint3d&, const ZrDbFullSubentPath&) {}
    virtual void inputPoint(const ZrGePoint3d&, ConstraintType, unsigned) {}
    virtual void aboutToSelect(ConstraintType, const ZrDbFullSubentPath&, bool&) {} // true: it may not be
};

void zredRegisterConstraintSelectionCallback(ZrConstraintSelectionCallback* callback);
void zredUnregisterConstraintSelectionCallback(ZrConstraintSelectionCallback* callback);
// Tells all that are registered. The first one that refuses an object decides.
ZrConstraintSelectionCallback* globalZrConstraintSelectionCallback();
