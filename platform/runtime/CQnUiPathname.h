// A file or folder name as somebody gave it, taken apart. Functions that answer a number answer 0 when done.
#pragma once

#include "runtime/ZrString.h"

namespace PathKind
{
inline constexpr int None = 0;    // nothing held
inline constexpr int NewFile = 1; // no such file yet
inline constexpr int Foreign = 2; // an absolute name of another system: "C:\…", "\\server\…"
inline constexpr int File = 3;
inline constexpr int Folder = 4;
inline constexpr int Device = 5;
} // namespace PathKind

class CQnUiPathname
{
public:
    CQnUiPathname() = default;
    CQnUiPathname(const CQnUiPathname&) = default;
    CQnUiPathname& operator=(const CQnUiPathname&) = default;
    virtual ~CQnUiPathname() = default;

    // "~" and "\" are understood, ".." is folded, and folders take their spelling on disk. The last name
    // stays as it was typed: it may be that of a new file beside one that differs in capitals.
    virtual int Parse(const wchar_t* text, bool = false); // against the process's current folder
    int ParseRelative(const wchar_t* text, const CQnUiPathname* folder, bool = false);
    int ParseAndOSFind(const wchar_t* text); // a plain name is looked for along PATH
    virtual void AssignCopy(const CQnUiPathname& other) { *this = other; }
    void Empty() { *this = CQnUiPathname(); }
    // For who reads: names ignore case where no exact one exists. Never for a file that is to be written.
    CQnUiPathname& Find();

    // Parts, empty when there is none
    ZrString GetFullPath() const { return m_full; }
    ZrString GetPathString() const { return m_given; } // as it was given, while nobody changed it
    ZrString GetFilename() const;                      // with extension; none behind a final separator
    ZrString GetBasename() const { return GetFilename(); }
    ZrString GetExtension() const; // without the full stop
    CQnUiPathname GetParent() const;
    bool WasAbsolute() const { return m_wasAbsolute; }

    int Kind() const { return m_kind; }
    int Status() const { return m_kind; } // bit 4: a folder
    bool Exists() const { return m_kind >= PathKind::File; }
    bool VerifyExtension(const wchar_t* extension) const; // without the full stop, in any case
    bool PathMatch(const CQnUiPathname& other) const;     // the same file, final separators aside
    bool IsRemote() const;                                // on a disk of the network
    bool IsRemovable() const;

    // Changes
    int AppendSlash();
    int AppendComponent(const wchar_t* name);
    int TrimComponent(); // takes the last name off
    int TrimSlash();
    int Trim(); // down to the folder
    int AddExtensionAlways(const wchar_t* extension);
    int AddExtensionIfNoMatch(const wchar_t* extension);
    int ReplaceExtensionAlways(const wchar_t* extension);
    int RemoveExtensionAlways();
    int RemoveSpaces(); // around the file name
    // Numbers the name until no file has it. An empty file may keep the name for the caller.
    int GetUniqueName(bool create);

    // On disk
    int Remove();
    int Rename(const CQnUiPathname& newName); // this name stays the old one

private:
    int set(const ZrString& path);
    std::size_t nameStart() const;
    std::size_t extensionStart() const; // of the full stop; npos without one

    ZrString m_full, m_given;
    int m_kind = PathKind::None;
    bool m_wasAbsolute = false;
};
