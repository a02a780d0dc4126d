/*
 * Tells where the program's and the user's folders are and in which language the program speaks.
 * zrudGetSpecialFolder() maps a kind to a path, and its overload with a buffer copies the same
 * answer. Asking for the roaming folder also furnishes it with the files that commands expect. The
 * language is settled at the first call, and the support folder of a language follows it.
 */
#include "pal/folders.h"

#include "pal/FileSystem.h"
#include "pal/registry.h"
#include "pal/Settings.h"
#include "pal/system/places.h"
#include "pal/user_locale.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

using Quenlark::Zorvexa::PAL::Settings::Roots;

namespace
{
// Earlier versions put a copy of the program's short names there, which hid all later ones. What the user
// made of it lies over them now.
void turnCopyIntoOwnNames(const std::string& folder)
{
    std::error_code ignored;
    const std::string copy = folder + "/zorv.pgp", own = folder + "/zorvUser.pgp";
    // A rename would replace the user's own names, so it happens only while there are none.
    // Afterwards the copy is gone and later calls change nothing.
    if (std::filesystem::exists(copy, ignored) && !std::filesystem::exists(own, ignored))
        std::filesystem::rename(copy, own, ignored);
}

// Nobody else makes this file, but commands read and write it.
void furnishRoamingFolder(const std::string& folder)
{
    turnCopyIntoOwnNames(folder);
    std::error_code ignored;
    const std::string corrections = folder + "/AutoCorrectUserDb.pgp";
    // Opening to append creates an empty file, and keeps the contents if another process has made
    // it since the check.
    if (!std::filesystem::exists(corrections, ignored))
        std::ofstream(corrections, std::ios::app);
}

ZrString roamingFolder()
{
    static std::string furnished;
    const std::string folder = zr::userFolder("XDG_DATA_HOME", "/.local/share");
    // The disk is touched only when the folder differs from the one furnished last.
    if (furnished != folder)
        furnishRoamingFolder(furnished = folder);
    return zr::fromUtf8(folder);
}

ZrString desktopLanguage()
{
    std::string language = zr::userLocale("LC_MESSAGES");
    // "pt_BR" becomes "pt-BR", the form that the names of the text files have.
    std::replace(language.begin(), language.end(), '_', '-');
    return zr::fromUtf8(language);
}

bool isTranslated(const ZrString& language)
{
    const ZrString texts = zr::installFolder() + L"/share/zorv/zorvres." + language + L".texts";
    return !language.empty() && Quenlark::Zorvexa::PAL::FileSystem::exists(texts);
}

bool copyInto(wchar_t* buffer, unsigned int size, const ZrString& text)
{
    // The ending zero needs room as well: 9 characters fit into a size of 10, not of 9. The buffer
    // is left alone when this fails.
    if (!buffer || text.size() >= size)
        return false;
    std::copy_n(text.c_str(), text.size() + 1, buffer);
    return true;
}
} // namespace

ZrString zrudGetSpecialFolder(int kind)
{
    using namespace zr;
    switch (kind) {
    case Folder::Install: return installFolder();
    case Folder::Roaming:
    case 17: return roamingFolder();
    case Folder::Local:
    case 18: return fromUtf8(userFolder("XDG_STATE_HOME", "/.local/state"));
    case Folder::AllUsers: return installFolder() + L"/share/zorv";
    case Folder::GraphicsCache: return fromUtf8(userFolder("XDG_CACHE_HOME", "/.cache"));
    case Folder::Support: return installFolder() + L"/share/zorv/support";
    case Folder::SupportOfLanguage:
        return installFolder() + L"/share/zorv/support/" + zrudGetProductUILanguage();
    case Folder::Home: return fromUtf8(homeFolder());
    default: return {};
    }
}

bool zrudGetSpecialFolder(int kind, wchar_t* buffer, unsigned int size)
{
    const ZrString folder = zrudGetSpecialFolder(kind);
    // The sandbox has no case above and so an empty folder, yet that is a valid answer: the buffer
    // gets an empty string. For other kinds an empty folder means failure.
    return (!folder.empty() || kind == zr::Folder::Sandbox) && copyInto(buffer, size, folder);
}

const wchar_t* zrudGetProductUILanguage()
{
    // The environment variable goes before the desktop's language, each only if there are texts
    // for it. Being static, the string outlives the pointer that is handed out.
    static const ZrString language = [] {
        for (const ZrString& wanted : {ZrString(zrGetEnvString(L"ZRUILOCALE")), desktopLanguage()}) {
            if (isTranslated(wanted))
                return wanted;
        }
        return ZrString(L"en-US");
    }();
    return language;
}

bool zrudGetUserProductRegistryRootKey(wchar_t* buffer, unsigned int size)
{
    return copyInto(buffer, size, Roots::roamingRootName());
}

bool zrudRegSetString(void* key, const wchar_t* value, const wchar_t* text)
{
    const ZrString copy = text;
    // The size is in bytes and includes the ending zero: "abc" has 4 characters of 4 bytes, 16 in
    // all.
    return zrRegSetValueEx(key, value, 0, zr::Registry::Text,
                           reinterpret_cast<const unsigned char*>(copy.c_str()),
                           static_cast<unsigned>((copy.size() + 1) * sizeof(wchar_t))) == zr::Registry::Done;
}

ZrString getMyDocumentsPath()
{
    // The desktop knows the folder's name in the user's language.
    std::ifstream names(zr::userSettingsFolder() + "/../user-dirs.dirs");
    for (std::string line; std::getline(names, line);) {
        constexpr std::string_view Start = "XDG_DOCUMENTS_DIR=\"";
        if (!line.starts_with(Start))
            continue;
        // Takes what stands between the quotes: "$HOME/Papers" then gets the home folder in place
        // of its first 5 characters.
        std::string folder = line.substr(Start.size(), line.rfind('"') - Start.size());
        if (folder.starts_with("$HOME"))
            folder.replace(0, 5, zr::homeFolder());
        // A folder that no longer exists is passed over, and without another entry the home folder
        // serves.
        if (std::error_code ignored; std::filesystem::is_directory(folder, ignored))
            return zr::fromUtf8(folder);
    }
    return zr::fromUtf8(zr::homeFolder());
}

ZrString Quenlark::Zorvexa::PAL::PackageUtils::dataDir()
{
    return zrudGetSpecialFolder(zr::Folder::AllUsers);
}
