/*
 * Shows a tip after 1.2 seconds on the words, then changes it at once from part to part. follow()
 * gets the part under the pointer and starts a single timer; hasRested() shows the tip if there is
 * still a part and the throat is quiescent.
 */
#include "window/corner_tip.h"

#include <utility>

#include "application/current_drawing.h"
#include "dynamicinput/box_picture.h"
#include "throat/CCmdThroat.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

void CornerTip::follow(long long part)
{
    constexpr int milliseconds = 1200;
    if (std::exchange(m_part, part) == part)
        return;
    // Another part doesn't restart a running timer; the tip is then for the part reached last.
    if (part == 0)
        end();
    else if (m_picture)
        show(); // the next part at once
    else if (!m_timer)
        m_timer = ZrApViewImp::getImp(curView())->addTimer(milliseconds, hasRested, this, false);
}

void CornerTip::end()
{
    if (m_timer)
        ZrApViewImp::getImp(curView())->removeTimer(std::exchange(m_timer, 0));
    m_picture.reset();
    m_part = 0;
}

bool CornerTip::hasRested(void* tip, unsigned long long)
{
    auto& self = *static_cast<CornerTip*>(tip);
    // It fires once, so end() must not remove it again.
    self.m_timer = 0;
    if (self.m_part != 0 && CCmdThroat::IsQuiescent())
        self.show();
    return false;
}

void CornerTip::show()
{
    const CornerTipText text = m_find(m_part);
    m_picture.reset();
    if (!text.viewport || text.lines.empty())
        return;
    const int rows = ZrApViewImp::getImp(curView())->clientAreaSize().cy;
    m_picture.emplace().show({}, {{},
                                  text.viewport->pixelToDisplay({text.corner.x, rows - 1 - text.corner.y}),
                                  paintTip(*text.viewport, text.lines)});
}
