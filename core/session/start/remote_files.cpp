// Files that drawings name by an address. Whoever registered for the net fetches and sends them.
#include "application/ZrManageResource.h"
#include "pal/FileSystem.h"
#include "settings/internet_files.h"
#include "start/private/host_services.h"
#include "variables/system_variables.h"

namespace
{
// Modes of TransferFile.
enum Transfer { Asks = 1, Fetches = 2, Sends = 4, PastTheCache = 8 };
// Both answers count as success in getRemoteFile; whatever else comes back is reported as
// eNotFound.
constexpr int fetched = 20000, fetchedFromCache = 20001;

// The variable is read anew for each transfer, so a change counts from the next one. Only fetching
// and sending ask here; isURL and isRemoteFile answer regardless.
bool isForbidden()
{
    return getSysVarInt(L"SECUREREMOTEACCESS") != 0;
}

// Copies the path with its null or nothing at all: 10 characters need a size of 11. On false the
// buffer keeps the empty string that the callers put there.
bool give(const ZrString& path, wchar_t* buffer, std::size_t size)
{
    if (path.size() >= size)
        return false;
    std::copy_n(path.c_str(), path.size() + 1, buffer);
    return true;
}
} // namespace

bool ZorvHostApplicationServices::isURL(const wchar_t* name) const
{
    const ZrManageResource resources;
    ZrString local;
    // The null test has to stand first, since both questions use the name. An address that the
    // proxy doesn't recognise can still count by its form alone.
    return name &&
           (CProxyInet::GetProxyInet()->TransferFile(name, local, Asks, true) == CProxyInetImp::kIsRemote ||
            Quenlark::Zorvexa::PAL::FileSystem::isPathUrl(name));
}

// False also when the local path is known but too long for the buffer, which then holds an empty
// string.
bool ZorvHostApplicationServices::isRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size) const
{
    const ZrManageResource resources;
    if (!localFile || size == 0)
        return false;
    *localFile = L'\0';
    ZrString path;
    return url && CProxyInet::GetProxyInet()->IsRemoteFile(url, path) && give(path, localFile, size);
}

// The buffer is checked and emptied before the address and the permission are looked at, so once
// there is room for a character, each failure leaves an empty string and no old path.
Zorv::ErrorStatus ZorvHostApplicationServices::getRemoteFile(const wchar_t* url, wchar_t* localFile,
                                                             std::size_t size, bool ignoreCache) const
{
    const ZrManageResource resources;
    if (!localFile || size == 0)
        return Zorv::eBadArgument;
    *localFile = L'\0';
    if (!url)
        return Zorv::eBadArgument;
    if (isForbidden())
        return Zorv::eNoAccess;
    ZrString path;
    // The modes are bits: with ignoreCache the call passes 2 | 8, which is 10, otherwise 2.
    const int answer = CProxyInet::GetProxyInet()->TransferFile(
        url, path, ignoreCache ? Fetches | PastTheCache : Fetches, true);
    if (answer != fetched && answer != fetchedFromCache)
        return Zorv::eNotFound;
    return give(path, localFile, size) ? Zorv::eOk : Zorv::eBufferTooSmall;
}

Zorv::ErrorStatus ZorvHostApplicationServices::putRemoteFile(const wchar_t* url,
                                                             const wchar_t* localFile) const
{
    const ZrManageResource resources;
    if (!url || !localFile)
        return Zorv::eBadArgument;
    if (isForbidden())
        return Zorv::eNoAccess;
    // A string of its own, because TransferFile takes this argument by reference and writes the
    // path into it when it fetches.
    ZrString path = localFile;
    return CProxyInet::GetProxyInet()->TransferFile(url, path, Sends, true) == CProxyInetImp::kSent
               ? Zorv::eOk
               : Zorv::eWriteFailed;
}

bool ZorvHostApplicationServices::launchBrowserDialog(ZrString& url, const wchar_t* title,
                                                      const wchar_t* button, const wchar_t* start,
                                                      const wchar_t* registryRoot, bool openButton) const
{
    return zredLaunchBrowserDialog(url, title, button, start, registryRoot, openButton);
}

bool zredLaunchBrowserDialog(ZrString& url, const wchar_t* title, const wchar_t* button, const wchar_t* start,
                             const wchar_t* registryRoot, bool openButton)
{
    const ZrManageResource resources;
    ZrString chosen;
    const bool isChosen = CProxyInet::GetProxyInet()->LaunchBrowserDialog(chosen, title, button, start,
                                                                          registryRoot, openButton);
    // The caller's text is replaced in both cases; if nothing was chosen, it becomes empty.
    url = isChosen ? chosen : ZrString();
    return isChosen;
}
