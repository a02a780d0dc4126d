// Long work shown by the host's progress bar. Workers may step it: they are not heard.
#pragma once

#include "database/progress_meter.h"

class ProgressMeter : public ZrDbHostApplicationProgressMeter
{
public:
    void start(const wchar_t* label) override;
    void stop() override;
    void meterProgress() override;
    void setLimit(int steps) override;

private:
    int m_limit = 100;
    int m_position = 0;
};
