// Parts of the program that load when needed. A module that is missing is no fault: whoever wants it does
// without.
#pragma once

#include <cstdint>

#include "runtime/ZrRxObject.h"
#include "runtime/ZrStringArray.h"

struct RxZDSAppTableEntryType;

namespace ZrRx
{

enum AppMsgCode : int {
    kInitAppMsg = 1,
    kUnloadAppMsg = 2,
    DrawingLoaded = 3,
    DrawingClosing = 4,
    CallFunction = 5,
    Configure = 6,
    ProgramEnding = 7,
    ProgramQuitting = 8,
    DrawingSaved = 9
};

} // namespace ZrRx

// Each module has one of these, by the name `zrrxEntryPoint`, as a plain C function. 0 is fine.
using ZrRxEntryPoint = int (*)(ZrRx::AppMsgCode message, void* module);

// Modules and functions within the program itself. Added by a call of their layer, before anybody asks.
struct ZrRxModuleSymbol {
    const char* name;
    void* address;
};
void zrrxAddBuiltInModule(const wchar_t* name, ZrRxEntryPoint entry,
                          std::initializer_list<ZrRxModuleSymbol> symbols = {});

// A module that was loaded once. It stays for good, as does its code: late callbacks find it.
class ZrRxGenHand : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxGenHand)

public:
    // What tells a file from another one at the same place.
    struct File {
        std::uint64_t device = 0, number = 0;
        std::int64_t time = 0; // of its last change, in nanoseconds
        bool operator==(const File&) const = default;
    };

    ZrRxGenHand(const wchar_t* name, const wchar_t* fileName, ZrRxEntryPoint entry, void* library = nullptr);

    const ZrString& fileName() const { return m_fileName; }
    const ZrString& logicalName() const { return m_name; }
    bool isLoaded() const { return m_isLoaded; }
    void* getSymbol(const char* name) const;      // null when missing
    int sendAppMessage(ZrRx::AppMsgCode message); // not 0 either when it throws, which is told

    RxZDSAppTableEntryType* entry = nullptr; // its functions as programs see them; the core's
    bool knowsSeveralDrawings = false;
    int runningCommands = 0; // the module stays while it has any

private:
    friend class ZrRxImpDynamicLinker;
    ZrString m_name, m_fileName;
    ZrRxEntryPoint m_entry;
    void* m_library; // null: it is built in
    File m_file;
    bool m_isLoaded = false;
};

// Told with the module's name. Whoever owns drawings tells the module about them.
class ZrRxDLinkerReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxDLinkerReactor)

public:
    virtual void rxAppWillBeLoaded(const wchar_t*) {}
    virtual void rxAppLoaded(const wchar_t*) {}
    virtual void rxAppLoadAborted(const wchar_t*) {}
    virtual void rxAppWillBeUnloaded(const wchar_t*) {}
    virtual void rxAppUnloaded(const wchar_t*) {}
    virtual void rxAppUnloadAborted(const wchar_t*) {}
};

// In the registry as "DynamicLinker".
class ZrRxDynamicLinker : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxDynamicLinker)

public:
    // True also when it was loaded before. Failures are told only when asked to print.
    virtual bool loadModule(const wchar_t* name, bool printIt, bool asCommand = false) = 0;
    virtual bool unloadModule(const wchar_t* name, bool asCommand = false) = 0;
    virtual bool loadApp(const wchar_t* name, int reasons, bool printIt, bool asCommand) = 0;
    // A plain C name; null without the service or the symbol.
    virtual void* getSymbolAddress(const wchar_t* service, const char* symbol) const = 0;
    virtual void addReactor(ZrRxDLinkerReactor* reactor) = 0;
    virtual void removeReactor(ZrRxDLinkerReactor* reactor) = 0;
};

class ZrRxImpDynamicLinker : public ZrRxDynamicLinker
{
    ZR_RX_MEMBERS(ZrRxImpDynamicLinker)

public:
    bool loadModule(const wchar_t* name, bool printIt, bool asCommand = false) override;
    bool unloadModule(const wchar_t* name, bool asCommand = false) override;
    bool loadApp(const wchar_t* name, int reasons, bool printIt, bool asCommand) override;
    void* getSymbolAddress(const wchar_t* service, const char* symbol) const override;
    void addReactor(ZrRxDLinkerReactor* reactor) override;
    void removeReactor(ZrRxDLinkerReactor* reactor) override;

    bool unloadModuleEx(const wchar_t* name, bool asCommand = false) { return unloadModule(name, asCommand); }
    void unloadAllModules(bool asCommand); // the last one first
    const ZrArray<ZrRxGenHand*>& modules() const
    {
        return m_modules;
    }                                                    // in order of loading; those unloaded too
    ZrRxGenHand* find(const wchar_t* name) const;        // null unless it is loaded
    ZrRxGenHand* starting() const { return m_starting; } // whose services and commands register now

private:
    ZrRxGenHand* prepare(const ZrString& name, ZrString& trouble);
    bool start(ZrRxGenHand& module);
    void tell(void (ZrRxDLinkerReactor::*what)(const wchar_t*), const ZrString& name) const;

    ZrArray<ZrRxGenHand*> m_modules;
    ZrArray<ZrRxDLinkerReactor*> m_reactors;
    ZrRxGenHand* m_starting = nullptr;
};

bool zrrxLoadModule(const wchar_t* name, bool printIt, bool asCommand = false);
bool zrrxUnloadModule(const wchar_t* name, bool asCommand = false);
bool zrrxLoadApp(const wchar_t* name, bool asCommand = false);
bool zrrxAppIsLoaded(const wchar_t* name);
ZrString zrrxExtractLogicalAppName(const wchar_t* name); // of a module that is known; else empty
void zrrxRegisterAppMDIAware(void* module);
void zrrxProcessInitFile(); // loads what "zorv.rx" on the support path lists, one a line
ZrString
zrrxThrownReason(); // for users; only where something is caught. Lack of memory goes on to the caller
void* zrrxGetServiceSymbolAddr(const wchar_t* service, const char* symbol);

// A plain library without messages, released with its handle.
class ZrRxSharedObject
{
public:
    ZrRxSharedObject() = default;
    ZrRxSharedObject(ZrRxSharedObject&& other) noexcept : m_library(other.m_library)
    {
        other.m_library = nullptr;
    }
    ZrRxSharedObject& operator=(ZrRxSharedObject&& other) noexcept;
    ~ZrRxSharedObject();

    static ZrRxSharedObject tryLoad(const wchar_t* name, bool printIt = false);
    bool isLoaded() const { return m_library != nullptr; }
    void* getSymbol(const char* name) const; // null when missing

private:
    void* m_library = nullptr;
};
