// An open drawing as the host and modules see it.
#pragma once

#include "base/forward.h"
#include "database/lock_modes.h"
#include "runtime/status.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrString.h"

struct IDispatch;
struct ZrLispAppInfo;
class CZorvDoc;
class IZrApDocumentHost;
class IZrApStatusBar;
class ZrEdInputPointManager;

namespace ZrDb
{
enum ZrDbDwgVersion : int;
enum MaintenanceReleaseVersion : int;
} // namespace ZrDb

class ZrApDocument : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApDocument)

public:
    // A kind of file and the release that can read it; those here are of the newest release.
    enum SaveFormat : int { kNoFormat = -1, kDrawing = 64, kExchange = 65, kTemplate = 66, kStandards = 67 };

    virtual const wchar_t* fileName() const = 0; // "" while the drawing has no file
    virtual CZorvDoc* cDoc() const = 0;
    virtual ZrDbTransactionManager* transactionManager() = 0;
    virtual ZrDbDatabase* database() const = 0;
    virtual SaveFormat formatForSave() const = 0;
    virtual ZrAp::DocLockMode lockMode(bool includeMyLocks = false) const = 0;
    virtual ZrAp::DocLockMode myLockMode() const = 0;
    virtual bool isQuiescent() const = 0;
    virtual void* contextPtr() const = 0; // the command throat
    virtual ZrEdInputPointManager* inputPointManager() = 0;
    virtual const wchar_t* docTitle() const = 0;
    virtual IDispatch* GetIDispatch(bool addRef) = 0;
    virtual bool isReadOnly() const = 0;
    virtual int GetCountOfLispList() const = 0;
    virtual ZrLispAppInfo* GetItemOfLispList(int index) const = 0;
    virtual IZrApStatusBar* drawingStatusBar() const = 0;
    virtual bool isCommandInputInactive() const = 0;

    void setHost(IZrApDocumentHost* host);
    void setDocTitle(const wchar_t* title);
    ZrApView* view() const;
    ZrApCommandLineEditor* commandLineEditor() const;
    bool isNamedDrawing() const;

    void pushDbmod(); // changes until popDbmod don't count as changes of the drawing
    Zorv::ErrorStatus popDbmod();
    Zorv::ErrorStatus upgradeDocOpen(); // from reading to writing
    Zorv::ErrorStatus downgradeDocOpen(bool promptForSave);

    static Zorv::ErrorStatus getDwgVersionFromSaveFormat(SaveFormat format, ZrDb::ZrDbDwgVersion& version,
                                                         ZrDb::MaintenanceReleaseVersion& maintenance);
};

// What a document tells the window that shows it.
class IZrApDocumentHost
{
public:
    virtual void updateTitle(ZrString& title) = 0;
    virtual void onNewDrawing() = 0;
    virtual void onOpenDrawing(const wchar_t* path) = 0;
    virtual void onSaveDrawing(const wchar_t* path) = 0;
    virtual void onCloseDrawing() = 0;

protected:
    ~IZrApDocumentHost() = default;
};

// A product that keeps documents of its own beside these.
class IZrApZorvDoc
{
public:
    virtual void SetCurrentDb(ZrDbDatabase* database) = 0;
    virtual IZrApStatusBar* drawingStatusBarInternal() const = 0;

protected:
    ~IZrApZorvDoc() = default;
};

void zredStripAutoLock(ZrApDocument* document);
bool zredIsDocumentInBlockEditor(const ZrApDocument* document);
bool zredIsDocumentQuiescentForTransparentCommand(const ZrApDocument* document);
