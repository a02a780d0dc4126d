/*
 * Finds the file that a path means when its spelling differs from the disk in letter case or
 * separators. fileToRead and fileToWrite swap the separators, make a relative path absolute and
 * pass it to asOnDisk or inFolderOnDisk, which mend the folders from the nearest one that exists
 * downwards. Names without an exact match go to findFolded, whose folder listings are shared by
 * all threads under one mutex.
 */
#include "runtime/paths/folders.h"

#include "runtime/CQnUiPathname.h"
#include "runtime/encoded_text.h"
#include "runtime/named_files.h"
#include "runtime/text_keys.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <climits>
#include <ctime>
#include <dirent.h>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>
#include <unordered_map>

namespace
{

ZrString keyOf(const ZrString& name)
{
    return zr::fold(zr::composed(name));
}

// What a folder holds, by the keys of names; an empty text stands for several that share one.
struct Listing {
    // Taken before the names are read, so a change during the reading leaves an older time here
    // and the next question reads again.
    timespec changed;
    std::unordered_map<ZrString, ZrString> names;
};

// Counts whole seconds: a change at 100.9 is recent at 101.9 and no longer at 102.0. A time in the
// future is recent too.
bool isRecent(const timespec& changed)
{
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return now.tv_sec - changed.tv_sec < 2; // another change may bear the same time
}

Listing read(const std::string& folder, const timespec& changed)
{
    Listing listing{changed, {}};
    DIR* opened = opendir(folder.c_str());
    if (!opened)
        return listing;
    while (const dirent* entry = readdir(opened)) {
        const ZrString name = zr::fromUtf8(entry->d_name);
        const auto [place, isFirst] = listing.names.try_emplace(keyOf(name), name);
        // The second name with a key empties the text, and later ones leave it empty: with Plan
        // and PLAN side by side neither is chosen.
        if (!isFirst)
            place->second.clear();
    }
    closedir(opened);
    return listing;
}

// Kept while the folder's time stands, so that a search along many folders costs one question each.
ZrString findFolded(const ZrString& folder, const ZrString& name)
{
    static std::mutex mutex;
    static std::unordered_map<std::string, Listing> listings;

    const std::string path = zr::toUtf8(folder);
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || !S_ISDIR(status.st_mode))
        return {};
    // Held to the end, since listing refers into the map and another thread could replace the
    // entry.
    const std::lock_guard lock(mutex);
    const auto known = listings.find(path);
    const bool isCurrent = known != listings.end() && known->second.changed.tv_sec == status.st_mtim.tv_sec &&
                           known->second.changed.tv_nsec == status.st_mtim.tv_nsec &&
                           !isRecent(status.st_mtim);
    const Listing& listing =
        isCurrent ? known->second : listings.insert_or_assign(path, read(path, status.st_mtim)).first->second;
    const auto found = listing.names.find(keyOf(name));
    return found == listing.names.end() ? ZrString() : found->second;
}

bool exists(const ZrString& path)
{
    struct stat status;
    return stat(zr::toUtf8(path).c_str(), &status) == 0;
}

} // namespace

ZrString zr::asOnDisk(const ZrString& path)
{
    const std::size_t slash = path.rfind(L'/');
    if (slash == ZrString::npos || path.size() < 2 || exists(path))
        return path;
    if (slash + 1 == path.size())
        return asOnDisk(path.substr(0, slash)) + L'/';
    // Each call hands on a shorter path, down to one that exists or to the root. If /data/plans/a
    // is asked for and only /Data exists, the folder becomes /Data/plans and the name stays a.
    const ZrString folder = slash == 0 ? ZrString(L"/") : asOnDisk(path.substr(0, slash));
    const ZrString name = path.substr(slash + 1);
    const ZrString prefix = slash == 0 ? folder : folder + L'/', elsewhere = prefix + name;
    if (elsewhere != path && exists(elsewhere))
        return elsewhere;
    const ZrString found = findFolded(folder, name);
    return prefix + (found.empty() ? name : found);
}

ZrString zr::inFolderOnDisk(const ZrString& path)
{
    const std::size_t slash = path.rfind(L'/');
    if (slash == ZrString::npos || slash == 0 || exists(path))
        return path;
    const ZrString folder = asOnDisk(path.substr(0, slash)), name = path.substr(slash + 1);
    const bool mayBeSpelledOtherwise = std::ranges::any_of(name, [](wchar_t each) { return each >= 0x80; });
    const ZrString found = mayBeSpelledOtherwise ? findFolded(folder, name) : ZrString();
    // An entry that differs in letter case is not taken, so writing é beside É keeps é; only one
    // that is equal once composed lends its spelling.
    return folder + L'/' + (composed(found) == composed(name) ? found : name);
}

ZrString zr::withOwnSeparators(const ZrString& path)
{
    return path.find(L'\\') == ZrString::npos || exists(path) ? path : ZrString(path).replaceAll(L"\\", L"/");
}

template <ZrString (*find)(const ZrString&)> static ZrString findNamed(const ZrString& named)
{
    const ZrString path = zr::withOwnSeparators(named);
    char folder[PATH_MAX];
    if (path.starts_with(L"/") || !getcwd(folder, sizeof folder))
        return find(path);
    // The working folder exists, so finding leaves it as it is, and cutting off its length gives a
    // relative path back.
    const ZrString here = zr::fromUtf8(folder) + L'/';
    return find(here + path).substr(here.size());
}

ZrString zr::fileToRead(const ZrString& named)
{
    return findNamed<asOnDisk>(named);
}

ZrString zr::fileToWrite(const ZrString& named)
{
    return findNamed<inFolderOnDisk>(named);
}

// stat follows links, so a link and its target are the same; a file that is missing equals
// nothing, not even itself.
bool zr::isSameOnDisk(const ZrString& one, const ZrString& other)
{
    struct stat first, second;
    return stat(zr::toUtf8(one).c_str(), &first) == 0 && stat(zr::toUtf8(other).c_str(), &second) == 0 &&
           first.st_dev == second.st_dev && first.st_ino == second.st_ino;
}

// Whatever stat cannot reach counts as a new file, a link to nothing included.
int zr::pathKind(const ZrString& path)
{
    struct stat status;
    if (stat(zr::toUtf8(path).c_str(), &status) != 0)
        return PathKind::NewFile;
    return S_ISDIR(status.st_mode)   ? PathKind::Folder
           : S_ISREG(status.st_mode) ? PathKind::File
                                     : PathKind::Device;
}
