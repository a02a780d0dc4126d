// While it lives, the faces of these objects are out of the way: what they have hidden is seen between their
// lines. They have to be highlighted, for that draws all of these.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "viewports/view_scale.h"

class SpaceModel;
class ZrViewport;
struct ShownFaces;

class FacesLeftOut
{
public:
    explicit FacesLeftOut(const std::vector<ZrDbObjectId>& objects);
    ~FacesLeftOut();
    FacesLeftOut(const FacesLeftOut&) = delete;
    FacesLeftOut& operator=(const FacesLeftOut&) = delete;

private:
    struct Gap { // in the picture of a viewport
        int viewport;
        std::shared_ptr<ShownFaces> faces;
        DisplayRect place;
    };
    void fill(ZrViewport& viewport, const DisplayRect& place, SpaceModel& model) const;

    const std::set<ZrDbObjectId> m_objects;
    std::vector<Gap> m_gaps;
};
