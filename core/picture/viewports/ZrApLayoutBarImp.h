// The tabs of the model and its layouts: a window of the host. The editor tells what changes, and asks for
// the next tab, since their order is the window's.
#pragma once

class IZrApZorvLayoutBar
{
public:
    virtual ~IZrApZorvLayoutBar() = default;
    virtual void enable(bool enabled) = 0; // off while the drawing is regenerated
    virtual void update() = 0;             // layouts may have come, gone or changed their names
    virtual void deselectAllLayoutTabs() = 0;
    virtual bool switchToPreviousOrNextTab(bool next) = 0; // false: it stays
};

// Stands in for the window: nothing happens where the host has none.
class ZrApLayoutBarImp final : public IZrApZorvLayoutBar
{
public:
    static ZrApLayoutBarImp* current();
    void setHost(IZrApZorvLayoutBar* host) { m_host = host; } // null: none any more

    void enable(bool enabled) override;
    void update() override;
    void deselectAllLayoutTabs() override;
    bool switchToPreviousOrNextTab(bool next) override;

private:
    IZrApZorvLayoutBar* m_host = nullptr;
};
