#include "modules/sketching/sketch_tools.h"

#include <cmath>
#include <map>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbPolyline.h"
#include "gi/colour.h"
#include "runtime/ZrRxClass.h"
#include "sketching/private/strokes.h"
#include "sketching/sketch_grips.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace SketchV3 = Quenlark::Zorvexa::Core::Commands::SketchV3;

static std::map<int, SketchV3::StateChanged>& callbacks()
{
    static std::map<int, SketchV3::StateChanged> all;
    return all;
}

[[maybe_unused]] static const bool isFollowed = sketchToolChanged.follow([](SketchTool tool, short number) {
    ZrCmColor colour;
    colour.setColorIndex(number);
    for (const auto& [id, callback] : std::map(callbacks())) // one may take itself away
        callback(colour, tool);
});

int SketchV3::addStateChangedCallback(StateChanged callback)
{
    static int last = 0;
    if (!callback)
        return 0;
    callbacks()[++last] = std::move(callback);
    return last;
}

bool SketchV3::removeStateChangedCallback(int id)
{
    return callbacks().erase(id) > 0;
}

ZrString SketchV3::returnSketchObjectNameIfSketch(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (entity && isStroke(*entity))
        return entity->isKindOf(ZrDbPolyline::desc()) ? L"SketchHighlighter" : L"SketchPen";
    const ZrRxClass* const kind = id.objectClass();
    return kind ? ZrString(kind->name()) : ZrString();
}

double SketchV3::zredCalcDiagonalSegmentInWorldCoordinates(int number, double share)
{
    const ZrViewport* const viewport = findvport(number);
    return viewport ? share * std::hypot(viewport->pixelWidth(), viewport->pixelHeight()) *
                          viewport->scale().displayPerPixel
                    : 0;
}

bool SketchV3::zredSketchCheckPromptIfUCSPlaneEdgeWise()
{
    return isPlaneOnEdge();
}
