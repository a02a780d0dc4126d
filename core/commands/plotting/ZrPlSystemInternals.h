// What the plot classes share.
#pragma once

#include "plotting/ZrPlObject.h"
#include "runtime/ZrString.h"

class MR_Error_Handler;
class MR_Exception;
class ZorvPlotInternalServices;
class ZrPlPlotLogger;
class ZrRxResourceInstance;

// The application, as the plot classes see it.
class ZrPlHostAppServices
{
public:
    // Also what jobs in the background report.
    enum PlotStatus : int { kStarted = -5, kFinished = 2, kFinishedWithErrors = 3, kCancelled = 4 };

    virtual ~ZrPlHostAppServices() = default;
    virtual ZrPlPlotLogger* getPlotLogger() = 0;
    virtual ZorvPlotInternalServices* zorvInternalServices() = 0;
    virtual void updatePlotJobStatus(PlotStatus status, const wchar_t* text) = 0;
};

class ZrPlSystemInternals
{
public:
    static void setZrPlObjectImp(ZrPlObject* object, std::unique_ptr<ZrPlObjectImp> imp); // null: nothing
    static ZrPlObjectImp* getZrPlObjectImp(ZrPlObject* object) { return object->m_imp.get(); }
    static const ZrPlObjectImp* getConstZrPlObjectImp(const ZrPlObject* object)
    {
        return object->m_imp.get();
    }

    static void setHostAppServices(ZrPlHostAppServices* services); // the caller's
    static ZrPlHostAppServices* getHostAppServices();
    static ZrRxResourceInstance* getResourceInstance();
    static unsigned long plot_resource_handle(); // the module of messages, as errors of devices name it

    static ZrString GetPlottersDirectory(); // may be several, split by ";"
    // The file that keeps the settings of a device of that name.
    static ZrString BuildPC3Filename(const ZrString& device);
    // To the handler of devices, for the log alone: the user isn't asked.
    static void log_error(const MR_Exception& exception);
};

// While it lives, errors of devices go to the log alone.
class QuietDeviceErrors
{
public:
    explicit QuietDeviceErrors(bool quiet = true); // false: it changes nothing
    ~QuietDeviceErrors();
    QuietDeviceErrors(const QuietDeviceErrors&) = delete;
    QuietDeviceErrors& operator=(const QuietDeviceErrors&) = delete;

private:
    std::shared_ptr<MR_Error_Handler> m_handler;
    bool m_wasQuiet = false;
};

int ZrPlSetHostAppServices(ZrPlHostAppServices* services);
ZrPlHostAppServices* ZrPlGetHostAppServices();
