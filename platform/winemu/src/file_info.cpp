/*
 * Keeps pointers to handlers and asks them in the order in which they were added; the first that
 * handles a path is the answer. The handlers aren't owned, so each must be removed before it is
 * destroyed.
 */
#include "winemu/file_info.h"

#include <algorithm>
#include <vector>

namespace
{
std::vector<const FileInfoHandler*> handlers;
}

void FileInfoHandlersManager::add(const FileInfoHandler& handler)
{
    handlers.push_back(&handler);
}

void FileInfoHandlersManager::remove(const FileInfoHandler& handler)
{
    // Takes out every entry of this handler, even if it was added twice.
    std::erase(handlers, &handler);
}

const FileInfoHandler* FileInfoHandlersManager::findFromFile(const ZrString& path)
{
    const auto found = std::ranges::find_if(handlers, [&](const auto* each) { return each->handles(path); });
    return found == handlers.end() ? nullptr : *found;
}
