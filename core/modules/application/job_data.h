// Files of a job that somebody wants uploaded or fetched. Modules do that; this passes on who wants what, and
// then what became of it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/listeners.h"

struct ZrJDSFile {
    std::string name, place;
    std::map<std::string, std::string> properties = {};
};
struct ZrJDSRequest {
    std::string job, folder;
    std::vector<ZrJDSFile> files = {};
};

// Carries requests out.
class ZrJobDataServiceReactor
{
public:
    virtual void upload(const ZrJDSRequest& request) = 0;
    virtual void download(const ZrJDSRequest& request) = 0;

protected:
    ~ZrJobDataServiceReactor() = default;
};

// Hears of their end.
class ZrJobDataServiceHandler
{
public:
    virtual void uploadHasEnded(const ZrJDSRequest& request, bool isDone) = 0;
    virtual void downloadHasEnded(const ZrJDSRequest& request, bool isDone) = 0;

protected:
    ~ZrJobDataServiceHandler() = default;
};

class ZrJobDataService
{
public:
    static ZrJobDataService& instance()
    {
        static ZrJobDataService service;
        return service;
    }
    void addReactor(ZrJobDataServiceReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrJobDataServiceReactor* reactor) { m_reactors.remove(reactor); }
    void registerHandler(ZrJobDataServiceHandler* handler) { m_handlers.add(handler); }
    void unregisterHandler(ZrJobDataServiceHandler* handler) { m_handlers.remove(handler); }

    void upload(const ZrJDSRequest& request)
    {
        m_reactors.notify([&](ZrJobDataServiceReactor* each) { each->upload(request); });
    }
    void download(const ZrJDSRequest& request)
    {
        m_reactors.notify([&](ZrJobDataServiceReactor* each) { each->download(request); });
    }
    void handleUploadComplete(const ZrJDSRequest& request, bool isDone)
    {
        m_handlers.notify([&](ZrJobDataServiceHandler* each) { each->uploadHasEnded(request, isDone); });
    }
    void handleDownloadComplete(const ZrJDSRequest& request, bool isDone)
    {
        m_handlers.notify([&](ZrJobDataServiceHandler* each) { each->downloadHasEnded(request, isDone); });
    }

private:
    ListenerList<ZrJobDataServiceReactor*> m_reactors;
    ListenerList<ZrJobDataServiceHandler*> m_handlers;
};
