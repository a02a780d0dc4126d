// The tabs of the layouts of a drawing, which nobody sees: Ctrl with the paging keys goes from one to the
// next.
#pragma once

#include "layouts/ZrApLayoutBarImp.h"

class LayoutTabs final : public IZrApZorvLayoutBar
{
public:
    // They are read when somebody wants another one, and none is ever chosen together with others.
    void enable(bool enabled) override { m_isEnabled = enabled; }
    void update() override {}
    void deselectAllLayoutTabs() override {}
    bool switchToPreviousOrNextTab(bool next) override;

private:
    bool m_isEnabled = true;
};
