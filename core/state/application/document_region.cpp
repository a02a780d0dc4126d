#include "application/document_region.h"

#include <algorithm>
#include <vector>

#include "application/ZrApAppImp.h"
#include "documents/ZrApDocImpManager.h"

namespace
{
// The last to come is the first to leave.
std::vector<DestroyedDocWatcher*>& watchers()
{
    static std::vector<DestroyedDocWatcher*> all;
    return all;
}

void leave(const DestroyedDocWatcher* watcher)
{
    const auto found = std::find(watchers().rbegin(), watchers().rend(), watcher);
    watchers().erase(std::next(found).base());
}
} // namespace

void DestroyedDocWatcher::setDocToWatch(ZrApDocument* document, bool watchInSdi)
{
    m_destroyed = false;
    m_watchInSdi = watchInSdi;
    if (document && !watchInSdi && ZrApAppImp::theApp()->GetSDIMode())
        document = nullptr;
    if (document && !m_document)
        watchers().push_back(this);
    else if (!document && m_document)
        leave(this);
    m_document = document;
}

void DestroyedDocWatcher::tellOfEnd(const ZrApDocument* document)
{
    std::erase_if(watchers(), [&](DestroyedDocWatcher* each) {
        if (each->m_document != document)
            return false;
        each->m_destroyed = each->m_watchInSdi || !ZrApAppImp::theApp()->GetSDIMode();
        each->m_document = nullptr;
        return true;
    });
}
