#include "documents/private/recent_notices.h"

#include <algorithm>
#include <utility>

namespace
{
using RecentNotices::Notice;

struct Waiting {
    ZrApRecentDocument* document;
    Notice notice;
    std::unique_ptr<ZrApRecentDocument> removed; // lives until that is told
};

std::vector<Waiting> waiting;
bool isSuspended = false;

void tellNow(const Waiting& change)
{
    for (ZrApRecentDocumentReactor* const each : std::vector(RecentNotices::followers()))
        if (std::ranges::find(RecentNotices::followers(), each) !=
            RecentNotices::followers().end()) // it may have gone meanwhile
            (each->*change.notice)(*change.document);
}

void take(Waiting change)
{
    if (!isSuspended)
        return tellNow(change);
    std::erase_if(waiting, [&](const Waiting& each) { return each.document == change.document; });
    waiting.push_back(std::move(change));
}
} // namespace

std::vector<ZrApRecentDocumentReactor*>& RecentNotices::followers()
{
    static std::vector<ZrApRecentDocumentReactor*> all;
    return all;
}

void RecentNotices::tell(ZrApRecentDocument& document, Notice notice)
{
    take({&document, notice, nullptr});
}

void RecentNotices::tellRemoved(std::unique_ptr<ZrApRecentDocument> document)
{
    ZrApRecentDocument* const removed = document.get();
    take({removed, &ZrApRecentDocumentReactor::documentRemoved, std::move(document)});
}

RecentNotices::Suspend::Suspend() : m_isOutermost(!std::exchange(isSuspended, true)) {}

RecentNotices::Suspend::~Suspend()
{
    if (!m_isOutermost)
        return;
    isSuspended = false;
    for (const Waiting& each : std::exchange(waiting, {}))
        tellNow(each);
}
