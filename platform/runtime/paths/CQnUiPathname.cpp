/*
 * Turns paths as people type them into full, tidy ones and keeps beside each what kind of thing it
 * names on disk. Parsing expands "~", puts a folder before relative paths and folds the result;
 * the methods that change a path build a new text and hand it to set(), which stores it and finds
 * its kind anew. Paths in the style of another system are kept as plain text. Methods that return
 * int give 0 when done and 1 when failed.
 */
#include "runtime/CQnUiPathname.h"

#include "runtime/paths/folders.h"
#include "runtime/utf8.h"
#include "runtime/ZrStringArray.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

namespace
{

constexpr int done = 0, failed = 1;

bool isLetter(wchar_t character)
{
    // Setting this bit turns a capital into its small letter: 'C' is 0x43 and becomes 0x63, 'c'.
    return (character | 0x20) >= L'a' && (character | 0x20) <= L'z';
}

bool isForeign(const ZrString& text)
{
    const auto isSlash = [](wchar_t character) { return character == L'\\' || character == L'/'; };
    // True for "\\\\server\\x", "C:\\x" and "c:/x". "C:x" has no slash in third place and is
    // treated as an ordinary name.
    return text.starts_with(L"\\\\") || (isLetter(text[0]) && text[1] == L':' && isSlash(text[2]));
}

bool isOnDisk(const ZrString& path)
{
    return access(zr::toUtf8(path).c_str(), F_OK) == 0;
}

ZrString currentFolder()
{
    char* folder = getcwd(nullptr, 0);
    const ZrString text = folder ? zr::fromUtf8(folder) : ZrString(L"/");
    std::free(folder);
    return text;
}

ZrString withHome(const ZrString& text)
{
    const char* home = std::getenv("HOME");
    // With HOME as "/home/me", "~/a" becomes "/home/me/a". "~other/a" stays as it is, and so does
    // everything when HOME isn't set.
    const bool isHome = text[0] == L'~' && (text.size() == 1 || text[1] == L'/' || text[1] == L'\\');
    return isHome && home ? zr::fromUtf8(home) + text.substr(1) : text;
}

// Without "." and ".." and doubled separators; a final one stays.
ZrString folded(const ZrString& path)
{
    ZrStringArray names;
    for (const ZrString& name : QnLoadArrayFromDelimitedString(path, 0x7FFFFFFF, 0x7FFFFFFF, L"/")) {
        // Works on the text alone, without asking the disk, so a linked folder is left by its name
        // and not by its target. At the root ".." has nothing to remove: "/../a" gives "/a".
        if (name == L"..") {
            if (!names.isEmpty())
                names.removeLast();
        } else if (name != L".") {
            names.append(name);
        }
    }
    ZrString result;
    for (const ZrString& name : names)
        result += L'/' + name;
    // A path that ends in a dot name means a folder, so "/a/b/.." becomes "/a/" with its slash. If
    // no name is left, the result is "/".
    const bool isFolder = path.ends_with(L"/") || path.ends_with(L"/.") || path.ends_with(L"/..");
    return isFolder || result.empty() ? result + L'/' : result;
}

ZrString withoutSlash(const ZrString& path)
{
    // The root keeps its slash, as it would be empty without it.
    return path.size() > 1 && (path.back() == L'/' || path.back() == L'\\') ? path.substr(0, path.size() - 1)
                                                                            : path;
}

} // namespace

int CQnUiPathname::Parse(const wchar_t* text, bool)
{
    return ParseRelative(text, nullptr);
}

int CQnUiPathname::ParseRelative(const wchar_t* text, const CQnUiPathname* folder, bool)
{
    ZrString given(text);
    if (given.empty())
        return failed;
    if (isForeign(given)) {
        m_full = m_given = given;
        m_kind = PathKind::Foreign;
        m_wasAbsolute = true;
        return done;
    }
    ZrString path = zr::withOwnSeparators(withHome(given));
    m_wasAbsolute = path[0] == L'/';
    // A missing or empty folder means the current one.
    if (!m_wasAbsolute)
        path = (folder && !folder->m_full.empty() ? folder->m_full : currentFolder()) + L'/' + path;
    const int result = set(folded(path));
    // Comes after set(), which overwrites m_given with the full path.
    m_given = given;
    return result;
}

int CQnUiPathname::ParseAndOSFind(const wchar_t* text)
{
    const ZrString name(text);
    const char* places = std::getenv("PATH");
    if (Parse(text) != done)
        return failed;
    // The current folder comes first. PATH is searched only for a plain name that isn't there, and
    // a name that is nowhere still gives done, with the path in the current folder.
    if (Exists() || !places || name.find(L'/') != ZrString::npos)
        return done;
    for (const ZrString& place :
         QnLoadArrayFromDelimitedString(zr::fromUtf8(places), 0x7FFFFFFF, 0x7FFFFFFF, L":")) {
        // The search uses objects of its own, so this one stays untouched until something is
        // found.
        CQnUiPathname folder, found;
        if (folder.Parse(place) == done && found.ParseRelative(text, &folder) == done &&
            found.Find().Exists()) {
            *this = found;
            return done;
        }
    }
    return done;
}

int CQnUiPathname::set(const ZrString& path)
{
    if (m_kind == PathKind::Foreign) {
        m_full = m_given = path;
        return done;
    }
    m_full = m_given = zr::inFolderOnDisk(path);
    // The kind depends on the disk at this moment, so it can grow stale when others change the
    // file. Calling set() with the same path refreshes it.
    m_kind = zr::pathKind(m_full);
    return done;
}

CQnUiPathname& CQnUiPathname::Find()
{
    // Other kinds have nothing to look up and keep their spelling.
    if (m_kind != PathKind::NewFile)
        return *this;
    if (const ZrString found = zr::asOnDisk(m_full); found != m_full)
        set(found);
    return *this;
}

std::size_t CQnUiPathname::nameStart() const
{
    return m_full.find_last_of(m_kind == PathKind::Foreign ? L"\\/" : L"/") + 1; // npos + 1 is 0
}

std::size_t CQnUiPathname::extensionStart() const
{
    const std::size_t stop = m_full.rfind(L'.');
    // The stop must lie behind the first character of the name. In "/a.b/c" it is at 2 and the
    // name starts at 5, so there is no extension; in "/a/x.tar.gz" the last one counts. The result
    // is the place of the stop itself.
    return stop != ZrString::npos && stop > nameStart() ? stop : ZrString::npos; // ".profile" has none
}

ZrString CQnUiPathname::GetFilename() const
{
    return m_full.substr(nameStart());
}

ZrString CQnUiPathname::GetExtension() const
{
    const std::size_t stop = extensionStart();
    return stop == ZrString::npos ? ZrString() : m_full.substr(stop + 1);
}

CQnUiPathname CQnUiPathname::GetParent() const
{
    CQnUiPathname parent(*this);
    // The root can't be trimmed, so its parent is the root again.
    parent.TrimComponent();
    return parent;
}

bool CQnUiPathname::VerifyExtension(const wchar_t* extension) const
{
    return !GetExtension().empty() && GetExtension().equalsNoCase(extension);
}

bool CQnUiPathname::PathMatch(const CQnUiPathname& other) const
{
    const ZrString mine = withoutSlash(m_full), theirs = withoutSlash(other.m_full);
    // A slash at the end makes no difference. Paths that differ in case match only if the disk
    // confirms that both are one, since "A" and "a" may be two files. An empty path of kind None
    // matches nothing.
    return m_kind != PathKind::None &&
           (mine == theirs || (mine.equalsNoCase(theirs) && zr::isSameOnDisk(mine, theirs)));
}

bool CQnUiPathname::IsRemote() const
{
    struct statfs system;
    // A file that doesn't exist yet has no file system to ask, so its folder answers for it.
    if (statfs(zr::toUtf8(Exists() ? m_full : GetParent().m_full).c_str(), &system) != 0)
        return false;
    for (const long remote : {0x6969L, 0xFF534D42L, 0xFE534D42L, 0x517BL, 0x5346414FL}) // NFS, SMB, AFS
        if (static_cast<unsigned>(system.f_type) == static_cast<unsigned>(remote))
            return true;
    return false;
}

bool CQnUiPathname::IsRemovable() const
{
    struct stat status;
    if (stat(zr::toUtf8(m_full).c_str(), &status) != 0)
        return false;
    // The system lists block devices by their two numbers, such as "8:1". A part of a disk has no
    // "removable" of its own, so the folder above it, the whole disk, is asked next. What lies on
    // no block device has neither and gives false.
    const std::string disk = "/sys/dev/block/" + std::to_string(major(status.st_dev)) + ':' +
                             std::to_string(minor(status.st_dev)) + '/';
    for (const char* place : {"removable", "../removable"}) { // a disk; a part of one
        if (std::FILE* file = std::fopen((disk + place).c_str(), "r")) {
            const int answer = std::fgetc(file);
            std::fclose(file);
            return answer == '1';
        }
    }
    return false;
}

int CQnUiPathname::AppendSlash()
{
    if (m_full.empty())
        return failed;
    return m_full.back() == L'/' || m_full.back() == L'\\' ? done : set(m_full + L'/');
}

int CQnUiPathname::AppendComponent(const wchar_t* name)
{
    if (!name || !*name || AppendSlash() != done)
        return failed;
    // The name may hold several parts and is folded with the rest: "/a/b" and "../c" give "/a/c".
    return set(m_kind == PathKind::Foreign ? m_full + name : folded(m_full + name));
}

int CQnUiPathname::TrimComponent()
{
    const ZrString path = withoutSlash(m_full);
    const std::size_t slash = path.find_last_of(m_kind == PathKind::Foreign ? L"\\/" : L"/");
    if (slash == ZrString::npos || path.size() < 2)
        return failed;
    // "/a/b/" becomes "/a". For "/a" the slash is at 0, and one character is kept so that the root
    // remains.
    return set(path.substr(0, slash == 0 ? 1 : slash));
}

int CQnUiPathname::TrimSlash()
{
    return m_full.empty() ? failed : set(withoutSlash(m_full));
}

int CQnUiPathname::Trim()
{
    // A folder stays whole; anything else is cut back to what holds it.
    return m_kind == PathKind::Folder ? done : TrimComponent();
}

int CQnUiPathname::AddExtensionAlways(const wchar_t* extension)
{
    const ZrString added(extension);
    if (GetFilename().empty() || added.empty())
        return failed;
    // Goes behind an extension that is there: "x.txt" and "bak" give "x.txt.bak". The stop may be
    // given or left out.
    return set(m_full + (added[0] == L'.' ? added : L'.' + added));
}

int CQnUiPathname::AddExtensionIfNoMatch(const wchar_t* extension)
{
    return VerifyExtension(extension) ? done : AddExtensionAlways(extension);
}

int CQnUiPathname::ReplaceExtensionAlways(const wchar_t* extension)
{
    return RemoveExtensionAlways() == done ? AddExtensionAlways(extension) : failed;
}

int CQnUiPathname::RemoveExtensionAlways()
{
    if (GetFilename().empty())
        return failed;
    const std::size_t stop = extensionStart();
    // Without an extension this counts as done, so ReplaceExtensionAlways also works on a bare
    // name.
    return stop == ZrString::npos ? done : set(m_full.substr(0, stop));
}

int CQnUiPathname::RemoveSpaces()
{
    // Only the ends of the name are trimmed; folders and spaces inside it stay. A name that has
    // nothing else fails.
    const ZrString name = GetFilename().trim();
    return name.empty() ? failed : set(m_full.substr(0, nameStart()) + name);
}

int CQnUiPathname::GetUniqueName(bool create)
{
    if (GetFilename().empty() || m_kind == PathKind::Foreign)
        return failed;
    const std::size_t stop = extensionStart();
    // Without an extension stop is npos, and substr then takes the whole path as the stem.
    const ZrString stem = m_full.substr(0, stop),
                   extension = stop == ZrString::npos ? ZrString() : m_full.substr(stop);
    for (int number = 1; number < 10000; ++number) {
        // The plain name is tried first, then the numbers from 2: "x.txt", "x_2.txt", up to
        // "x_9999.txt".
        const ZrString name = number == 1 ? m_full : stem + ZrString::format(L"_%d", number) + extension;
        if (isOnDisk(name))
            continue;
        if (create) {
            // O_EXCL makes the test and the creation one step, so two callers can't get the same
            // name. An empty file is left to hold it. Without create, the name was merely free
            // when it was looked at.
            const int file = open(zr::toUtf8(name).c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666);
            if (file < 0 && errno == EEXIST)
                continue; // somebody was faster
            if (file < 0)
                return failed;
            close(file);
        }
        return set(name);
    }
    return failed;
}

int CQnUiPathname::Remove()
{
    // The result is kept while set() looks at the disk again, so the kind is right whether the
    // file went or not. An empty folder can be removed this way, too.
    const bool isGone = std::remove(zr::toUtf8(m_full).c_str()) == 0;
    set(m_full);
    return isGone ? done : failed;
}

int CQnUiPathname::Rename(const CQnUiPathname& newName)
{
    // This object keeps the old path, whose kind is then found anew; the new name's object is not
    // changed. A file that already has the new name is replaced, and a move to another file system
    // fails.
    const bool isMoved = std::rename(zr::toUtf8(m_full).c_str(), zr::toUtf8(newName.m_full).c_str()) == 0;
    set(m_full);
    return isMoved ? done : failed;
}
