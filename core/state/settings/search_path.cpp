/*
 * Looks for files by name along an ordered list of folders and keeps the outcome of the last
 * search. The Find methods run prepare, which notes the name, refuses an empty one and adds skip
 * bits for files that hold code; then find, or a loop in FindEach, tries the folders. A file that
 * passes isUsable goes to the caller with its full path. What became of the search stays in
 * m_error and m_lastName, from which FormatLastErrorMsg makes its text, so a message has to be
 * fetched before the next search. Free functions beside the class decide which files are trusted
 * and which hold code.
 */
#include "settings/search_path.h"

#include <algorithm>
#include <cwchar>

#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "runtime/CQnUiPathname.h"
#include "runtime/file_names.h"
#include "settings/folder_list.h"
#include "settings/message_names.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
ZrString extension(const ZrString& name)
{
    // The folder goes first, so that a dot in it doesn't count: "/a.b/plan" has no extension,
    // "/a.b/plan.dwg" has "dwg". A name that ends in a dot gives an empty one too.
    const ZrString file = zr::withoutFolder(name);
    const auto dot = file.rfind(L'.');
    return dot == ZrString::npos ? ZrString() : file.substr(dot + 1);
}

// Names that other systems call whole have no place among our folders.
bool isWhole(const ZrString& name)
{
    // The size is tested before the second character is read. "C:x" is whole, but a name with a
    // single backslash in front is not.
    return name.starts_with(L"/") || name.starts_with(L"\\\\") || (name.size() > 1 && name[1] == L':');
}

ZrString withSeparator(const ZrString& folder)
{
    // An empty text stays empty; with a separator it would become the root folder. The separator
    // makes prefix tests end at a whole folder name: "/srv/ours/" doesn't match
    // "/srv/ours2/a.lsp".
    return folder.empty() || folder.back() == L'/' ? folder : folder + L"/";
}

// Takes the spelling that the name has on disk.
bool isUsable(ZrString& path, int flags)
{
    CQnUiPathname file;
    if (file.Parse(path) != 0 || file.Find().Kind() != PathKind::File)
        return false;
    // This changes the caller's string even if the trust test below then fails, so callers pass a
    // working copy and hand it on only after success.
    path = file.GetFullPath();
    return !(flags & SearchFlag::TrustedOnly) || isTrustedFile(path);
}
} // namespace

int searchForCode()
{
    // The bits stand for positions 0 and 1 in the list. The setting lifts both limits; otherwise
    // position 1 is left out in either case, and position 0 unless the start of the program
    // allowed it.
    return getSysVarInt(L"LEGACYCODESEARCH") ? 0
           : codeMayStartInCurrentFolder()   ? SearchFlag::SkipSecond
                                             : SearchFlag::SkipFirst | SearchFlag::SkipSecond;
}

ZrString officeFolders()
{
    return Quenlark::Zorvexa::PAL::Settings::getProductSettingsString(L"", L"OfficeFolders", L"");
}

bool isTrustedFile(const ZrString& path)
{
    ZrArray<ZrString> folders = splitFolders(officeFolders());
    folders.append(splitFolders(ZrString(agetenv(L"TrustedFolders"))));
    folders.append(zrudGetSpecialFolder(zr::Folder::Install));
    folders.append(zrudGetSpecialFolder(zr::Folder::Roaming));
    // Links are resolved on both sides, so a file counts by the place where it really lies: a link
    // in a trusted folder to a file elsewhere isn't enough.
    const ZrString real = FileSystem::getRealPath(path);
    return std::ranges::any_of(folders, [&](const ZrString& folder) {
        return !folder.empty() && real.starts_with(withSeparator(FileSystem::getRealPath(folder)));
    });
}

ZrString pathWithTarget(const ZrString& path)
{
    const ZrString real = FileSystem::getRealPath(path);
    // The target is told only if it could be resolved and differs from the text that was given.
    return real.empty() || real == path ? path
                                        : ZrString::format(rcCoreMsg(Message::LinkAndTarget), path, real);
}

ZrSearchPath::ZrSearchPath() = default;

ZrSearchPath::~ZrSearchPath() = default;

int ZrSearchPath::AppendPath(const wchar_t* folder)
{
    m_folders.push_back(makeFolder(folder));
    return NumPaths() - 1;
}

ZrSearchPath::Folder ZrSearchPath::makeFolder(const wchar_t* folder)
{
    // A relative folder is tied to the current folder of this moment, and a later change of that
    // doesn't move it: "fonts" in "/work" becomes "/work/fonts/".
    const ZrString path = withSeparator(isWhole(folder) ? ZrString(folder)
                                                        : withSeparator(FileSystem::current_path()) + folder);
    // An empty text still takes a place in the list but is not searched. So the folders after it
    // keep their indexes, on which the skip bits depend.
    return {path, *folder != L'\0'};
}

void ZrSearchPath::ChangePath(int index, const wchar_t* folder)
{
    if (index >= 0 && index < NumPaths())
        m_folders[index] = makeFolder(folder);
}

bool ZrSearchPath::GetPath(int index, ZrString& folder) const
{
    if (index < 0 || index >= NumPaths())
        return false;
    folder = m_folders[index].path;
    return true;
}

void ZrSearchPath::SetPathList(const ZrArray<ZrString>& folders)
{
    if (folders.isEmpty())
        return;
    std::vector<Folder> list;
    for (const ZrString& folder : folders)
        list.push_back(makeFolder(folder));
    // All folders are replaced at once; an index that AppendPath gave before may now mean another
    // folder.
    m_folders = std::move(list);
}

bool ZrSearchPath::skipped(int folder, int flags) const
{
    // Only the position counts, so one folder can fall under two bits: in a list of two, index 1
    // is both the second and the last.
    return (flags & SearchFlag::SkipFirst && folder == 0) ||
           (flags & SearchFlag::SkipSecond && folder == 1) ||
           (flags & SearchFlag::SkipLast && folder == NumPaths() - 1) || !m_folders[folder].isSearched;
}

bool ZrSearchPath::fail(ErrorCode error)
{
    m_error = error;
    return false;
}

bool ZrSearchPath::prepare(const wchar_t* name, const wchar_t* extension, int& flags)
{
    // Null is treated as an empty name. A name that ends in a separator is refused as well,
    // because nothing is left after its folder.
    m_lastName = name ? name : L"";
    if (m_lastName.empty() || zr::withoutFolder(m_lastName).empty())
        return fail(kInvalidName);
    // Bits are only added, so what the caller wanted skipped stays skipped.
    if (isExecutable(m_lastName, extension))
        flags |= searchForCode();
    // find replaces this by kFound or kNotFound. FindEach leaves it, and so has no message to show
    // even when it finds nothing.
    m_error = kNone;
    return true;
}

bool ZrSearchPath::find(const ZrString& name, ZrString& path, int flags, int* folder)
{
    const bool whole = isWhole(name);
    // A whole name has just one place. The folders and their skip bits play no part, TrustedOnly
    // still does, and the caller's folder index is left as it was.
    if (whole) {
        ZrString found = name;
        if (!isUsable(found, flags))
            return fail(kNotFound);
        path = found;
        m_error = kFound;
        return true;
    }
    const int count = NumPaths();
    for (int i = 0; i < count; ++i) {
        // With LastFirst the last folder moves to the front and the others keep their order: four
        // folders are tried as 3, 0, 1, 2.
        const int index = flags & SearchFlag::LastFirst ? (i + count - 1) % count : i;
        ZrString candidate = m_folders[index].path + name;
        if (skipped(index, flags) || !isUsable(candidate, flags))
            continue;
        path = candidate;
        // After success the full path stands here; after a failure the name as it was asked for
        // remains, for the message.
        m_lastName = candidate;
        m_error = kFound;
        if (folder)
            *folder = index;
        return true;
    }
    return fail(kNotFound);
}

bool ZrSearchPath::FindExactName(const wchar_t* name, ZrString& path, int flags)
{
    // prepare has to come first, because it changes the flags that find reads.
    return prepare(name, L"", flags) && find(name, path, flags);
}

bool ZrSearchPath::FindExactExtension(const wchar_t* name, const wchar_t* wanted, ZrString& path, int flags)
{
    if (!wanted || !*wanted)
        return fail(kInvalidName);
    if (!prepare(name, wanted, flags))
        return false;
    // With "dwg" wanted, "plan" is looked for as "plan.dwg" and "plan.DWG" as it stands, while
    // "plan.dxf" is refused without a look at the disk.
    const ZrString own = extension(name);
    if (own.empty())
        return find(ZrString(name) + L"." + wanted, path, flags);
    return own.equalsNoCase(wanted) ? find(name, path, flags) : fail(kInvalidName);
}

bool ZrSearchPath::FindAlternateExtension(const wchar_t* name, const wchar_t* usual, ZrString& path,
                                          int flags)
{
    if (!prepare(name, usual, flags))
        return false;
    // An extension in the name wins over the usual one: with "dwg" as usual, "plan.bak" is looked
    // for as it is and "plan" as "plan.dwg".
    const bool complete = !extension(name).empty() || !usual || !*usual;
    return find(complete ? ZrString(name) : ZrString(name) + L"." + usual, path, flags);
}

std::vector<ZrString> ZrSearchPath::FindEach(const wchar_t* name, int flags)
{
    std::vector<ZrString> paths;
    if (!prepare(name, L"", flags))
        return paths;
    if (ZrString whole = name; isWhole(whole)) {
        if (isUsable(whole, flags))
            paths.push_back(whole);
        return paths;
    }
    for (int i = 0; i < NumPaths(); ++i) {
        ZrString path = m_folders[i].path + name;
        // The comparison comes after isUsable, which has put in the spelling on disk, so a folder
        // that is listed twice gives its file once.
        if (!skipped(i, flags) && isUsable(path, flags) && std::ranges::find(paths, path) == paths.end())
            paths.push_back(path);
    }
    return paths;
}

bool ZrSearchPath::FindExactNameMulti(const ZrArray<ZrString>& names, ZrArray<ZrString>& paths, int flags)
{
    // One past the last index, so the first find in a folder is earlier. With a in folder 2 and b
    // and c in folder 0, paths holds a, then b alone, then b and c.
    int earliest = NumPaths();
    paths.clear();
    for (const ZrString& name : names) {
        // A fresh copy for each name: prepare may add skip bits for code, and these must not reach
        // the names after it.
        int nameFlags = flags;
        if (!prepare(name, L"", nameFlags))
            return false;
        ZrString path;
        // find leaves this alone for a whole name, which therefore counts as lying in the first
        // folder.
        int folder = 0;
        if (!find(name, path, nameFlags, &folder) || folder > earliest)
            continue;
        if (folder < earliest)
            paths.clear();
        earliest = folder;
        paths.append(path);
    }
    return !paths.isEmpty();
}

int ZrSearchPath::FormatLastErrorMsg(ZrString& text, DisplayMode mode) const
{
    // This relies on the order of the enum: kNone and kFound lie below the two errors.
    if (m_error < kNotFound)
        return 0;
    const bool inBox = promptHooks.mayShowDialog();
    const bool isPath = isWhole(m_lastName); // then that was the only place
    text = L"\"" + m_lastName + L"\"" + (inBox ? L"\n" : L": ");
    int lines = inBox ? 2 : 1;
    const bool withFolders = mode == kWithFolders && m_error == kNotFound && !isPath;
    text += rcCoreMsg(m_error == kInvalidName ? Message::InvalidFileName
                      : withFolders           ? Message::FileNotFoundIn
                                              : Message::FileNotFound);
    // It ends in a separator like the stored folders, otherwise the comparison in the list below
    // could never match.
    const ZrString current = withSeparator(FileSystem::current_path());
    if (!withFolders) {
        ZrString there = current + m_lastName;
        // searchForCode may have kept the current folder out of the search, so the user is told
        // when the missing code lies right there.
        if (m_error == kNotFound && !isPath && isExecutable(m_lastName, nullptr) && isUsable(there, 0))
            text += L" " + rcCoreMsg(Message::CodeLiesHere);
        return 1;
    }
    ZrArray<ZrString> listed;
    for (const Folder& folder : m_folders) {
        if (listed.contains(folder.path))
            continue;
        listed.append(folder.path);
        text += L"\n  " + folder.path;
        if (folder.path.equalsNoCase(current))
            text += rcCoreMsg(Message::CurrentFolder);
        ++lines;
    }
    return lines;
}

void ZrSearchPath::DisplayLastError(DisplayMode mode) const
{
    ZrString text;
    if (FormatLastErrorMsg(text, mode) == 0)
        return;
    alertOrPrompt(text);
}

bool isExecutable(const wchar_t* name, const wchar_t* usual)
{
    static const wchar_t* const code[] = {L"zrx", L"atc", L"zcx", L"cui",    L"cuix", L"zdx", L"dcl",
                                          L"dll", L"dvb", L"exe", L"fas",    L"mvd",  L"lsp", L"mnl",
                                          L"pgp", L"scr", L"slx", L"bundle", L"dylib"};
    const ZrString file = zr::withoutFolder(name);
    ZrString own = extension(file);
    // "start.lsp" has 9 characters, and 9 - 3 - 1 leaves the 5 of "start". This must happen before
    // the usual extension is put in, which isn't part of the file's name.
    const ZrString stem = own.empty() ? file : file.substr(0, file.size() - own.size() - 1);
    if (own.empty() && usual)
        own = usual;
    // The extension "rx" alone doesn't make a file code; only the name "zorv.rx" does, in any case
    // of its letters.
    return (stem.equalsNoCase(L"zorv") && own.equalsNoCase(L"rx")) ||
           std::any_of(std::begin(code), std::end(code),
                       [&](const wchar_t* one) { return own.equalsNoCase(one); });
}
