#pragma once

#include <memory>
#include <vector>

#include "geometry/points.h"

class ZrViewport;
struct ViewState;

// Corners are typed, and told by programs, in the user's plane. A viewport that sees this from its edge would
// take whatever lies above and below them, too. While this lives it looks straight at the plane, along the
// user's axes. Places that were clicked stay as they were seen.
class FacingPlane
{
public:
    explicit FacingPlane(const std::vector<ZrGePoint3d>& corners); // local
    ~FacingPlane();
    FacingPlane(const FacingPlane&) = delete;
    FacingPlane& operator=(const FacingPlane&) = delete;

private:
    bool areLost(const std::vector<ZrGePoint3d>& corners) const;
    void show(const ViewState& state);

    ZrViewport* const m_viewport;
    std::unique_ptr<const ViewState> m_before;
};
