#include "modules/sketching/sketch_tools.h"

#include <map>

#include "gi/colour.h"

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
