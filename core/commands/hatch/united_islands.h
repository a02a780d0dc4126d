// Objects that are selected within a hatch cut holes. Where several lie across each other these are one: an
// odd number of outlines would fill what two of them cover.
#pragma once

#include <memory>
#include <vector>

#include "geometry/box_tree.h"

class ZrDbHatch;
class ZrDbHatchLoop;

// Tells of a hatch with thousands of holes what matters to one area, before many are held against it.
class HatchByPlace
{
public:
    explicit HatchByPlace(const ZrDbHatch& hatch); // borrowed

    std::unique_ptr<ZrDbHatch> around(const std::vector<ZrDbHatchLoop>& area) const;

private:
    const ZrDbHatch& m_hatch;
    std::vector<zr::FlatBox> m_boxes; // of its loops
};

// Its objects cut that hole already, perhaps with others.
bool isLeftOut(const ZrDbHatchLoop& outline, const ZrDbHatch& hatch);
// The area lies within the hatch, and mostly where that is filled. Else it is a further one.
bool isIsland(const std::vector<ZrDbHatchLoop>& area, const ZrDbHatch& hatch);
void leaveOut(std::vector<ZrDbHatchLoop> island, ZrDbHatch& hatch);
