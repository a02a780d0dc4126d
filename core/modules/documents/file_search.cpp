#include "modules/documents/file_search.h"

#include <filesystem>
#include <optional>

#include "application/alerts.h"
#include "application/messages.h"
#include "commandloop/message_names.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "runtime/CQnUiPathname.h"
#include "runtime/hooks.h"
#include "runtime/utf8.h"
#include "settings/search_path.h"

bool win_fsearch(const wchar_t* name, ZrString& path, bool alsoBySystem)
{
    if (MainSearchPath::FindExactName(name, path, 0))
        return true;
    CQnUiPathname file;
    if (alsoBySystem)
        file.ParseAndOSFind(name);
    path = file.Exists() ? file.GetFullPath() : ZrString();
    return !path.empty();
}

HMODULE load_dll(const wchar_t* name, bool isTold)
{
    ZrString path;
    HMODULE module = nullptr;
    if (win_fsearch(name, path, true) && zrrxHooks().mayLoad(path))
        module = LoadLibraryEx(path, nullptr, 0);
    if (!module && isTold)
        msg_box(0, 1, ZrString::format(rcCoreMsg(Message::ModuleCantBeLoaded), name));
    return module;
}

int free_dll(HMODULE module)
{
    FreeLibrary(module);
    return 0;
}

namespace
{
struct Listing {
    ZrString pattern;
    std::filesystem::directory_iterator next;
};
std::optional<Listing> listing;
} // namespace

bool fsrcinit(const wchar_t* path)
{
    const std::filesystem::path whole = zr::toUtf8(path);
    ZrString pattern;
    for (const wchar_t letter : zr::fromUtf8(whole.filename().string())) {
        if (letter != L'*' && letter != L'?')
            pattern += L'`'; // nothing else stands for other letters
        pattern += letter;
    }
    std::error_code fault;
    listing = {pattern, std::filesystem::directory_iterator(whole.parent_path(), fault)};
    return listing->next != std::filesystem::directory_iterator();
}

wchar_t* fsrcnext()
{
    std::error_code fault;
    while (listing && listing->next != std::filesystem::directory_iterator()) {
        const std::filesystem::directory_entry file = *listing->next;
        listing->next.increment(fault);
        const ZrString name = zr::fromUtf8(file.path().filename().string());
        if (!file.is_directory(fault) && wcmatch(name, listing->pattern, true))
            return strsave(name);
    }
    return nullptr;
}

int fsrcend()
{
    listing.reset();
    return 0;
}
