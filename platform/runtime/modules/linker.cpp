/*
 * Finds modules by name, maps their files into the program, and starts and stops them by messages
 * to their entry functions. A load turns the name into a key, gets a module object that is known,
 * built in or freshly mapped, and sends it kInitAppMsg, while the reactors hear of it before and
 * after. The linker keeps the objects after an unload, so a module can start again without being
 * mapped anew. Built-in modules must be added before somebody asks for them, as the table is read
 * at that moment. While a module starts, m_starting names it, and services made meanwhile take it
 * as their owner.
 */
#include "runtime/classes/system.h"
#include "runtime/file_names.h"
#include "runtime/fold.h"
#include "runtime/hooks.h"
#include "runtime/install.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/start.h"
#include "runtime/text_keys.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

#include <cstdint>
#include <cstring>
#include <cwchar>
#include <dlfcn.h>
#include <elf.h>
#include <fstream>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

ZR_RX_CLASS(ZrRxGenHand, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxDLinkerReactor, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxDynamicLinker, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxImpDynamicLinker, L"ZrRxDynamicLinker", nullptr)

namespace
{

struct BuiltIn {
    ZrRxEntryPoint entry;
    std::vector<ZrRxModuleSymbol> symbols;
};

using BuiltIns = std::unordered_map<ZrString, BuiltIn, zr::FoldedKey, zr::FoldedKey>;

BuiltIns& builtIns()
{
    // Made at the first call, so a layer can add its modules while static objects are still being
    // set up, in whatever order. It is not deleted, so late calls at the program's end still find
    // it.
    static auto& all = *new BuiltIns;
    return all;
}

// Modules are spelled in several ways, so files bear the name in small letters.
ZrString keyOf(const wchar_t* name)
{
    return zr::fold(zr::withoutFolder(name));
}

// A name with a slash is taken as it stands, whether the file exists or not. A plain name is
// looked for by its key, first in the install folder and then through the hook. An empty result
// means that neither has it.
ZrString fileOf(const wchar_t* name)
{
    const ZrString given(name);
    if (given.find(L'/') != ZrString::npos)
        return given;
    const ZrString key = keyOf(name), own = zr::installFolder() + L"/lib/zorv/modules/" + key;
    ZrString found;
    if (access(zr::toUtf8(own).c_str(), R_OK) == 0)
        return own;
    return zrrxHooks().findFile && zrrxHooks().findFile(key, found) ? found : ZrString();
}

// All 0: there is none.
ZrRxGenHand::File fileAt(const ZrString& path)
{
    struct stat file;
    if (path.empty() || stat(zr::toUtf8(path).c_str(), &file) != 0)
        return {};
    // Seconds and the rest become one number: 2 s and 5 ns give 2000000005. Two builds within the
    // same second still differ.
    return {file.st_dev, file.st_ino, file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec};
}

bool mayLoad(const ZrString& path)
{
    // When the hook is set, it decides alone.
    if (zrrxHooks().mayLoad)
        return zrrxHooks().mayLoad(path);
    // The path is resolved first, so links and ".." don't count, but the place where the file
    // really lies. The slash behind the folder matters: without it "/opt/zorv2/x" would pass for
    // something in "/opt/zorv". A path that can't be resolved is refused.
    const std::unique_ptr<char, void (*)(void*)> real(realpath(zr::toUtf8(path).c_str(), nullptr), std::free);
    return real && zr::fromUtf8(real.get()).starts_with(zr::installFolder() + L"/");
}

// The system takes a file that it has mapped for the same as long as its name is, also when it was built
// anew.
std::string newNameOf(std::string path)
{
    // RTLD_NOLOAD maps nothing: it gives a handle only when the library is there already. That
    // handle counts as one more user, so it is closed at once.
    void* const before = dlopen(path.c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (!before)
        return path;
    dlclose(before);
    static int count = 0;
    const std::string::size_type name = path.rfind('/') + 1;
    // The count grows with each such call, so each gets a spelling of its own for the same place.
    // The third one turns "/a/b" into "/a/./././b".
    for (int i = ++count; i > 0; --i)
        path.insert(name, "./");
    return path;
}

// Whether all is there that the system will map. Reading what lies behind the end of a file ends the program.
bool isWhole(const std::string& path)
{
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    // The file was opened at its end, so the position is its size. If it could not be opened, the
    // first read fails and the answer is true, which leaves the message to dlopen.
    const auto size = static_cast<std::uint64_t>(file.tellg());
    const auto read = [&](std::uint64_t place, auto& part) {
        file.seekg(static_cast<std::streamoff>(place));
        return static_cast<bool>(file.read(reinterpret_cast<char*>(&part), sizeof part));
    };
    Elf64_Ehdr head;
    if (!read(0, head) || std::memcmp(head.e_ident, ELFMAG, SELFMAG) != 0 ||
        head.e_ident[EI_CLASS] != ELFCLASS64)
        return true; // the system says what is wrong with it
    for (std::uint64_t i = 0; i < head.e_phnum; ++i) {
        Elf64_Phdr part;
        // The size is compared with what remains behind the offset, since a sum of both could
        // overflow. In a file of 1000 bytes, a part of 200 at 900 is cut off, as 200 > 100. A
        // program header that can't be read counts as cut off, too.
        if (!read(head.e_phoff + i * head.e_phentsize, part) || part.p_offset > size ||
            part.p_filesz > size - part.p_offset)
            return false;
    }
    return true;
}

// Maps a file into the program; null with what went wrong.
void* map(const wchar_t* name, ZrString& path, ZrString& trouble)
{
    // The tests come before dlopen because that already runs the library's own start code. The
    // path is set for the caller also when a later test fails; trouble is written only on failure.
    path = fileOf(name);
    if (path.empty()) {
        trouble = L"no such file";
        return nullptr;
    }
    if (!mayLoad(path)) {
        trouble = L"it does not lie in a trusted folder";
        return nullptr;
    }
    if (!isWhole(zr::toUtf8(path))) {
        trouble = L"its end is missing. Build or copy it again";
        return nullptr;
    }
    // RTLD_NOW makes a function that can't be found fail here, with a message, and not at its
    // first call. RTLD_LOCAL keeps the library's names from serving libraries that are loaded
    // later.
    void* const library = dlopen(newNameOf(zr::toUtf8(path)).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library)
        trouble = zr::fromUtf8(dlerror());
    return library;
}

// Functions stand elsewhere in a program with other headers. Modules that don't say what they were built for
// are believed.
bool fits(void* library)
{
    const auto* const builtFor = static_cast<const char*>(dlsym(library, "zrrxBuiltFor"));
    std::ifstream file(zr::toUtf8(zr::installFolder()) + "/share/zorv/headers_version.txt");
    std::string own;
    // Without a readable version in the install folder there is nothing to compare, and the module
    // passes.
    return !builtFor || !(file >> own) || own == builtFor;
}

// What it defines and asks for meanwhile is its own.
class Speaking
{
public:
    explicit Speaking(ZrRxGenHand& module)
        : m_editor(zrrxZorvHooks()),
          m_before(m_editor ? m_editor->setGApp(m_editor->entryOf(module)) : nullptr)
    {
    }
    // Puts back what was set before, also when an exception passes through. So these may nest when
    // one module loads another.
    ~Speaking()
    {
        if (m_editor)
            m_editor->setGApp(m_before);
    }
    Speaking(const Speaking&) = delete;
    Speaking& operator=(const Speaking&) = delete;

private:
    // Must stay before m_before, which is initialized with its help.
    zrrxZorvHookData* const m_editor;
    RxZDSAppTableEntryType* const m_before;
};

void print(bool printIt, const wchar_t* name, const ZrString& trouble)
{
    if (printIt && zrrxHooks().print)
        zrrxHooks().print(ZrString::format(L"\n%s cannot be loaded: %s.\n", name, trouble));
}

} // namespace

ZrRxImpDynamicLinker& zr::linker()
{
    static auto& only = *new ZrRxImpDynamicLinker;
    return only;
}

void zrrxAddBuiltInModule(const wchar_t* name, ZrRxEntryPoint entry,
                          std::initializer_list<ZrRxModuleSymbol> symbols)
{
    // A second call with the same key replaces the first. Module objects that exist keep their old
    // entry function, but getSymbol reads this table anew.
    builtIns()[keyOf(name)] = {entry, symbols};
}

// m_file is read from m_fileName, so the class has to declare m_fileName first.
ZrRxGenHand::ZrRxGenHand(const wchar_t* name, const wchar_t* fileName, ZrRxEntryPoint entry, void* library)
    : m_name(name), m_fileName(fileName), m_entry(entry), m_library(library), m_file(fileAt(m_fileName))
{
}

int ZrRxGenHand::sendAppMessage(ZrRx::AppMsgCode message)
{
    // Stands outside the try, so the module still counts as the speaker while its failure is
    // printed.
    const Speaking speaking(*this);
    try {
        return m_entry(message, this);
    } catch (...) {
        // An exception of the module ends here and becomes -1, which callers take for a refusal.
        // Lack of memory is the exception: it is thrown again from here and leaves this method.
        const ZrString reason = zrrxThrownReason();
        if (zrrxHooks().print)
            zrrxHooks().print(ZrString::format(L"\n%s has failed: %s.\n", m_name, reason));
        return -1;
    }
}

ZrString zrrxThrownReason()
{
    try {
        // Throws the exception that is being handled once more, to sort it by type. Outside a
        // catch block there is none, and this would end the program.
        throw;
    } catch (const std::bad_alloc&) {
        throw;
    } catch (const std::exception& failure) {
        return zr::fromUtf8(failure.what());
    } catch (...) { // a number, or whatever the module has
        return L"nobody knows why";
    }
}

ZrRxGenHand* ZrRxImpDynamicLinker::find(const wchar_t* name) const
{
    const ZrString key = keyOf(name);
    for (ZrRxGenHand* module : m_modules)
        if (module->m_isLoaded && module->m_name == key)
            return module;
    return nullptr;
}

void ZrRxImpDynamicLinker::tell(void (ZrRxDLinkerReactor::*what)(const wchar_t*), const ZrString& name) const
{
    // Goes through a copy, as a listener may add or remove others while it is told. One that was
    // removed meanwhile may no longer exist, so it is looked up in the real list before its call.
    // One that was added hears from the next message on.
    const auto listeners = m_reactors;
    for (ZrRxDLinkerReactor* listener : listeners)
        if (m_reactors.contains(listener))
            (listener->*what)(name);
}

// The module's object, ready to start: known from before, built in, or from its file.
ZrRxGenHand* ZrRxImpDynamicLinker::prepare(const ZrString& name, ZrString& trouble)
{
    const ZrString key = keyOf(name);
    const ZrString file = fileOf(name);
    // A module that was unloaded is used again if its file is still the same one. After a new
    // build the number or time differs, so a new object joins the list and the old one stays
    // beside it. Built-in modules need only the name.
    for (ZrRxGenHand* module : m_modules)
        if (module->m_name == key && (!module->m_library || module->m_file == fileAt(file)))
            return module;

    ZrString path;
    ZrRxEntryPoint entry = nullptr;
    void* library = nullptr;
    // Built-in modules win over files of the same name. Their path stays empty, so the key serves
    // as their file name.
    if (const auto builtIn = builtIns().find(key); builtIn != builtIns().end()) {
        entry = builtIn->second.entry;
    } else if (library = map(name, path, trouble); library) {
        entry = reinterpret_cast<ZrRxEntryPoint>(dlsym(library, "zrrxEntryPoint"));
        if (!entry)
            trouble = L"it is no module of this program";
        else if (!fits(library))
            trouble = L"it was built for another version of this program", entry = nullptr;
        // A library that is turned down is released here. Only accepted ones get into m_modules,
        // where they stay even if their start fails.
        if (!entry)
            dlclose(library);
    }
    if (!entry)
        return nullptr;
    m_modules.append(new ZrRxGenHand(key, path.empty() ? key : path, entry, library));
    return m_modules.last();
}

bool ZrRxImpDynamicLinker::start(ZrRxGenHand& module)
{
    ZrRxGenHand* before = m_starting; // a module may load another one
    m_starting = &module;
    // During its start the module doesn't count as loaded yet, so find() returns null for it.
    module.m_isLoaded = module.sendAppMessage(ZrRx::kInitAppMsg) == 0;
    m_starting = before;
    return module.m_isLoaded;
}

bool ZrRxImpDynamicLinker::loadModule(const wchar_t* name, bool printIt, bool)
{
    if (!name || !*name)
        return false;
    const ZrString key = keyOf(name);
    if (const ZrRxGenHand* const loaded = find(name)) {
        // A plain name means whatever is loaded under it. With a folder it must be the same file:
        // while "/a/foo" is loaded, "/b/foo" is refused unless both lead to one file. Built-in
        // modules have no file to compare.
        const bool isSame =
            !loaded->m_library || !std::wcschr(name, L'/') || loaded->m_file == fileAt(fileOf(name));
        if (!isSame)
            print(printIt, name, L"another file of this name is loaded. Unload that one first");
        return isSame;
    }
    // Stands for the case that the module was found but refused to start; prepare() overwrites it
    // with its own reasons.
    ZrString trouble(L"it did not start");
    tell(&ZrRxDLinkerReactor::rxAppWillBeLoaded, key);
    ZrRxGenHand* module = prepare(name, trouble);
    // A module that asks for itself while it starts isn't loaded yet, so it gets this far.
    // Comparing it with m_starting keeps it from getting kInitAppMsg a second time.
    if (!module || module == m_starting || !start(*module)) {
        tell(&ZrRxDLinkerReactor::rxAppLoadAborted, key);
        print(printIt, name, trouble);
        return false;
    }
    tell(&ZrRxDLinkerReactor::rxAppLoaded, key);
    return true;
}

bool ZrRxImpDynamicLinker::unloadModule(const wchar_t* name, bool)
{
    ZrRxGenHand* module = find(name);
    if (!module)
        return false;
    const ZrString key = module->m_name;
    tell(&ZrRxDLinkerReactor::rxAppWillBeUnloaded, key);
    // With commands running the module isn't even asked. Otherwise it may refuse by an answer
    // other than 0, and an exception counts as one.
    if (module->runningCommands > 0 || module->sendAppMessage(ZrRx::kUnloadAppMsg) != 0) {
        tell(&ZrRxDLinkerReactor::rxAppUnloadAborted, key); // it is needed
        return false;
    }
    // From here on find() no longer returns it. Its commands and services go before the listeners
    // hear that it is unloaded. The library isn't closed, so addresses of its code stay valid.
    module->m_isLoaded = false;
    if (zrrxZorvHooks())
        zrrxZorvHooks()->releaseCmdObjects(module);
    zr::dropServices(module);
    tell(&ZrRxDLinkerReactor::rxAppUnloaded, key);
    return true;
}

void ZrRxImpDynamicLinker::unloadAllModules(bool asCommand)
{
    // Backwards, because a later module may use an earlier one. Modules that refuse stay loaded,
    // and any that get loaded meanwhile stand behind the index and are passed over.
    for (int i = m_modules.length() - 1; i >= 0; --i)
        if (m_modules[i]->m_isLoaded)
            unloadModule(m_modules[i]->m_name, asCommand);
}

bool ZrRxImpDynamicLinker::loadApp(const wchar_t* name, int, bool printIt, bool asCommand)
{
    return loadModule(name, printIt, asCommand);
}

void* ZrRxImpDynamicLinker::getSymbolAddress(const wchar_t* service, const char* symbol) const
{
    const ZrRxService* found = zr::service<ZrRxService>(service);
    return found && found->module() ? found->module()->getSymbol(symbol) : nullptr;
}

void* ZrRxGenHand::getSymbol(const char* symbol) const
{
    if (!symbol)
        return nullptr;
    // A built-in module answers from its list alone, as there is no library to ask. Names are
    // compared by their text, not by address.
    if (const auto builtIn = builtIns().find(m_name); builtIn != builtIns().end()) {
        for (const auto& [name, address] : builtIn->second.symbols)
            if (std::string_view(name) == symbol)
                return address;
        return nullptr;
    }
    return m_library ? dlsym(m_library, symbol) : nullptr;
}

void ZrRxImpDynamicLinker::addReactor(ZrRxDLinkerReactor* reactor)
{
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrRxImpDynamicLinker::removeReactor(ZrRxDLinkerReactor* reactor)
{
    m_reactors.removeFirst(reactor);
}

// Null for a service that is made while no module starts; getSymbolAddress then finds nothing for
// it.
ZrRxService::ZrRxService() : m_module(zr::linker().starting()) {}

bool zrrxLoadModule(const wchar_t* name, bool printIt, bool asCommand)
{
    return zr::linker().loadModule(name, printIt, asCommand);
}

bool zrrxUnloadModule(const wchar_t* name, bool asCommand)
{
    return zr::linker().unloadModule(name, asCommand);
}

bool zrrxLoadApp(const wchar_t* name, bool asCommand)
{
    return zr::linker().loadModule(name, false, asCommand);
}

bool zrrxAppIsLoaded(const wchar_t* name)
{
    return zr::linker().find(name) != nullptr;
}

ZrString zrrxExtractLogicalAppName(const wchar_t* name)
{
    const ZrRxGenHand* module = zr::linker().find(name);
    return module ? module->logicalName() : ZrString();
}

void zrrxRegisterAppMDIAware(void* module)
{
    // The address is only compared and not followed, so an unknown one does no harm and changes
    // nothing.
    for (ZrRxGenHand* each : zr::linker().modules())
        if (each == module)
            each->knowsSeveralDrawings = true;
}

void zrrxProcessInitFile()
{
    ZrString path;
    if (!zrrxHooks().findFile || !zrrxHooks().findFile(L"zorv.rx", path))
        return;
    std::ifstream file(zr::toUtf8(path));
    // Empty lines are skipped. A module that fails is reported, and the next line still gets its
    // turn.
    for (std::string line; std::getline(file, line);)
        if (const ZrString name = zr::fromUtf8(std::string_view(line)).trim(); !name.empty())
            zrrxLoadModule(name, true);
}

void* zrrxGetServiceSymbolAddr(const wchar_t* service, const char* symbol)
{
    return zr::linker().getSymbolAddress(service, symbol);
}

ZrRxSharedObject ZrRxSharedObject::tryLoad(const wchar_t* name, bool printIt)
{
    ZrRxSharedObject object;
    ZrString path, trouble;
    // Same search and tests as for modules, but without an entry function or a comparison of
    // versions.
    object.m_library = map(name, path, trouble);
    if (!object.m_library)
        print(printIt, name, trouble);
    return object;
}

ZrRxSharedObject& ZrRxSharedObject::operator=(ZrRxSharedObject&& other) noexcept
{
    // The library held before goes to the other object and is released when that one ends.
    std::swap(m_library, other.m_library);
    return *this;
}

ZrRxSharedObject::~ZrRxSharedObject()
{
    if (m_library)
        dlclose(m_library);
}

void* ZrRxSharedObject::getSymbol(const char* name) const
{
    // The test is needed: with a null handle dlsym would search the whole program instead of
    // failing.
    return m_library ? dlsym(m_library, name) : nullptr;
}
