// A list of views in a window of the host: it shows which one the user has chosen last.
#pragma once

class IZrApViewStateHost
{
public:
    virtual ~IZrApViewStateHost() = default;
    virtual void select(const wchar_t* name) = 0; // one of the named ones
    // 0 to 5: top, bottom, front, back, left, right; then the isometric ones.
    virtual void select(int preset) = 0;
    virtual void clear() = 0; // the user sees something else by now
};

// Stands in for the window: nothing happens where the host has none.
class ZrApViewStateImp final : public IZrApViewStateHost
{
public:
    static ZrApViewStateImp* current();
    void setHost(IZrApViewStateHost* host) { m_host = host; } // null: none any more

    void select(const wchar_t* name) override;
    void select(int preset) override;
    void clear() override;

private:
    IZrApViewStateHost* m_host = nullptr;
};
