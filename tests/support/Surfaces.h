// Surfaces that a user makes, and their areas in the order in which they were drawn.
#pragma once

#include "modeler/surface.h"
#include "support/Drafting.h"
#include "support/solids.h"

class Surfaces : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // Draws an object and gives its name.
        type("(defun draw (answers) (eval (cons 'command answers)) (entlast))\n");
    }
    void TearDown() override
    {
        cancel();
        type("EXTRUDE MO SO\n"); // it stays so until somebody chooses anew, and others want solids
        Drafting::TearDown();
    }
    std::vector<double> areas() const
    {
        std::vector<double> all;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub)) {
            const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(stub)};
            double area = NAN;
            if (const ZrDbSurface* const surface = ZrDbSurface::cast(entity)) {
                surface->getArea(area);
                all.push_back(std::round(area * 1e4) / 1e4);
            }
        }
        return all;
    }
    using Areas = std::vector<double>;
};
