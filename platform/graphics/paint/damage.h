// The parts of a picture that have to be painted anew.
#pragma once

#include "graphics/paint/viewports.h"

namespace zr
{

class Damage
{
public:
    void add(PixelRect area);
    // Of something that is drawn there. Most changes lie where others have been, and then cost next to
    // nothing.
    void add(int viewport, const ViewportState& shown, const LogicalBox& box);
    bool covers(int viewport, const LogicalBox& box) const
    {
        return m_covered.viewport == viewport && m_covered.box.contains(box);
    }
    void forgetCovered() { m_covered = {}; } // what a viewport shows may lie elsewhere now
    bool isEmpty() const { return m_areas.empty(); }
    std::vector<PixelRect> take(const PixelRect& picture); // none of them meets another

private:
    struct Covered {
        int viewport = -1;
        LogicalBox box;
    };
    std::vector<PixelRect> m_areas;
    Covered m_covered;
};

} // namespace zr
