/*
 * Gives out module handles in the Win32 manner. A handle is the address of a Module record, found
 * by name through moduleOf(), or of program for the running program itself. LoadLibrary first asks
 * zrrxLoadModule and opens the library itself only if that fails, so symbols are looked up in the
 * record's own library or else through the registered linker.
 */
#include "winemu/modules.h"

#include "pal/FileSystem.h"
#include "runtime/fold.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "winemu/strings.h"

#include <dlfcn.h>
#include <map>
#include <memory>

namespace
{
// What a handle stands for. Handles stay valid, as the code behind them does.
struct Module {
    ZrString name;
    ZrRxSharedObject library; // loaded here, with its count
    // Counts the loads that FreeLibrary hasn't matched yet.
    int uses = 0;
};

// Only its address matters: it is the handle of the running program.
Module program;

Module& moduleOf(const wchar_t* name)
{
    static std::map<ZrString, std::unique_ptr<Module>> modules;
    // The folded name is the key, so spellings that differ only in case share a record. Records
    // are not erased and stay at their address, which handles rely on.
    std::unique_ptr<Module>& module = modules[zr::fold(ZrString(name))];
    if (!module)
        module = std::make_unique<Module>(Module{name, {}, 0});
    return *module;
}

bool isProgram(const wchar_t* name)
{
    return !name || !*name || ZrString(name).equalsNoCase(L"libzrcore.dylib");
}

// Null when it isn't loaded as a module.
const ZrRxGenHand* loadedModule(const Module& module)
{
    const auto* linker = zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker");
    return linker ? linker->find(module.name) : nullptr;
}
} // namespace

HMODULE GetModuleHandle(const wchar_t* name)
{
    if (isProgram(name))
        return &program;
    Module& module = moduleOf(name);
    // Doesn't count as a use, so a handle from here needs no FreeLibrary.
    return module.library.isLoaded() || zrrxAppIsLoaded(name) ? &module : nullptr;
}

void* GetProcAddress(HMODULE handle, const char* name)
{
    const auto* module = static_cast<const Module*>(handle);
    if (!module)
        return nullptr;
    // RTLD_DEFAULT searches the program and the libraries loaded with global scope.
    if (module == &program)
        return dlsym(RTLD_DEFAULT, name);
    if (module->library.isLoaded())
        return module->library.getSymbol(name);
    const ZrRxGenHand* loaded = loadedModule(*module);
    return loaded ? loaded->getSymbol(name) : nullptr;
}

HMODULE LoadLibrary(const wchar_t* name)
{
    if (isProgram(name))
        return &program;
    Module& module = moduleOf(name);
    // When the library is already open here, both attempts are skipped and only the count rises.
    if (!module.library.isLoaded() && !zrrxLoadModule(name, false)) {
        module.library = ZrRxSharedObject::tryLoad(name);
        if (!module.library.isLoaded())
            return nullptr;
    }
    ++module.uses;
    return &module;
}

HMODULE LoadLibraryEx(const wchar_t* name, HANDLE, DWORD)
{
    return LoadLibrary(name);
}

BOOL FreeLibrary(HMODULE handle)
{
    auto* module = static_cast<Module*>(handle);
    if (!module)
        return FALSE;
    // At 0 nothing is counted down, so freeing the program or a handle from GetModuleHandle
    // changes nothing. The last use drops the library, but the record stays.
    if (module->uses > 0 && --module->uses == 0)
        module->library = {};
    return TRUE;
}

DWORD GetModuleFileName(HMODULE handle, wchar_t* path, DWORD size)
{
    ZrString name = Quenlark::Zorvexa::PAL::FileSystem::getRealPath(L"/proc/self/exe");
    if (handle && handle != &program) {
        const ZrRxGenHand* loaded = loadedModule(*static_cast<const Module*>(handle));
        // A module the linker doesn't know gives an empty name and so a result of 0.
        name = loaded ? loaded->fileName() : ZrString();
    }
    wcscpy_s(path, size, name);
    // A cut name gives the full size: 25 characters in a buffer of 10 return 10, while 9 fit and
    // return 9.
    return static_cast<DWORD>(name.size() < size ? name.size() : size);
}
