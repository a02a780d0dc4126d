// What drawings ask of the program around them. One object, installed with the database layer while the core
// runs.
#pragma once

#include "database/ZrDbHostApplicationServices.h"
#include "start/private/file_clients.h"

// One object serves all callers through hostServices(). The database layer gets its address in the
// first startup step and has it replaced by null in the stop with the highest place among the
// steps written out in the table, so calls made while other parts go down still arrive here. The
// object keeps state of its own only in the three client lists and m_mapsFiles; the search path
// that findFile uses belongs to the whole program and is guarded by a mutex beside the search
// code.
class ZorvHostApplicationServices : public ZrDbHostApplicationServices
{
public:
    // The size counts wide characters and includes the closing null, so a path of 259 characters
    // needs a size of 260. The buffer is written only when eOk is returned: a null or empty name
    // and a failed search give eNotFound, a path that doesn't fit gives eBufferTooSmall. The
    // database may be null; then the search runs without setting a drawing's folder first.
    Zorv::ErrorStatus findFile(wchar_t* out, int size, const wchar_t* name, ZrDbDatabase* database,
                               FindFileHint hint) override;
    // This and the next two lend a pointer to a text that lasts as long as the program, so callers
    // keep it and don't free it. If the folder is unknown they return eNotFound and leave the
    // pointer as it was.
    Zorv::ErrorStatus getRoamableRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getLocalRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getAllUsersRootFolder(const wchar_t*& folder) override;
    // Falls back to the folder for temporary files, so it doesn't report eNotFound as the three
    // above can.
    Zorv::ErrorStatus getGraphicsCacheFolder(const wchar_t*& folder) override;
    // Returns the full length of the path without the null, even if the buffer got less. A result
    // equal to or above the size therefore means that the text was cut, and a size of 0 asks for
    // the length alone.
    unsigned getTempPath(unsigned size, wchar_t* buffer) override;
    const wchar_t* getEnv(const wchar_t* name) override;

    Zorv::ErrorStatus selectFile(ZrDbFileSelection& selection) override;
    Zorv::ErrorStatus registerSelectFileCallback(const wchar_t* application, ZrDbSelectFileCallback callback,
                                                 bool unregister, bool asPrimary) override;
    const wchar_t* primaryClientForSelectFileCallback() const override;
    Zorv::ErrorStatus getRegisteredSelectFileClients(ZrArray<const wchar_t*>& names) const override;
    Zorv::ErrorStatus mapFile(ZrString& newName, const wchar_t* name, int context, void* parameter) override;
    Zorv::ErrorStatus registerMapFileCallback(const wchar_t* application, ZrDbMapFileCallback callback,
                                              bool unregister, bool asPrimary) override;
    const wchar_t* primaryClientForMapFileCallback() const override;
    Zorv::ErrorStatus getRegisteredFileMapClients(ZrArray<const wchar_t*>& names) const override;
    bool setMapFlag(bool map) override;
    Zorv::ErrorStatus registerMapFileNotification(const wchar_t* application,
                                                  ZrDbMapFileNotification callback, bool unregister) override;
    Zorv::ErrorStatus sendMapFileNotification(const wchar_t* name, const wchar_t* newName, int context,
                                              void* parameter) const;

    bool getPassword(const wchar_t* drawing, int options, ZrString& password) override;
    void usedPasswordFromCacheMsg(const wchar_t* drawing) override;
    void missingCryptoProviderMsg() override;
    Zorv::ErrorStatus signingComplete(Zorv::ErrorStatus status) override;
    bool requiredVersionNotAvailable(int flags, ZrDbDatabase* database) override;

    // Callers may leave out what would follow the call, so an implementation that came back would
    // be undefined behaviour.
    [[noreturn]] void fatalError(const wchar_t* text) override;
    void reportUnhandledZrxException(const wchar_t* text, const wchar_t* application) override;
    bool userBreak(bool showMessage) override;
    void displayChar(wchar_t character) override;
    void displayString(const wchar_t* text, int count) override;
    int readyToDisplayMessages() override;
    void enableMessageDisplay(bool enable) override;
    void alert(const wchar_t* text) override;
    void auditPrintReport(ZrDbAuditInfo* info, const wchar_t* line, int toCommandLine) override;
    bool doFullCRCCheck() override;
    int getKeyState(int key) override;
    bool notifyCorruptDrawingFoundOnOpen(ZrDbObjectId id, Zorv::ErrorStatus status) override;
    void terminateScript() override;
    bool loadApp(const wchar_t* name, int reasons, bool printIt, bool asCommand) override;
    ZrDbHostApplicationProgressMeter* newProgressMeter() override;

    bool getSubstituteFont(wchar_t** fileName, const wchar_t* fontName, int type, int useAlternate) override;
    const wchar_t* getAlternateFontName() override;
    const wchar_t* getFontMapFileName() override;
    const wchar_t* getColorBookLocation() override;

    bool isURL(const wchar_t* name) const override;
    bool isRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size) const override;
    Zorv::ErrorStatus getRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size,
                                    bool ignoreCache) const override;
    Zorv::ErrorStatus putRemoteFile(const wchar_t* url, const wchar_t* localFile) const override;
    bool launchBrowserDialog(ZrString& url, const wchar_t* title, const wchar_t* button, const wchar_t* start,
                             const wchar_t* registryRoot, bool openButton) const override;

    ZrDbImpUndoController* defaultUndoController() override;
    ZrDbTransactionManager* workingTransactionManager() override;
    ZrDbGlobals* createWorkingGlobals() override;

    const wchar_t* program() override;
    const wchar_t* product() override;
    const wchar_t* companyName() override;
    const wchar_t* releaseMajorMinorString() override;
    int releaseMajorVersion() override;
    int releaseMinorVersion() override;
    const wchar_t* releaseMarketVersion() override;
    const wchar_t* versionString() override;
    const wchar_t* getMachineRegistryProductRootKey() override;
    const wchar_t* getUserRegistryProductRootKey() override;
    bool cacheSymbolIndices() override;
    bool supportsMultiRedo() override;
    int getModelerFlavor() override;
    ZrDbPlotSettingsValidator* plotSettingsValidator() override;
    ZrDbLayoutManager* layoutManager() override;
    void getDefaultPlotCfgInfo(ZrString& device, ZrString& styleSheet) override;

private:
    // Removal goes by name and takes out the first match, so an application that registered twice
    // must unregister twice. A new primary client is put before an earlier one, which moves back
    // to the front once the newer has gone. The name that primary() lends points into the list and
    // lasts no longer than the entry does.
    FileClients<ZrDbSelectFileCallback> m_fileSelectors;
    FileClients<ZrDbMapFileCallback> m_fileMappers;
    FileClients<ZrDbMapFileNotification> m_fileMapListeners;
    bool m_mapsFiles = true;
};

// A reference, so callers needn't test for null as they must with a pointer from the database
// layer.
ZorvHostApplicationServices& hostServices();
