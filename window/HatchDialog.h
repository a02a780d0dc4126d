// How a hatch looks and what bounds it, for users who want a dialog for that (HPDLGMODE 1).
#pragma once

#include "hatch/ZrBHatchManager.h"

class MainWindow;

class HatchDialogs final : public IZrApHostHatch
{
public:
    explicit HatchDialogs(MainWindow& window) : m_window(window) { ZrApHostHatch::setHost(this); }
    ~HatchDialogs() { ZrApHostHatch::setHost(nullptr); }

    void showHatchDialog(HatchRun& run) override;

private:
    MainWindow& m_window;
};
