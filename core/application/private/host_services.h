// What drawings ask of the program around them. One object, installed with the database layer while the core
// runs.
#pragma once

#include "database/ZrDbHostApplicationServices.h"

// Answers the database layer's questions about folders, fonts, messages, remote files and the
// product's identity. Each method overrides a virtual of the base class, so the layer can call it
// without knowing this type, and a signature that drifts from the base no longer compiles.
class ZorvHostApplicationServices : public ZrDbHostApplicationServices
{
public:
    // The answer goes into the caller's buffer, and size must be that buffer's length. It is a
    // signed int here, unlike the std::size_t of the remote file methods.
    Zorv::ErrorStatus findFile(wchar_t* out, int size, const wchar_t* name, ZrDbDatabase* database,
                               FindFileHint hint) override;
    // The four folder methods set the caller's pointer instead of filling a buffer, so no length
    // is passed.
    Zorv::ErrorStatus getRoamableRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getLocalRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getAllUsersRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getGraphicsCacheFolder(const wchar_t*& folder) override;
    unsigned getTempPath(unsigned size, wchar_t* buffer) override;
    const wchar_t* getEnv(const wchar_t* name) override;

    // Must not come back: the compiler drops what follows a call, and returning from a noreturn
    // function is undefined behaviour.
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

    // The extra level of indirection lets the method hand a text pointer back through fileName;
    // the bool tells whether there is a substitute.
    bool getSubstituteFont(wchar_t** fileName, const wchar_t* fontName, int type, int useAlternate) override;
    const wchar_t* getAlternateFontName() override;
    const wchar_t* getFontMapFileName() override;

    // The four methods for remote names are const, so an implementation cannot keep a download
    // state in ordinary members.
    bool isURL(const wchar_t* name) const override;
    bool isRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size) const override;
    Zorv::ErrorStatus getRemoteFile(const wchar_t* url, wchar_t* localFile, std::size_t size,
                                    bool ignoreCache) const override;
    Zorv::ErrorStatus putRemoteFile(const wchar_t* url, const wchar_t* localFile) const override;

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
    bool supportsMultiRedo() override;
    int getModelerFlavor() override;
    ZrDbPlotSettingsValidator* plotSettingsValidator() override;
    ZrDbLayoutManager* layoutManager() override;
};

// A reference, so callers need no null test.
ZorvHostApplicationServices& hostServices();
