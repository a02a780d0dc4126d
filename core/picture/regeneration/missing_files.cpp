/*
 * Keeps the names in one set for each kind, in a part of the current document behind a single
 * mutex, so names noted twice by drawing threads come out once and sorted.
 */
#include "regeneration/missing_files.h"

#include <map>
#include <mutex>
#include <set>

#include "application/ZrDocGlobals.h"

namespace
{
struct MissingFiles { // of a document; threads that draw add some
    std::mutex mutex;
    std::map<MissingFile, std::set<ZrString>> names;
};

MissingFiles& missing()
{
    return GetDocGlobals()->part<MissingFiles>();
}
} // namespace

void noteMissingFile(MissingFile kind, const ZrString& name)
{
    const std::lock_guard lock(missing().mutex);
    missing().names[kind].insert(name);
}

void forgetMissingFilesOfPlot()
{
    const std::lock_guard lock(missing().mutex);
    missing().names.clear();
}

ZrString missingFilesOfPlot(MissingFile kind)
{
    const std::lock_guard lock(missing().mutex);
    ZrString all;
    // A kind without names gets an empty set here and gives an empty string.
    for (const ZrString& name : missing().names[kind])
        all += (all.empty() ? L"" : L", ") + name;
    return all;
}
