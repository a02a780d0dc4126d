// Shows the user how far a long work on a drawing is.
#pragma once

class ZrDbHostApplicationProgressMeter
{
public:
    virtual ~ZrDbHostApplicationProgressMeter() = default;
    virtual void start(const wchar_t* label) = 0;
    virtual void stop() = 0;
    virtual void meterProgress() = 0; // one step
    virtual void setLimit(int steps) = 0;
};
