// The host's main window, as far as the core reaches it.
#pragma once

#include "hostui/ZrApWindow.h"

class IZrApZorvMainFrame : public IQnHostWindow
{
public:
    virtual bool setMenus(bool first, bool second, bool third) = 0; // flags of the host
    virtual void setProcessedAltSequence(bool processed) = 0;       // a text editor took the key for itself
    virtual void enableFloatingWindows(bool enable) = 0;
};

// Passes all on to the host's frame; without one nothing happens.
class ZrApMainFrameImp : public IZrApZorvMainFrame
{
public:
    static ZrApMainFrameImp* theFrame()
    {
        static ZrApMainFrameImp frame;
        return &frame;
    }
    void setHost(IZrApZorvMainFrame* host) { m_host = host; }

    void* windowHandle() const override { return m_host ? m_host->windowHandle() : nullptr; }
    bool setMenus(bool first, bool second, bool third) override
    {
        return !m_host || m_host->setMenus(first, second, third);
    }
    void setProcessedAltSequence(bool processed) override
    {
        if (m_host)
            m_host->setProcessedAltSequence(processed);
    }
    void enableFloatingWindows(bool enable) override
    {
        if (m_host)
            m_host->enableFloatingWindows(enable);
    }

private:
    IZrApZorvMainFrame* m_host = nullptr;
};
