// Circles where the boundary of an area is open.
#pragma once

#include <memory>
#include <vector>

#include "viewaids/OverlayPicture.h"

class DeadEnds // one a document
{
public:
    void add(const ZrGePoint3d& centre) { m_centres.push_back(centre); }
    bool show(); // false: none is seen
    void erase();

private:
    std::vector<ZrGePoint3d> m_centres;
    std::unique_ptr<OverlayPicture> m_picture;
};
