// One request for a drawing: finds and locks the file or the template, asks what has to be asked, names the
// document and has its editor read the drawing.
#pragma once

#include <memory>

#include "base/forward.h"
#include "documents/drawing_start.h"
#include "documents/ZrApDocManager.h"

class CZrUiPathname;
class ZrDwgFileHandle;

enum ZrDwgValidationStatus : int {
    kDwgNotChecked = -1,
    kDwgValid = 0,
    kDwgBadName = 1,
    kDwgCannotOpen = 2,
    kDwgNotFound = 3,
    kDwgNotCompatible = 4,
    kDwgNeedsRecovery = 5
};

// How the search for a file ended, and whether it could be locked.
enum DwgFileResult : int {
    kDwgFileCancelled = 0,
    kDwgFileFailed = 1,
    kDwgFileUnreadable = 6,
    kDwgFileOpened = 8,
    kDwgFileNoTemplate = 9
};

// Which files the next request for a drawing offers; it applies once.
namespace FileChoice
{
inline constexpr int AllDrawings = 0, OnlyExchange = 1;
}
extern int gFileDlgExtChoice;

class ZrDwgOpen
{
public:
    ZrDwgOpen(ZrApDocImpDocument* document, bool recover, bool readOnly, bool interactive, bool partialOpen);
    ~ZrDwgOpen();
    ZrDwgOpen(const ZrDwgOpen&) = delete;
    ZrDwgOpen& operator=(const ZrDwgOpen&) = delete;

    // Without a file name the user is asked.
    ZrDwgInitType openDwgFile(const wchar_t* fileName, const wchar_t* initialView = nullptr,
                              bool fallBackToNew = false, bool lockDocument = false,
                              const wchar_t* password = nullptr,
                              const ZrApDocManager::DocOpenParams* params = nullptr);
    ZrDwgInitType StartNewDrawing(const wchar_t* templateName, bool startUp, bool quickNew);
    ZrDwgInitType NewDrawing(const wchar_t* templateName);
    void NewEmptyDrawing(); // names the document only
    ZrDwgValidationStatus validationStatus() const;
    ZrApDocImpDocument* documentOpenBefore() const; // that the wanted drawing is open in; null: in none

    static void checkForOldMaterialsAndLights(ZrDwgInitType) {}
    static void RefreshDisplay();

    // Names of drawings that have no file yet, one after the other.
    static ZrString GetDefaultFileName();
    static void ResetUntitledDwgCount();

    // Where the user opened or saved last.
    static const wchar_t* GetLastDwgDir();
    static void SetLastDwgDir(const wchar_t* folder);
    static const wchar_t* GetLastDwgName();
    static void SetLastDwgName(const wchar_t* name);
    static bool IsCloudSourceDwg(const wchar_t* fullPath);

    static ZrString GetDefaultTemplateName(bool threeDimensional);
    static bool hasTemplate(const ZrString& name); // "." stands for none
    static bool IsDefaultTemplate(const wchar_t* name, bool threeDimensional);
    static ZrString GetLastTemplate();
    static void SetLastTemplate(const wchar_t* name);
    static void RemoveLastTemplate();

    // On the command line while a script or program supplies input, else in a box. Not 0: yes.
    static int msgalert(int kind, int flag, const wchar_t* text);
    static void malert(const wchar_t* text);

private:
    struct State;
    std::unique_ptr<State> m;

    ZrDwgInitType open_dwg(ZrDwgInitType type, const wchar_t* fileName);
    void SelectDwgSession(bool prompt, const wchar_t* fileName, ZrDwgInitType& type);
    ZrDwgInitType selectFile(const wchar_t* fileName);
    bool prefersKeptCopy(CZrUiPathname& drawing); // which then is the copy
    ZrDwgInitType readExchangeFile(const ZrString& path);
    ZrDwgInitType openInput(ZrString& path); // which names the document then
    ZrDwgInitType openUnsavedWork(ZrString copy);
    void noteUnsavedWork(const ZrString& copy);
    bool agreesToReadOnly(const ZrString& path, unsigned question);
    ZrDwgInitType openCopy(ZrString& path);
    bool asks(const wchar_t* question);
    // Tells the user, unless a program opens the drawing. Texts: the name, then the reason.
    ZrDwgInitType refuse(ZrDwgValidationStatus why, unsigned message, const wchar_t* name,
                         const wchar_t* reason = L"");
    int estname(const wchar_t* name); // 0, or -1: it is no name of a file
    void useTemplate(const wchar_t* name);
    void openTemplate(bool remember); // offered by the next NEW
    static ZrString quickTemplate();  // empty: the user has chosen none that is there
    static ZrString usualTemplate();  // empty: a drawing starts empty
    bool askTemplate();               // false: cancelled
    bool askDrawing(ZrString& name);
};

// Why the last drawing could not be opened, for programs that ask afterwards.
class ZrDwgOpenFailureInfo
{
public:
    enum Errors : int {
        kNoError = 0,
        kInvalidFileName = 1,
        kCannotOpenType = 2,
        kFileNotFound = 3,
        kFileNotCompatible = 4,
        kFileNeedsRecovery = 5,
        kFileHasPassword = 6
    };

    static void setErrorCode(Errors error);
    static void setErrorCode(ZrDwgValidationStatus status); // keeps the old one unless something was wrong
    static void cleanInfo() { setErrorCode(kNoError); }
    static Errors getErrorCode();
    static const wchar_t* getReason();
};

int newEditStartup(bool readOnly, ZrDwgValidationStatus* status); // the first document: ZrDwgInitType

// A file that is open for reading may be opened for writing too, and the other way round.
Zorv::ErrorStatus zredUpgradeDocOpen(ZrApDocument* document = nullptr);
Zorv::ErrorStatus zredDowngradeDocOpen(ZrApDocument* document, bool promptForSave);
Zorv::ErrorStatus zredDowngradeDocOpen(bool promptForSave);
