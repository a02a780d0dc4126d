// Finding support files by name, along folders in order.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

struct AFILE;

// Where a search looks, in bits.
namespace SearchFlag
{
inline constexpr int SkipFirst = 1;  // on the main path: the current folder
inline constexpr int SkipSecond = 2; // the drawing's folder
inline constexpr int SkipLast = 4;   // the program's folder
inline constexpr int RelativeToFirst = 8;
inline constexpr int LastFirst = 16;
inline constexpr int TrustedOnly = 64;
} // namespace SearchFlag

class ZrSearchPath
{
public:
    enum ErrorCode : int { kNone = 0, kFound = 1, kNotFound = 2, kInvalidName = 3 };
    enum DisplayMode { kShort = 0, kWithFolders = 1 };

    ZrSearchPath();
    ~ZrSearchPath();
    ZrSearchPath(const ZrSearchPath&) = delete;
    ZrSearchPath& operator=(const ZrSearchPath&) = delete;

    int AppendPath(const wchar_t* folder); // its index
    void ChangePath(int index, const wchar_t* folder);
    bool GetPath(int index, ZrString& folder) const;
    int NumPaths() const { return static_cast<int>(m_folders.size()); }
    bool IsEmpty() const { return m_folders.empty(); }
    void SetPathList(const ZrArray<ZrString>& folders); // an empty list changes nothing
    void RemoveAllPaths() { m_folders.clear(); }

    // All answer whether the file was found, and give its full path.
    bool FindExactName(const wchar_t* name, ZrString& path, int flags);
    bool FindExactExtension(const wchar_t* name, const wchar_t* extension, ZrString& path, int flags);
    bool FindAlternateExtension(const wchar_t* name, const wchar_t* extension, ZrString& path, int flags);
    std::vector<ZrString> FindEach(const wchar_t* name, int flags); // in all folders, the earliest first
    // Of several names those that lie in the earliest folder.
    bool FindExactNameMulti(const ZrArray<ZrString>& names, ZrArray<ZrString>& paths, int flags);

    ErrorCode LastErrorCode() const { return m_error; }
    int FormatLastErrorMsg(ZrString& text, DisplayMode mode) const; // the number of lines
    void DisplayLastError(DisplayMode mode) const;

private:
    struct Folder {
        ZrString path;           // whole, with a separator at its end
        bool isSearched = false; // it could be one
    };

    static Folder makeFolder(const wchar_t* folder);
    bool prepare(const wchar_t* name, const wchar_t* extension, int& flags);
    bool find(const ZrString& name, ZrString& path, int flags, int* folder = nullptr);
    bool skipped(int folder, int flags) const;
    bool fail(ErrorCode error);

    std::vector<Folder> m_folders;
    ZrString m_lastName;
    ErrorCode m_error = kNone;
};

// The path along which the whole program looks: current folder, the drawing's, the user's support folders,
// the program's own.
class MainSearchPath
{
public:
    // How to look, and how to report that nothing was found.
    enum How : int {
        kExactName = 1,
        kAlternateExtension = 2,
        kExactExtension = 4,
        kShowFolders = 8,
        kShowError = 16,
        kBinary = 32
    };

    static void Init();
    static void Exit();
    static bool IsInitialized();
    static void UpdateSearchPath();

    static void SetZorvPath(const ZrArray<ZrString>& folders);
    static void SetDocPath(const wchar_t* folder);
    static void AppendSearchPath(const wchar_t* folder);
    static void RemoveSearchPath(const wchar_t* folder);

    static bool FindExactName(const wchar_t* name, ZrString& path, int flags);
    static bool FindExactExtension(const wchar_t* name, const wchar_t* extension, ZrString& path, int flags);
    static bool FindAlternateExtension(const wchar_t* name, const wchar_t* extension, ZrString& path,
                                       int flags);
    static std::vector<ZrString> FindEach(const wchar_t* name, int flags); // in all folders, in order
    static bool FindExactNameMulti(const ZrArray<ZrString>& names, ZrArray<ZrString>& paths, int flags);
    static bool FindAndOpen(int how, const wchar_t* name, const wchar_t* extension, const wchar_t* mode,
                            AFILE** file, ZrString* path, int flags);
    // Fonts lie in folders of their own too. False also without a drawing.
    static bool FindAndOpenFont(int how, const wchar_t* name, const wchar_t* extension, const wchar_t* mode,
                                AFILE** file, ZrString* path);
    static bool FindOnly(int how, const wchar_t* name, const wchar_t* extension, ZrString* path, int flags);

    // Paths found earlier, kept by whoever found them.
    static bool FindCachedPath(const wchar_t* name, ZrString& path);
    static void AddCachedPath(const wchar_t* name, const wchar_t* path);
    static void ClearCachedPath();

    static ZrSearchPath::ErrorCode LastErrorCode();
    static void DisplayLastError(ZrSearchPath::DisplayMode mode);
};

ZrString officeFolders(); // joined by ";": the administrator's, searched for everybody, and trusted
// Below the program, the user's own support folder or the office's, where nobody else puts files, or below a
// folder that the user trusts: (setenv "TrustedFolders" "/srv/ours").
bool isTrustedFile(const ZrString& path);
// For messages about that: a link in a trusted folder is told with the file to which it leads.
ZrString pathWithTarget(const ZrString& path);
bool isExecutable(const wchar_t* name, const wchar_t* extension); // the name of a file that holds code
bool codeMayStartInCurrentFolder();                               // said when the program was started
int searchForCode(); // SearchFlag: where strange drawings lie none is looked for, unless the user wants that

// May propose another place for a file that wasn't found.
class ZrFindFileReactor
{
public:
    virtual ZrString missingFile(const wchar_t* name) = 0; // empty: no idea

protected:
    ~ZrFindFileReactor() = default;
};

class ZrFindFileReactorManager
{
public:
    static ZrFindFileReactorManager& instance();
    void registerReactor(ZrFindFileReactor* reactor);
    void unRegisterReactor(ZrFindFileReactor* reactor);
    ZrString notifyMissingFile(const wchar_t* name); // the first proposal that exists

private:
    std::vector<ZrFindFileReactor*> m_reactors;
};
