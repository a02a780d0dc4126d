// One open drawing with everything that belongs to it alone: its state, locks, undo, view and names.
#pragma once

#include <memory>

#include "documents/ZrApDocManager.h"
#include "documents/ZrRgDoc.h"

class CZrUiPathname;
class ZrEdImpInputPointManager;

struct ZrLispAppInfo {
    static constexpr int NameSize = 260;
    wchar_t fileName[NameSize] = {};
    bool unloadable = false;
};

class ZrApDocImpDocument : public ZrApDocument,
                           public IZrApZorvDoc,
                           public IZrApDocumentHost,
                           public IZrRgZorvDoc
{
    ZR_RX_MEMBERS(ZrApDocImpDocument)

public:
    ZrApDocImpDocument();
    ~ZrApDocImpDocument() override;

    static ZrApDocument* fromIZrRgDoc(const ZrRgDoc* document);

    // Parts of the document; all live as long as it does.
    ZrDocGlobals* globals() const;
    ZrRegenGlobals* zorvRegenGlobals() const override; // null for a null document
    ZrDocUndoController* documentUndoController() const override;
    ZrDocImpLock* lock() const;
    ZrRgDoc* rgDoc() const;
    ZrApView* view() const;
    ZrApViewImp* viewImp() const;
    ZrApCommandLineEditor* commandLineEditor() const;
    ZrEdInputPointManager* inputPointManager() override;
    ZrEdImpInputPointManager* inputPointManagerImp() const;

    // The drawing.
    ZrDbDatabase* database() const override;
    void SetCurDb(ZrDbDatabase* database); // everywhere in the document
    void SetCurrentDb(ZrDbDatabase* database) override;
    ZrDbTransactionManager* transactionManager() override;
    SaveFormat formatForSave() const override;
    void setFormatForSave(SaveFormat format);
    ZrAp::DocLockMode lockMode(bool includeMyLocks) const override;
    ZrAp::DocLockMode myLockMode() const override;

    // Its commands.
    CCmdThroat* GetCmdThroat() const;
    CCmdThroat* CreateCmdThroat();
    void DeleteCmdThroat();
    void* contextPtr() const override;
    bool isQuiescent() const override;
    bool isQuiescentForTransparentCommand() const;
    bool isCommandInputInactive() const override;
    void SetProcessInputInMainUI();
    const wchar_t* commandGroupName() const;

    // Its name. A drawing without a file has only a folder.
    const wchar_t* fileName() const override;
    const CZrUiPathname* GetDocumentName() const; // null without a file
    CZrUiPathname* getNonConstDocumentName();
    static bool SetDocumentName(ZrApDocImpDocument* document, const wchar_t* path);
    bool SetDocumentName(const wchar_t* path) { return SetDocumentName(this, path); }
    void SetDocumentName(const CZrUiPathname& path);
    void RemoveDocumentName(); // keeps the folder
    ZrString GetDocumentNameStrNoExt() const;
    ZrString GetDrawingNameFullPath() const;
    const CZrUiPathname& GetDocumentPrefix() const;
    ZrString GetDocumentPrefixStr() const;
    const ZrString& previousDrawingName() const;
    void setPreviousDrawingName(const wchar_t* name);
    bool isNamed() const;
    void setNamed(bool named);
    const wchar_t* temporaryFile() const; // deleted with the document; left by a crash
    void setTemporaryFile(const wchar_t* path);
    const wchar_t* GetHostName() const;
    void SaveHostName(const wchar_t* name);
    const wchar_t* linkedFileName() const;
    void SetLinkedFileName(const wchar_t* name);

    // The window's title.
    const wchar_t* docTitle() const override;
    void setDocTitle(const wchar_t* title); // in place of one made from the name
    void updateTitle();
    void updateTitle(ZrString& title) override;

    // How it was opened.
    bool isReadOnly() const override;
    void setReadOnly(bool readOnly);
    void setReadOnlyOpenCount(int count); // which of the documents that show the same file
    bool GetPartialOpen() const;
    void SetPartialOpenInDoc(bool partial);
    bool partialOpenFromCommandLine() const;
    void setPartialOpenFromCommandLine(bool partial);
    void setDowngradeAfterOpen(bool downgrade);
    const wchar_t* GetInitialView() const; // null: as the drawing was saved
    void SetInitialView(const wchar_t* name);
    bool isOwnerControlled() const; // a program answers for its changes
    long long ownerData() const;
    void setOwnerControlled(long long ownerData);
    bool isModified() const;
    void setModified(bool modified);
    static void UpdateDocumentModifiedFlag(); // of the current document, from DBMOD
    bool IsUnmodifiedStartupDoc() const;      // a drawing that is opened may take its place
    bool invertLayerFilter() const;
    void setInvertLayerFilter(bool invert);

    bool endInitialisation();     // true: from now on nobody writes to its file
    bool isInitialised() const;   // it has had a drawing
    bool isDrawingOpened() const; // and is ready for the user
    void setDrawingOpened(bool opened);
    bool hasUnsavedChanges() const;

    // The end.
    void letGoOfDrawing(); // deletes it in the middle of a command; another one takes its place at once
    void CloseInputDrawingFile();
    static void closeDocumentCallback(void* document);
    static void stpurge(); // lets go of what a cancelled command left behind
    static void docgfree();

    void setHostImp(IZrApDocumentHost* host);
    void setZorvHost(IZrApZorvDoc* host);
    IZrApStatusBar* drawingStatusBar() const override;
    IZrApStatusBar* drawingStatusBarInternal() const override;
    CZorvDoc* cDoc() const override { return nullptr; }
    IDispatch* GetIDispatch(bool) override { return nullptr; }
    void onNewDrawing() override;
    void onOpenDrawing(const wchar_t* path) override;
    void onSaveDrawing(const wchar_t* path) override;
    void onCloseDrawing() override;
    virtual void afterOpenDocument() {}
    virtual void closeDocument() {}

    // Modules that were loaded from this document.
    int GetCountOfLispList() const override;
    ZrLispAppInfo* GetItemOfLispList(int index) const override;
    bool AddNextItemToLispList(ZrLispAppInfo* item); // owned once it is taken
    void RemoveItemFromLispList(const wchar_t* name);

    // What the display asks.
    void updateScrollbars() override;
    bool draggingGeometry() const override;
    bool inDrawingEditor() const override;
    void setInDrawingEditor(bool inEditor) override;
    bool orbitInProgress() const override;
    bool isPreviewing() const override;
    bool isAdlZoomInProgress() const override;
    bool isGripEditActive() const override;
    bool regenAborted() const override;
    bool isCurrentCommandPanOrZoom() const override;
    bool isScriptActive() const override;
    void currentViewDeleted() override;
    unsigned long long disableDocumentActivation() override;
    void enableDocumentActivation(unsigned long long token) override;

private:
    struct State;
    std::unique_ptr<State> m;

    void UpdateDocPrefixAndLibraryPath();
    ZrString titleFromName() const;
};

// Takes out of the document all that names objects of its drawing. Whoever keeps ids or addresses of objects
// in a document registers here, and needs no other notice that the drawing goes away.
void forgetDrawing(ZrApDocImpDocument* document);
using ForgetDrawing = void (*)(ZrApDocImpDocument* document);
bool onForgetDrawing(ForgetDrawing forget); // true, so that a constant can register

ZrRgDoc* zrediGetZrRgDoc(const ZrApDocument* document);
bool zrediGetDocumentName(const ZrApDocument* document, ZrString& name);
void addAppToLispList(const wchar_t* name, bool unloadable); // of the current document
void removeAppFromLispList(const wchar_t* name);
bool zredGetInvertLayerFilterFlag(); // of the current document
void zredSetInvertLayerFilterFlag(bool invert);
void stpurge();
