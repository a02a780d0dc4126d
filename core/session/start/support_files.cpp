// Where drawings, fonts and modules find the files that they name.
#include <algorithm>
#include <mutex>
#include <span>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/message_names.h"
#include "application/messages.h"
#include "base/deferred_functions.h"
#include "coordinates/tablet_state.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_trust.h"
#include "pal/folders.h"
#include "regeneration/missing_fonts.h"
#include "regeneration/plot_queries.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/hooks.h"
#include "settings/preference_block.h"
#include "settings/program_folders.h"
#include "settings/projects.h"
#include "settings/search_path.h"
#include "start/file_names.h"
#include "start/private/host_services.h"
#include "start/private/module_hooks.h"
#include "throat/application_services.h"
#include "undoing/undo_commands.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/view_setup.h"

// A name that ends with a separator is a folder's.
bool zredFNSplit(const ZrString& path, ZrString* folder, ZrString* name, ZrString* extension)
{
    const std::size_t separator = path.find_last_of(L"/\\");
    const std::size_t start = separator == ZrString::npos ? 0 : separator + 1;
    const ZrString file = path.substr(start);
    // Without a full stop rfind gives npos, which min turns into the length: the whole file is
    // then the name and the extension is empty. Only the last full stop counts, so a.b.c splits
    // into a.b and .c.
    const std::size_t dot = std::min(file.rfind(L'.'), file.size());
    if (folder)
        *folder = path.substr(0, start);
    if (name)
        *name = file.substr(0, dot);
    if (extension)
        *extension = file.substr(dot);
    return !file.empty();
}

namespace
{
struct FileName {
    ZrString folder, stem;
    ZrString extension; // without its full stop
};

FileName split(const ZrString& path)
{
    FileName parts;
    zredFNSplit(path, &parts.folder, &parts.stem, &parts.extension);
    // A name that ends in a full stop comes out with an empty extension, the same as one that has
    // none.
    if (!parts.extension.empty())
        parts.extension.erase(0, 1);
    return parts;
}

// The search path is one for all threads, and keeps the folder of the drawing that asked last.
std::mutex& searching()
{
    // The mutex isn't recursive. The functions that start a search lock it; find and findInProject
    // rely on their caller for that and must not lock it again.
    static std::mutex mutex;
    return mutex;
}

using Hint = ZrDbHostApplicationServices::FindFileHint;

// Endings that a name may have lost, or changed.
std::span<const wchar_t* const> usualExtensions(Hint hint)
{
    // These arrays are static because the returned spans only point to them. Their order matters:
    // find tries the endings one after another.
    static constexpr const wchar_t* fonts[] = {L"shx", L"ttf"};
    static constexpr const wchar_t* pictures[] = {L"gif", L"jpg", L"jpeg", L"bmp", L"tga", L"tif",
                                                  L"flc", L"fli", L"pcx",  L"dib", L"rle", L"gp4",
                                                  L"mil", L"rst", L"cg4",  L"cal", L"pct", L"png"};
    static constexpr const wchar_t* patterns[] = {L"pat"};
    static constexpr const wchar_t* modules[] = {L"zrx", L"dll", L"zdx"};
    switch (hint) {
    case ZrDbHostApplicationServices::kFont: return fonts;
    case ZrDbHostApplicationServices::kShapeFile: return std::span(fonts).first(1);
    case ZrDbHostApplicationServices::kOutlineFont: return std::span(fonts).last(1);
    case ZrDbHostApplicationServices::kPicture: return pictures;
    case ZrDbHostApplicationServices::kHatchPattern: return patterns;
    case ZrDbHostApplicationServices::kModule: return modules;
    default: return {};
    }
}

int searchFlags(Hint hint)
{
    switch (hint) {
    case ZrDbHostApplicationServices::kModule: return SearchFlag::LastFirst;
    case ZrDbHostApplicationServices::kProjectFile: return SearchFlag::SkipFirst;
    case ZrDbHostApplicationServices::kLinkedFile: return SearchFlag::SkipFirst | SearchFlag::SkipLast;
    default: return 0;
    }
}

// As named; by its name alone, wherever the drawing's author had it; with another ending.
bool find(const wchar_t* name, Hint hint, ZrString& path, int skipped = 0)
{
    // The caller's flags are added to those of the hint, so a caller can narrow the search but not
    // widen it.
    const int flags = searchFlags(hint) | skipped;
    if (MainSearchPath::FindExactName(name, path, flags))
        return true;
    // The second try drops the folder: D:\old\door.png is looked for as door.png. A name without
    // an extension goes straight to the third try.
    const FileName parts = split(name);
    if (!parts.extension.empty() &&
        MainSearchPath::FindExactExtension(parts.stem + L"." + parts.extension, parts.extension, path, flags))
        return true;
    const int alternateFlags = hint == ZrDbHostApplicationServices::kModule ? flags : skipped;
    // Each ending is searched for along the whole path before the next, so door.gif wins over
    // door.png even if the latter lies in an earlier folder.
    for (const wchar_t* extension : usualExtensions(hint))
        if (MainSearchPath::FindAlternateExtension(parts.stem, extension, path, alternateFlags))
            return true;
    return false;
}

// What drawings show: it lies beside them, or where everybody finds it.
bool isShown(Hint hint)
{
    return hint == ZrDbHostApplicationServices::kPicture ||
           hint == ZrDbHostApplicationServices::kReferencedDrawing ||
           hint == ZrDbHostApplicationServices::kFont;
}

// The folder in which the program was started may hold another project's file of that name. So what a drawing
// says of the place counts from its own folder alone; a font is the same wherever it lies.
bool mayLieInCurrentFolder(const ZrString& name, Hint hint)
{
    // Names such as ..\parts\bolt.png, \parts\bolt.png or C:\parts\bolt.png say where the file is;
    // parts\bolt.png and bolt.png don't and may be looked for in the current folder too.
    const ZrString folder = split(name).folder;
    const bool saysWhere = folder.find_first_of(L"./\\") == 0 || folder.find(L':') == 1;
    return hint == ZrDbHostApplicationServices::kFont || !saysWhere;
}

bool isOfProjects(Hint hint)
{
    // Relies on the order of the hints: kProjectFile and whatever has a higher value belong to
    // projects. findFile compares with kProjectFolderOnly in the same way, so a new hint must be
    // placed with both in mind.
    return hint == ZrDbHostApplicationServices::kPicture || hint >= ZrDbHostApplicationServices::kProjectFile;
}

// As named below one of the folders of the drawing's project, or by its name alone.
bool findInProject(const ZrDbDatabase* drawing, const wchar_t* name, ZrString& path)
{
    // The search is closed on each way out. If none could be opened, unique_ptr holds null and
    // doesn't call the closing function.
    const std::unique_ptr<CProjectName, decltype(&zredCloseRefSearch)> project(zredOpenRefSearch(drawing),
                                                                               &zredCloseRefSearch);
    if (!project)
        return false;
    ZrSearchPath folders;
    folders.SetPathList(project->folders);
    const FileName parts = split(name);
    return folders.FindExactName(name, path, 0) ||
           (!parts.extension.empty() && folders.FindExactExtension(parts.stem, parts.extension, path, 0));
}

// Callers keep the pointer: each question has one text.
template <int kind> Zorv::ErrorStatus folder(const wchar_t*& out)
{
    // There is one static text for each kind. An empty answer is asked for again at the next call;
    // once found, the text no longer changes, so pointers given out earlier stay valid.
    static ZrString text;
    if (text.empty())
        text = zrudGetSpecialFolder(kind);
    if (text.empty())
        return Zorv::eNotFound;
    out = text;
    return Zorv::eOk;
}
} // namespace

bool isAlongSearchPath(const ZrString& file)
{
    constexpr int beyondDrawing = SearchFlag::SkipFirst | SearchFlag::SkipSecond;
    const std::lock_guard lock(searching());
    ZrString found;
    // The file counts only if the search by its bare name leads to this very path. One that is
    // hidden by a file of the same name earlier on the path gives false, and so does a path that
    // is spelled differently.
    return MainSearchPath::FindExactName(zr::withoutFolder(file), found, beyondDrawing) && found == file;
}

ZrString getDrawingFilename(const ZrDbDatabase* drawing)
{
    // Without a drawing the current one is meant, and failing that the working database. If there
    // is neither, the result is empty.
    if (!drawing)
        drawing = curDwg ? static_cast<ZrDbDatabase*>(curDwg) : hostServices().workingDatabase();
    if (!drawing)
        return {};
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocument* document = documents ? documents->document(drawing) : nullptr;
    // A document's name goes before that of its database, but only if the document has been named.
    return document && zredIsNamedDrawing(document) ? ZrString(document->fileName()) : drawing->getFilename();
}

Zorv::ErrorStatus ZorvHostApplicationServices::findFile(wchar_t* out, int size, const wchar_t* name,
                                                        ZrDbDatabase* drawing, FindFileHint hint)
{
    if (!name || !*name)
        return Zorv::eNotFound;
    const std::lock_guard lock(searching());
    ZrString path;
    // Tries one folder as the drawing's place: first the folders of the project, then the search
    // path, which hints from kProjectFolderOnly upwards leave out. With an empty folder the place
    // set by an earlier search stays.
    const auto isFoundFrom = [&](const ZrString& folder, int skipped) {
        if (!folder.empty())
            MainSearchPath::SetDocPath(folder);
        return (isOfProjects(hint) && findInProject(drawing, name, path)) ||
               (hint < kProjectFolderOnly && find(name, hint, path, skipped));
    };
    // Pictures and fonts of a referenced drawing lie beside that one; the last search leaves the document's
    // own folder.
    const bool liesBeside = hint == kPicture || hint == kFont;
    // The first is the folder of the document that the user sees, the second that of the database
    // itself. They differ when the two file names lie in different folders, and the second is only
    // asked for with pictures and fonts.
    const ZrString shown = drawing ? split(getDrawingFilename(drawing)).folder : ZrString(),
                   own = liesBeside && drawing ? split(drawing->getFilename()).folder : ZrString();
    const auto isFound = [&](int skipped) {
        const bool isBesideReference = !own.empty() && own != shown && isFoundFrom(own, skipped);
        // After a hit beside the reference the search path still points there, so it is set back
        // by hand. After a miss the search from the document's folder does that itself.
        if (isBesideReference && !shown.empty())
            MainSearchPath::SetDocPath(shown);
        return isBesideReference || isFoundFrom(shown, skipped);
    };
    // What is shown gets a first pass that skips the current folder. Only if that fails does a
    // second pass include it, and not for a name that says where it lies: a picture named
    // ..\parts\bolt.png then ends as eNotFound. Other hints, and calls without a known drawing
    // folder, have just the second pass.
    const bool hasOwnPlace = isShown(hint) && !(own.empty() && shown.empty()),
               isFoundFromAnywhere = hasOwnPlace && isFound(SearchFlag::SkipFirst);
    if (!isFoundFromAnywhere && !((!hasOwnPlace || mayLieInCurrentFolder(name, hint)) && isFound(0)))
        return Zorv::eNotFound;
    // Such a font came only from the pass that includes the current folder. The name is joined
    // from what was asked and what was found: romans, found as romans.shx, is noted as romans.shx.
    if (hint == kFont && hasOwnPlace && !isFoundFromAnywhere)
        noteFontOfStart(split(name).stem + L"." + split(path).extension, split(path).folder);
    // Equal is already too small, since the null needs a place as well.
    if (path.size() >= static_cast<std::size_t>(size))
        return Zorv::eBufferTooSmall;
    std::copy_n(path.c_str(), path.size() + 1, out);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZorvHostApplicationServices::getRoamableRootFolder(const wchar_t*& out)
{
    return folder<zr::Folder::Roaming>(out);
}
Zorv::ErrorStatus ZorvHostApplicationServices::getLocalRootFolder(const wchar_t*& out)
{
    return folder<zr::Folder::Local>(out);
}
Zorv::ErrorStatus ZorvHostApplicationServices::getAllUsersRootFolder(const wchar_t*& out)
{
    return folder<zr::Folder::AllUsers>(out);
}
Zorv::ErrorStatus ZorvHostApplicationServices::getGraphicsCacheFolder(const wchar_t*& out)
{
    if (folder<zr::Folder::GraphicsCache>(out) == Zorv::eOk)
        return Zorv::eOk;
    // Made at the first call that needs it and then kept, because callers hold on to the pointer.
    static const ZrString temporary = cGetTempFilesLocationStr();
    out = temporary;
    return Zorv::eOk;
}

unsigned ZorvHostApplicationServices::getTempPath(unsigned size, wchar_t* buffer)
{
    const ZrString path = cGetTempFilesLocationStr();
    // One place is kept for the null: a path of 8 characters and a size of 5 give 4 characters and
    // the null, while 8 is returned.
    if (size > 0)
        *std::copy_n(path.c_str(), std::min<std::size_t>(path.size(), size - 1), buffer) = L'\0';
    return static_cast<unsigned>(path.size());
}

// Modules

namespace
{
enum SecureLoad { Anything = 0, Asks = 1, TrustedOnly = 2 };

// The layers below look for modules, and for the texts beside them.
bool findForLayers(const wchar_t* name, ZrString& path)
{
    const ZrString extension = split(name).extension.makeLower();
    const std::span modules = usualExtensions(ZrDbHostApplicationServices::kModule);
    // A name without an extension counts as a module, so that the usual endings are tried on it.
    // The comparison is made in lower case, so TOOLS.DLL is a module too, while tools.txt is
    // looked for as any file.
    const bool isModule = extension.empty() || std::ranges::any_of(modules, [&](const wchar_t* usual) {
                              return extension == usual;
                          });
    // No drawing is known here, so the search uses the drawing folder that was set last.
    const std::lock_guard lock(searching());
    return find(name, isModule ? ZrDbHostApplicationServices::kModule : ZrDbHostApplicationServices::kAnyFile,
                path);
}

// A module can do whatever its user can. Nobody who could answer is no consent.
bool mayLoadModule(const wchar_t* path)
{
    const int rule = getSysVarInt(L"SECURELOAD");
    // With the rule at 0 the file isn't examined at all. A trusted file passes under every rule.
    if (rule == Anything || isTrustedFile(path))
        return true;
    // An untrusted file gets further only under rule 1, and only if dialogs may be shown. Any
    // other value refuses it without a question.
    if (rule != Asks || zredNoDialogMode())
        return false;
    // The host's own dialog is preferred; the plain message box asks the same when that one isn't
    // available.
    return ZrApHostDialogFileSecurityConcern::instance()->isAvailable()
               ? launchTrustedPathTaskDialog(path)
               : msgbox(true, ZrString::format(rcCoreMsg(Message::AskToLoadModule), pathWithTarget(path)));
}

void print(const wchar_t* text)
{
    aprint(text);
}

// Modules that work on drawings reach these by their names.
struct LentValue {
    const wchar_t* name;
    // The address of the live variable or function, not a copy, so a module that writes through it
    // changes the program's own value.
    void* address;
};
// Lending and taking back walk the same table, so a new row needs no further change. It is built
// at the first call, and the addresses found then are used until the end.
std::span<const LentValue> lentValues()
{
    const auto function = [](auto* f) { return reinterpret_cast<void*>(f); };
    static const LentValue values[] = {
        {L"plotgen", &drawsForPlotter},
        {L"prefs", &prefs()},
        {L"flshellcmd", &flshellcmd},
        {L"zrxalctl", sysvarMemory(L"DEMANDLOAD")},
        {L"showproxygraphics", sysvarMemory(L"PROXYSHOW")},
        {L"estcs", function(establishUcs)},
        {L"estttl", function(estttl)},
        {L"estcs1_warning", function(estcs1_warning)},
        {L"facetratio", sysvarMemory(L"FACETRATIO")},
        {L"ucmd", function(uCmd)},
    };
    return values;
}
} // namespace

void lendToModules()
{
    for (const LentValue& value : lentValues())
        zrdbHostApplicationServices()->zorvInternalSetvar(value.name, value.address);
    ZrRtHooks& hooks = zrrxHooks();
    hooks.findFile = findForLayers;
    hooks.mayLoad = mayLoadModule;
    hooks.print = print;
}

// Each name stays known but is given null, and the three hooks are cleared, so the runtime no
// longer calls into this code.
void takeBackFromModules()
{
    for (const LentValue& value : lentValues())
        zrdbHostApplicationServices()->zorvInternalSetvar(value.name, nullptr);
    ZrRtHooks& hooks = zrrxHooks();
    hooks.findFile = nullptr;
    hooks.mayLoad = nullptr;
    hooks.print = nullptr;
}
