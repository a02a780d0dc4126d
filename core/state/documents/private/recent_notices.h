// Tells who listens what becomes of recent documents. While an action runs all waits, and of several changes
// of one document only the last is told.
#pragma once

#include "documents/recent_documents.h"

namespace RecentNotices
{
using Notice = void (ZrApRecentDocumentReactor::*)(ZrApRecentDocument& document);

std::vector<ZrApRecentDocumentReactor*>& followers();
void tell(ZrApRecentDocument& document, Notice notice);
void tellRemoved(std::unique_ptr<ZrApRecentDocument> document);

class Suspend // those inside of another one do nothing
{
public:
    Suspend();
    ~Suspend();
    Suspend(const Suspend&) = delete;
    Suspend& operator=(const Suspend&) = delete;

private:
    bool m_isOutermost;
};
} // namespace RecentNotices
