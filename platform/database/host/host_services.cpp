/*
 * Supplies the services that the database asks of its host, with answers that fit a process
 * without a program around it: errors, empty texts, null objects and calls that do nothing. A
 * program puts its own services in place with zrdbSetHostApplicationServices(); setting null
 * brings the plain ones back. The installed pointer, the lent values and the application variables
 * are shared by the whole process, whichever host object is asked.
 */
#include <cstdlib>
#include <map>

#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbHostApplicationServices.h"
#include "pal/Locale.h"
#include "runtime/abort.h"
#include "runtime/utf8.h"

ZR_RX_CLASS(ZrDbHostApplicationServices, L"ZrRxObject", nullptr)

using Host = ZrDbHostApplicationServices;

// Borrowed: whoever installs the services keeps them alive, and their destructor takes them out
// again.
static Host* installed = nullptr;
static std::map<ZrString, void*>& lentValues()
{
    // Only addresses are kept. Whoever lends one must keep what it points to alive for as long as
    // it may be asked for.
    static std::map<ZrString, void*> values;
    return values;
}

Host* zrdbHostApplicationServices()
{
    static Host plain;
    // The result is never null, so callers needn't test it.
    return installed ? installed : &plain;
}

Zorv::ErrorStatus zrdbSetHostApplicationServices(Host* services)
{
    installed = services;
    return Zorv::eOk;
}

Host::~ZrDbHostApplicationServices()
{
    // Services that were replaced earlier may be destroyed later, and must not take out their
    // successor.
    if (installed == this)
        installed = nullptr;
}

ZrDbAppSystemVariables* Host::applicationVariables() const
{
    // One set for all hosts: changing the services keeps the values of the variables.
    static ZrDbAppSystemVariables variables;
    return &variables;
}

void Host::zorvInternalSetvar(const wchar_t* name, void* address)
{
    // A second call with the same name replaces the address. A null address reads back like a name
    // that was never set.
    lentValues()[name] = address;
}

void* Host::zorvInternalGetvar(const wchar_t* name) const
{
    const auto found = lentValues().find(name);
    return found == lentValues().end() ? nullptr : found->second;
}

void Host::fatalError(const wchar_t* text)
{
    zrrx_abort(text);
}

const wchar_t* Host::getEnv(const wchar_t* name)
{
    // The returned pointer leads into this string and holds only until the next call, so callers
    // copy what they want to keep.
    static ZrString value;
    const char* const found = std::getenv(zr::toUtf8(name).c_str());
    value = zr::fromUtf8(found);
    // Null tells an unset variable from one that is set but empty.
    return found ? value.c_str() : nullptr;
}

// What holds without a program around the drawings.
Zorv::ErrorStatus Host::findFile(wchar_t*, int, const wchar_t*, ZrDbDatabase*, FindFileHint)
{
    // The buffer isn't written to, so callers must look at the status before they read it.
    return Zorv::eNotFound;
}
Zorv::ErrorStatus Host::getRoamableRootFolder(const wchar_t*& folder)
{
    // The comma clears the pointer before the error is returned, so a caller that overlooks the
    // status finds null and not an uninitialised address. The other folders do the same.
    return folder = nullptr, Zorv::eNotFound;
}
Zorv::ErrorStatus Host::getLocalRootFolder(const wchar_t*& folder)
{
    return folder = nullptr, Zorv::eNotFound;
}
Zorv::ErrorStatus Host::getAllUsersRootFolder(const wchar_t*& folder)
{
    return folder = nullptr, Zorv::eNotFound;
}
Zorv::ErrorStatus Host::getGraphicsCacheFolder(const wchar_t*& folder)
{
    return folder = nullptr, Zorv::eNotFound;
}
unsigned Host::getTempPath(unsigned, wchar_t*)
{
    // A length of zero, with nothing written to the buffer.
    return 0;
}
void Host::reportUnhandledZrxException(const wchar_t*, const wchar_t*) {}
bool Host::userBreak(bool)
{
    return false;
}
void Host::displayChar(wchar_t) {}
void Host::displayString(const wchar_t*, int) {}
Zorv::ErrorStatus Host::selectFile(ZrDbFileSelection&)
{
    return Zorv::eNoFileChosen;
}
Zorv::ErrorStatus Host::registerSelectFileCallback(const wchar_t*, ZrDbSelectFileCallback, bool, bool)
{
    // Registering is refused, which is why the list of clients below has nothing to add.
    return Zorv::eNotApplicable;
}
const wchar_t* Host::primaryClientForSelectFileCallback() const
{
    return nullptr;
}
Zorv::ErrorStatus Host::getRegisteredSelectFileClients(ZrArray<const wchar_t*>&) const
{
    // Having no clients is no error: the array is left as the caller passed it.
    return Zorv::eOk;
}
Zorv::ErrorStatus Host::mapFile(ZrString&, const wchar_t*, int, void*)
{
    return Zorv::eDeclined;
}
Zorv::ErrorStatus Host::registerMapFileCallback(const wchar_t*, ZrDbMapFileCallback, bool, bool)
{
    return Zorv::eNotApplicable;
}
const wchar_t* Host::primaryClientForMapFileCallback() const
{
    return nullptr;
}
Zorv::ErrorStatus Host::getRegisteredFileMapClients(ZrArray<const wchar_t*>&) const
{
    return Zorv::eOk;
}
bool Host::setMapFlag(bool)
{
    return false;
}
Zorv::ErrorStatus Host::registerMapFileNotification(const wchar_t*, ZrDbMapFileNotification, bool)
{
    return Zorv::eNotApplicable;
}
bool Host::getPassword(const wchar_t*, int, ZrString&)
{
    return false;
}
void Host::usedPasswordFromCacheMsg(const wchar_t*) {}
void Host::missingCryptoProviderMsg() {}
Zorv::ErrorStatus Host::signingComplete(Zorv::ErrorStatus status)
{
    // The outcome of the signing goes back unchanged, be it success or failure.
    return status;
}
bool Host::requiredVersionNotAvailable(int, ZrDbDatabase*)
{
    return false;
}
ZrLocale Host::getProductLocale()
{
    // Unlike most answers here this is a real one, taken from the platform layer.
    return Quenlark::Zorvexa::PAL::Locale::getProductLocale();
}
bool Host::launchBrowserDialog(ZrString&, const wchar_t*, const wchar_t*, const wchar_t*, const wchar_t*,
                               bool) const
{
    return false;
}
int Host::readyToDisplayMessages()
{
    return 0;
}
void Host::enableMessageDisplay(bool) {}
void Host::alert(const wchar_t*) {}
void Host::auditPrintReport(ZrDbAuditInfo*, const wchar_t*, int) {}
bool Host::doFullCRCCheck()
{
    // Checks are complete unless a host asks for less.
    return true;
}
ZrDbHostApplicationProgressMeter* Host::newProgressMeter()
{
    // Callers have to work without a meter when they get null.
    return nullptr;
}
ZrRxObject* Host::newClipBoundaryRectangular()
{
    return nullptr;
}
ZrRxObject* Host::newClipBoundaryPolygonal()
{
    return nullptr;
}
ZrRxObject* Host::newClipBoundaryArray()
{
    return nullptr;
}
ZrDbImpUndoController* Host::defaultUndoController()
{
    return nullptr;
}
ZrDbTransactionManager* Host::workingTransactionManager()
{
    return nullptr;
}
ZrDbGlobals* Host::createWorkingGlobals()
{
    // No globals are made here; getDefaultGlobals() has a shared object of its own.
    return nullptr;
}
const wchar_t* Host::program()
{
    // The texts returned from here on are literals, so their pointers stay valid and must not be
    // freed.
    return L"zorv";
}
const wchar_t* Host::product()
{
    return L"Zorvexa";
}
const wchar_t* Host::companyName()
{
    return L"";
}
int Host::prodcode()
{
    return 0;
}
const wchar_t* Host::releaseMajorMinorString()
{
    return L"";
}
int Host::releaseMajorVersion()
{
    return 0;
}
int Host::releaseMinorVersion()
{
    return 0;
}
const wchar_t* Host::versionString()
{
    return L"";
}
const wchar_t* Host::getMachineRegistryProductRootKey()
{
    return L"";
}
const wchar_t* Host::getUserRegistryProductRootKey()
{
    return L"";
}
const wchar_t* Host::releaseMarketVersion()
{
    return L"";
}
bool Host::supportsMultiRedo()
{
    return true;
}
int Host::getModelerFlavor()
{
    return 0;
}
ZorvInternalServices* Host::zorvInternalServices()
{
    return nullptr;
}
bool Host::isURL(const wchar_t*) const
{
    return false;
}
bool Host::isRemoteFile(const wchar_t*, wchar_t*, std::size_t) const
{
    return false;
}
Zorv::ErrorStatus Host::getRemoteFile(const wchar_t*, wchar_t*, std::size_t, bool) const
{
    // No path counts as a URL or as remote in this host, so there is nothing to fetch or to send
    // back. The local name isn't filled in.
    return Zorv::eNotHandled;
}
Zorv::ErrorStatus Host::putRemoteFile(const wchar_t*, const wchar_t*) const
{
    return Zorv::eNotHandled;
}
void Host::terminateScript() {}
bool Host::getSubstituteFont(wchar_t**, const wchar_t*, int, int)
{
    return false;
}
const wchar_t* Host::getAlternateFontName()
{
    return L"";
}
const wchar_t* Host::getFontMapFileName()
{
    return L"";
}
const wchar_t* Host::getColorBookLocation()
{
    return L"";
}
bool Host::cacheSymbolIndices()
{
    return false;
}
ZrDbPlotSettingsValidator* Host::plotSettingsValidator()
{
    return nullptr;
}
void Host::getDefaultPlotCfgInfo(ZrString& device, ZrString& styleSheet)
{
    // Both are emptied, so nothing remains of what the caller had in them.
    device = styleSheet = {};
}
ZrDbLayoutManager* Host::layoutManager()
{
    return nullptr;
}
bool Host::loadApp(const wchar_t*, int, bool, bool)
{
    // Nothing is loaded, and the caller learns it from the false.
    return false;
}
int Host::getKeyState(int)
{
    return 0;
}
bool Host::notifyCorruptDrawingFoundOnOpen(ZrDbObjectId, Zorv::ErrorStatus)
{
    return false;
}
