/*
 * Finds the folder in which the program is installed from the place of the runtime library itself,
 * and files shipped below it.
 */
#include "runtime/install.h"

#include "runtime/file_names.h"
#include "runtime/utf8.h"

#include <climits>
#include <cstdlib>
#include <dlfcn.h>
#include <filesystem>

namespace
{

ZrString findInstallFolder()
{
    Dl_info library;
    if (!dladdr(reinterpret_cast<void*>(&zr::installFolder), &library))
        return L".";
    char path[PATH_MAX];
    std::string folder = realpath(library.dli_fname, path) ? path : library.dli_fname;
    // From /opt/zorv/lib/libzrruntime.so the first cut leaves /opt/zorv/lib and the second
    // /opt/zorv.
    for (int up = 0; up < 2; ++up) // lib/libzrruntime.so
        folder.erase(folder.find_last_of('/') == std::string::npos ? 0 : folder.find_last_of('/'));
    return zr::fromUtf8(folder);
}

} // namespace

const ZrString& zr::installFolder()
{
    static const ZrString folder = findInstallFolder();
    return folder;
}

ZrString zr::shippedFile(const ZrString& path)
{
    const ZrString shipped = installFolder() + L"/share/zorv/support/" + withoutFolder(path);
    std::error_code error;
    // A file is no replacement for itself, so a path that already leads to the shipped one gives
    // an empty text. If path is missing, equivalent answers false and the shipped one counts.
    const bool isAnother = std::filesystem::is_regular_file(toUtf8(shipped), error) &&
                           !std::filesystem::equivalent(toUtf8(shipped), toUtf8(path), error);
    return isAnother ? shipped : ZrString();
}
