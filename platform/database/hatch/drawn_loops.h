// The loops that a hatch draws.
#pragma once

#include <deque>

#include "database/ZrDbImpHatch.h"

namespace zr
{

// Texts are cut out of it. Where two lie over each other that would be done twice, and the hatch run through
// both: so what they share is cut out once more.
class DrawnLoops
{
public:
    explicit DrawnLoops(const ZrDbImpHatch& hatch, bool heedsTexts = true);
    DrawnLoops(const DrawnLoops&) = delete;
    DrawnLoops& operator=(const DrawnLoops&) = delete;

    const std::vector<ZrDbImpHatch::Shown>& all() const { return m_all; }

private:
    void cutOnce();

    std::vector<ZrDbImpHatch::Shown> m_all;
    std::deque<ZrDbHatchLoop> m_shared;
};

} // namespace zr
