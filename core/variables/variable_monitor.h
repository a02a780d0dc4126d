// What the status line tells about system variables that somebody watches and that have changed.
#pragma once

class IZrSysvarMonitor
{
public:
    virtual int differenceNumber() = 0; // watched variables that aren't as they should be
    virtual bool isBalloonAlertEnabled() = 0;

protected:
    ~IZrSysvarMonitor() = default;
};

class IZrSysvarMonitorAction
{
public:
    virtual ~IZrSysvarMonitorAction() = default;
    virtual void onOperationEnded(IZrSysvarMonitor& monitor) = 0;
};

// Passes the number on to the host, and asks for a notice when it has grown.
class ZrSysvarMonitorActionUIStatusUpdate : public IZrSysvarMonitorAction
{
public:
    void onOperationEnded(IZrSysvarMonitor& monitor) override;
};
