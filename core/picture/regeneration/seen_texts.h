// Texts for which hatches leave room: only where they are seen.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include <map>
#include <vector>

class ZrViewport;

// Remembers them: a referenced drawing may show thousands, and a hatch asks for each.
class SeenTexts
{
public:
    // That of an object at a place of a plane with that normal: blocks may show several. What lies on layer 0
    // of a block is seen where `layerOfBlock` is; -1: it lies in none.
    bool showAt(const ZrGePoint3d& place, const ZrGeVector3d& normal, ZrDbObjectId object,
                ZrViewport& viewport, int layerOfBlock);

private:
    struct Text {
        ZrGePoint3d middle;
        double size; // half of it
        bool isSeen;
    };
    const std::vector<Text>& textsOf(ZrDbObjectId reference, ZrViewport& viewport);

    std::map<std::pair<ZrDbObjectId, ZrViewport*>, std::vector<Text>> m_known;
};
