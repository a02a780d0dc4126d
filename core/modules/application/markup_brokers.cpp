#include "modules/application/markup_brokers.h"

ZrMsgMarkupDetectionManager* ZrMsgMarkupDetectionManager::instance()
{
    static ZrMsgMarkupDetectionManager manager;
    return &manager;
}

void ZrMsgMarkupDetectionManager::addReactor(ZrMsgMarkupDetectionReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
    m_isReady = !m_reactors.isEmpty();
}

void ZrMsgMarkupDetectionManager::removeReactor(ZrMsgMarkupDetectionReactor* reactor)
{
    m_reactors.remove(reactor);
    m_isReady = !m_reactors.isEmpty();
}

template <class Ask> bool ZrMsgMarkupDetectionManager::askAll(const Ask& ask)
{
    bool isAnswered = false;
    m_reactors.notify([&](ZrMsgMarkupDetectionReactor* reactor) { isAnswered |= ask(*reactor); });
    return isAnswered;
}

bool ZrMsgMarkupDetectionManager::imageDetect(const ZrMarkupParams& request)
{
    m_requests[request.id] = {request, {}};
    return askAll([&](ZrMsgMarkupDetectionReactor& reactor) { return reactor.imageDetect(request); });
}

bool ZrMsgMarkupDetectionManager::assistFeedback(const ZrFeedbackParams& feedback)
{
    return askAll([&](ZrMsgMarkupDetectionReactor& reactor) { return reactor.assistFeedback(feedback); });
}

void ZrMsgMarkupDetectionManager::handleImageDetectionResult(const ZrMarkupResponse& response)
{
    if (!m_handler)
        return;
    if (const auto known = m_requests.find(response.id); known != m_requests.end())
        known->second.response = response;
    m_handler->handleImageDetectionResult(response);
}

void ZrMsgMarkupDetectionManager::handleFeedbackResult(const ZrMarkupResponse& response)
{
    if (m_handler)
        m_handler->handleFeedbackResult(response);
}

const ZrMarkupParams* ZrMsgMarkupDetectionManager::getMarkupParams(const ZrString& id) const
{
    const auto known = m_requests.find(id);
    return known == m_requests.end() ? nullptr : &known->second.params;
}

const ZrMarkupResponse* ZrMsgMarkupDetectionManager::getMarkupResponse(const ZrString& id) const
{
    const auto known = m_requests.find(id);
    return known == m_requests.end() ? nullptr : &known->second.response;
}

// Downloads

ZrVylMarkupDownloadManager* ZrVylMarkupDownloadManager::instance()
{
    static ZrVylMarkupDownloadManager manager;
    return &manager;
}

// The answer keeps the handler alive while it works, also when it takes itself off.
std::shared_ptr<IZrVylMarkupDownloadHandler>
ZrVylMarkupDownloadManager::handlerOf(const std::wstring& key) const
{
    const auto known = m_handlers.find(key);
    return known == m_handlers.end() ? nullptr : known->second.lock();
}

bool ZrVylMarkupDownloadManager::registerHandler(const std::wstring& key,
                                                 std::weak_ptr<IZrVylMarkupDownloadHandler> handler)
{
    if (handlerOf(key))
        return false;
    m_handlers[key] = std::move(handler);
    return true;
}

bool ZrVylMarkupDownloadManager::unregisterHandler(const std::wstring& key)
{
    return m_handlers.erase(key) == 0;
}

bool ZrVylMarkupDownloadManager::getVYLFileInfo(const std::wstring& key, VylPdfLoadParams& parameters)
{
    const auto handler = handlerOf(key);
    return handler && handler->getFileInfo(parameters);
}

void ZrVylMarkupDownloadManager::setVylMarkupsResult(const std::wstring& key, bool isDone,
                                                     const std::filesystem::path& folder,
                                                     const std::vector<VylMarkupRawInfo>& markups)
{
    if (const auto handler = handlerOf(key))
        handler->setMarkupsResult(isDone, folder, markups);
}

void ZrVylMarkupDownloadManager::markupImageGenerated(const std::wstring& key,
                                                      const std::filesystem::path& file, int first,
                                                      int second)
{
    if (const auto handler = handlerOf(key))
        handler->imageGenerated(file, first, second);
}

void ZrVylMarkupDownloadManager::abortDownload(const std::wstring& key)
{
    if (const auto handler = handlerOf(key))
        handler->abort();
}
