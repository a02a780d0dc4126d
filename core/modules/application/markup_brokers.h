// Connect modules that don't know each other: those who find markups in pictures of a drawing or fetch them,
// and those who ask for them. Nothing is found or fetched here.
#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/listeners.h"
#include "runtime/ZrString.h"

class ZrFeedbackParams;
struct VylMarkupRawInfo;
struct VylPdfLoadParams;

struct ZrMarkupParams {
    ZrString id; // of the request
    ZrString texts[3];
};

struct ZrMarkupResponse {
    ZrString id;
    long long value = 0;
    ZrString text;
};

class ZrMsgMarkupDetectionReactor // looks for markups
{
public:
    virtual bool imageDetect(const ZrMarkupParams& request) = 0; // true: an answer will come
    virtual bool assistFeedback(const ZrFeedbackParams& feedback) = 0;

protected:
    ~ZrMsgMarkupDetectionReactor() = default;
};

class ZrMsgMarkupDetectionHandler // waits for them
{
public:
    virtual void handleImageDetectionResult(const ZrMarkupResponse& response) = 0;
    virtual void handleFeedbackResult(const ZrMarkupResponse& response) = 0;

protected:
    ~ZrMsgMarkupDetectionHandler() = default;
};

class ZrMsgMarkupDetectionManager
{
public:
    static ZrMsgMarkupDetectionManager* instance();

    void addReactor(ZrMsgMarkupDetectionReactor* reactor);
    void removeReactor(ZrMsgMarkupDetectionReactor* reactor);
    bool ready() const { return m_isReady; } // somebody looks for markups; any thread may ask
    void registerMarkupDetectionHandler(ZrMsgMarkupDetectionHandler* handler) { m_handler = handler; }
    void unregisterMarkupDetectionHandler() { m_handler = nullptr; }

    // All are asked. True: one of them at least will answer.
    bool imageDetect(const ZrMarkupParams& request);
    bool assistFeedback(const ZrFeedbackParams& feedback);

    void handleImageDetectionResult(const ZrMarkupResponse& response);
    void handleFeedbackResult(const ZrMarkupResponse& response);

    // By the request's id; null when there was none.
    const ZrMarkupParams* getMarkupParams(const ZrString& id) const;
    const ZrMarkupResponse* getMarkupResponse(const ZrString& id) const; // empty until it comes

private:
    struct Request {
        ZrMarkupParams params;
        ZrMarkupResponse response;
    };

    ListenerList<ZrMsgMarkupDetectionReactor*> m_reactors;
    ZrMsgMarkupDetectionHandler* m_handler = nullptr;
    std::map<ZrString, Request> m_requests;
    std::atomic<bool> m_isReady = false;

    template <class Ask> bool askAll(const Ask& ask);
};

class IZrVylMarkupDownloadHandler
{
public:
    virtual ~IZrVylMarkupDownloadHandler() = default;
    virtual bool getFileInfo(VylPdfLoadParams& parameters) = 0;
    virtual void setMarkupsResult(bool isDone, std::filesystem::path folder,
                                  const std::vector<VylMarkupRawInfo>& markups) = 0;
    virtual void imageGenerated(std::filesystem::path file, int first, int second) = 0;
    virtual void abort() = 0;
};

// One handler for each download, which has a key. Calls for a download without one do nothing.
class ZrVylMarkupDownloadManager
{
public:
    static ZrVylMarkupDownloadManager* instance();

    // False: another one is still at work.
    bool registerHandler(const std::wstring& key, std::weak_ptr<IZrVylMarkupDownloadHandler> handler);
    bool unregisterHandler(const std::wstring& key); // true: there was none

    bool getVYLFileInfo(const std::wstring& key, VylPdfLoadParams& parameters);
    void setVylMarkupsResult(const std::wstring& key, bool isDone, const std::filesystem::path& folder,
                             const std::vector<VylMarkupRawInfo>& markups);
    void markupImageGenerated(const std::wstring& key, const std::filesystem::path& file, int first,
                              int second);
    void abortDownload(const std::wstring& key);

private:
    std::map<std::wstring, std::weak_ptr<IZrVylMarkupDownloadHandler>> m_handlers;

    std::shared_ptr<IZrVylMarkupDownloadHandler> handlerOf(const std::wstring& key) const;
};
