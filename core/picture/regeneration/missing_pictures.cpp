/*
 * Keeps the names of pictures in a sorted set of the current document, behind a mutex, and joins
 * them on request.
 */
#include "regeneration/missing_pictures.h"

#include <mutex>
#include <set>

#include "application/ZrDocGlobals.h"

namespace
{
struct MissingPictures { // of a document; threads that draw add some
    std::mutex mutex;
    std::set<ZrString> names;
};

MissingPictures& missing()
{
    return GetDocGlobals()->part<MissingPictures>();
}
} // namespace

void noteMissingPicture(const ZrString& name)
{
    const std::lock_guard lock(missing().mutex);
    missing().names.insert(name);
}

void forgetMissingPicturesOfPlot()
{
    const std::lock_guard lock(missing().mutex);
    missing().names.clear();
}

ZrString missingPicturesOfPlot()
{
    const std::lock_guard lock(missing().mutex);
    ZrString all;
    // A picture noted several times is named once; "b" and "a" give "a, b", and no names an empty
    // string.
    for (const ZrString& name : missing().names)
        all += (all.empty() ? L"" : L", ") + name;
    return all;
}
