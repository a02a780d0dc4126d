// Lines that stand on the screen, and where.
#pragma once

#include "support/Drafting.h"
#include "support/lines.h"

#include "application/current_drawing.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

class ShownLines : public Drafting
{
protected:
    // Draws what nobody has drawn yet.
    void show()
    {
        ZrViewport& viewport = *GetCurVP();
        ZrDisplay& display = *ZrDisplay::curDisplay();
        ZrDbQuickSpaceIterator walk;
        if (!walk.setSpace(database()->modelSpaceId()))
            return;
        do {
            const auto* line = ZrDbLine::cast(walk.impEntity());
            ZrDbStub* const stub = walk.currentStub();
            if (!line || segmentOf(stub))
                continue;
            const auto at = [&](const ZrGePoint3d& point) {
                const ZrGePoint3d place = viewport.cvwtd(point);
                return viewport.cvdtsc({place.x, place.y});
            };
            const ZrPoint<int> from = at(line->startPoint()), to = at(line->endPoint());
            display.OpenSegment(segmentKey(stub), kMainMode, 0, 1, SegmentHints::Entity);
            display.AddVector(viewport.index(), from.x, from.y, to.x, to.y, ComplexColor::rgb(255, 255, 255),
                              kMainMode, {}, {}, {});
            stub->graphics->segment = static_cast<std::int64_t>(display.CloseSegment(kMainMode));
        } while (walk.nextStub());
    }

    Pixel at(double x, double y) const
    {
        const double local[3] = {x, y, 0};
        Pixel p;
        cvltp(local, &p.x, &p.y);
        p.y = ZrDisplay::curDisplay()->height() - 1 - p.y;
        return p;
    }

    // Height of each line that is left.
    std::string heights() const
    {
        std::string text;
        for (const PlainLine& line : linesOf(database()))
            text += std::to_string(static_cast<int>(line.from.y)) + ' ';
        return text;
    }
};
