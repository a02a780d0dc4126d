// What drawings need from the program around them. The program installs its own object; without one, the
// plain answers below hold, and every call has to do with them.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrLocale.h"
#include "runtime/ZrRxClass.h"

class ZorvInternalServices;
class ZrApFileSelectExtraData;
class ZrDbHostApplicationProgressMeter;
class ZrDbImpUndoController;
class ZrDbPlotSettingsValidator;

// A file that the user chooses, or an application in his place.
struct ZrDbFileSelection {
    void* ownerWindow = nullptr;
    int flags = 0;
    ZrString title, folder, initialName;
    ZrString fileTypes;                           // "dwg;dxf"
    ZrString descriptions;                        // of them; may be empty
    ZrString dialogName;                          // under which a dialog remembers its folder
    ZrApFileSelectExtraData* extraData = nullptr; // what the program's own dialog needs besides

    // In and out
    int fileTypeIndex = -1;
    bool isReadOnly = false;
    // Out
    ZrString fileName;
    ZrArray<ZrString> files; // all, when several may be chosen
};

// Applications that choose files, or know where a file is that a drawing names. eDeclined passes the request
// on; any other answer ends it.
using ZrDbSelectFileCallback = Zorv::ErrorStatus (*)(ZrDbFileSelection& selection);
using ZrDbMapFileCallback = Zorv::ErrorStatus (*)(ZrString& newName, const wchar_t* name, int context,
                                                  void* parameter);
using ZrDbMapFileNotification = void (*)(const wchar_t* name, const wchar_t* newName, int context,
                                         void* parameter);

class ZrDbHostApplicationServices : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbHostApplicationServices)

public:
    enum FindFileHint : int { // decides where and under which endings is searched
        kAnyFile = 0,
        kFont = 1,
        kShapeFile = 2,
        kOutlineFont = 3,
        kPicture = 4,
        kReferencedDrawing = 5,
        kHatchPattern = 6,
        kModule = 7,
        kFontMap = 8,
        kProjectFile = 9,
        kLinkedFile = 10,
        kProjectFolderOnly = 11
    };

    explicit ZrDbHostApplicationServices(int = 0) {}
    ~ZrDbHostApplicationServices() override;

    // Files and folders. Any thread may call findFile.
    virtual Zorv::ErrorStatus findFile(wchar_t* out, int size, const wchar_t* name, ZrDbDatabase* database,
                                       FindFileHint hint); // eBufferTooSmall, eNotFound
    virtual Zorv::ErrorStatus getRoamableRootFolder(const wchar_t*& folder);
    virtual Zorv::ErrorStatus getLocalRootFolder(const wchar_t*& folder);
    virtual Zorv::ErrorStatus getAllUsersRootFolder(const wchar_t*& folder);
    virtual Zorv::ErrorStatus getGraphicsCacheFolder(const wchar_t*& folder);
    virtual unsigned getTempPath(unsigned size, wchar_t* buffer); // the whole length
    virtual const wchar_t* getEnv(const wchar_t* name);

    // eNoFileChosen, or eOk. A client is asked before those that came earlier when it is a primary one; the
    // latest of those is the primary client. Unregistering: eKeyNotFound when there is none of that name.
    virtual Zorv::ErrorStatus selectFile(ZrDbFileSelection& selection);
    virtual Zorv::ErrorStatus registerSelectFileCallback(const wchar_t* application,
                                                         ZrDbSelectFileCallback callback,
                                                         bool unregister = false, bool asPrimary = false);
    virtual const wchar_t* primaryClientForSelectFileCallback() const; // null: there is none
    virtual Zorv::ErrorStatus getRegisteredSelectFileClients(ZrArray<const wchar_t*>& names) const;
    virtual Zorv::ErrorStatus mapFile(ZrString& newName, const wchar_t* name, int context,
                                      void* parameter = nullptr); // eDeclined: the name stays as it is
    virtual Zorv::ErrorStatus registerMapFileCallback(const wchar_t* application,
                                                      ZrDbMapFileCallback callback, bool unregister = false,
                                                      bool asPrimary = false);
    virtual const wchar_t* primaryClientForMapFileCallback() const;
    virtual Zorv::ErrorStatus getRegisteredFileMapClients(ZrArray<const wchar_t*>& names) const;
    virtual bool setMapFlag(bool map); // false: the next name is not mapped
    virtual Zorv::ErrorStatus registerMapFileNotification(const wchar_t* application,
                                                          ZrDbMapFileNotification callback,
                                                          bool unregister = false);

    // Protected and signed drawings, and those of products that are missing
    enum PasswordOptions : int { kWrongBefore = 1 };
    virtual bool getPassword(const wchar_t* drawing, int options, ZrString& password); // false: none is given
    virtual void usedPasswordFromCacheMsg(const wchar_t* drawing);
    virtual void missingCryptoProviderMsg();
    virtual Zorv::ErrorStatus signingComplete(Zorv::ErrorStatus status); // tells the user; the same status
    virtual bool requiredVersionNotAvailable(int flags, ZrDbDatabase* database); // true: open it all the same

    // Errors and the user
    [[noreturn]] virtual void fatalError(const wchar_t* text);
    virtual void reportUnhandledZrxException(const wchar_t* text, const wchar_t* application);
    virtual bool userBreak(bool showMessage = true);
    virtual void displayChar(wchar_t character);
    virtual void displayString(const wchar_t* text, int count);
    virtual int readyToDisplayMessages();
    virtual void enableMessageDisplay(bool enable);
    virtual void alert(const wchar_t* text);
    virtual void auditPrintReport(ZrDbAuditInfo* info, const wchar_t* line, int toFile);
    virtual bool doFullCRCCheck();
    virtual ZrDbHostApplicationProgressMeter* newProgressMeter(); // the caller's; may be null

    // Clip boundaries of references: the caller's, may be null.
    virtual ZrRxObject* newClipBoundaryRectangular();
    virtual ZrRxObject* newClipBoundaryPolygonal();
    virtual ZrRxObject* newClipBoundaryArray();

    // The current document: null without one.
    virtual ZrDbImpUndoController* defaultUndoController();
    virtual ZrDbTransactionManager* workingTransactionManager();
    virtual ZrDbGlobals* createWorkingGlobals(); // for a drawing without a document; the caller's

    // The product
    virtual const wchar_t* program();
    virtual const wchar_t* product();
    virtual const wchar_t* companyName();
    virtual int prodcode();
    virtual const wchar_t* releaseMajorMinorString();
    virtual int releaseMajorVersion();
    virtual int releaseMinorVersion();
    virtual const wchar_t* versionString();
    virtual const wchar_t* getMachineRegistryProductRootKey();
    virtual const wchar_t* getUserRegistryProductRootKey();
    virtual const wchar_t* releaseMarketVersion();
    virtual ZrLocale getProductLocale(); // of the program's texts
    virtual bool supportsMultiRedo();
    virtual int getModelerFlavor();
    virtual ZorvInternalServices* zorvInternalServices(); // null: there is no editor

    // Remote files
    virtual bool isURL(const wchar_t* name) const;
    virtual bool isRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size) const;
    virtual Zorv::ErrorStatus getRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size,
                                            bool ignoreCache) const;
    virtual Zorv::ErrorStatus putRemoteFile(const wchar_t* url, const wchar_t* localFile) const;
    virtual bool launchBrowserDialog(ZrString& url, const wchar_t* title, const wchar_t* button,
                                     const wchar_t* start, const wchar_t* registryRoot,
                                     bool openButton) const; // false: the user chose none
    virtual void terminateScript();

    // Fonts. A file name that is given out is the caller's.
    virtual bool getSubstituteFont(wchar_t** fileName, const wchar_t* fontName, int type, int useAlternate);
    virtual const wchar_t* getAlternateFontName();
    virtual const wchar_t* getFontMapFileName();
    virtual const wchar_t* getColorBookLocation();

    virtual bool cacheSymbolIndices();
    virtual ZrDbPlotSettingsValidator* plotSettingsValidator();
    virtual ZrDbLayoutManager* layoutManager();
    // The device and the table of plot styles that new page setups have. Empty: none.
    virtual void getDefaultPlotCfgInfo(ZrString& device, ZrString& styleSheet);
    virtual bool loadApp(const wchar_t* name, int reasons, bool printIt, bool asCommand);
    virtual int getKeyState(int key);
    virtual bool notifyCorruptDrawingFoundOnOpen(ZrDbObjectId id, Zorv::ErrorStatus status);

    // The drawing that calls without one mean, and what its document shares with it.
    ZrDbDatabase* workingDatabase() const { return m_workingDatabase; }
    void setWorkingDatabase(ZrDbDatabase* database) { m_workingDatabase = database; }
    ZrDbGlobals* workingGlobals() const { return m_workingGlobals; }
    void setWorkingGlobals(ZrDbGlobals* globals) { m_workingGlobals = globals; }
    ZrDbAppSystemVariables* applicationVariables() const;

    // Values and functions that the editor lends by name. Null takes one back.
    void zorvInternalSetvar(const wchar_t* name, void* address);
    void* zorvInternalGetvar(const wchar_t* name) const;

private:
    ZrDbDatabase* m_workingDatabase = nullptr;
    ZrDbGlobals* m_workingGlobals = nullptr;
};

ZrDbHostApplicationServices* zrdbHostApplicationServices(); // never null
Zorv::ErrorStatus zrdbSetHostApplicationServices(ZrDbHostApplicationServices* services);
