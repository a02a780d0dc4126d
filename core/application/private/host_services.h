// What drawings ask of the program around them. One object, installed with the database layer while the core
// runs.
#pragma once

#include "database/ZrDbHostApplicationServices.h"

class ZorvHostApplicationServices : public ZrDbHostApplicationServices
{
public:
    Zorv::ErrorStatus findFile(wchar_t* out, int size, const wchar_t* name, ZrDbDatabase* database,
                               FindFileHint hint) override;
    Zorv::ErrorStatus getRoamableRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getLocalRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getAllUsersRootFolder(const wchar_t*& folder) override;
    Zorv::ErrorStatus getGraphicsCacheFolder(const wchar_t*& folder) override;

    [[noreturn]] void fatalError(const wchar_t* text) override;
    void reportUnhandledZrxException(const wchar_t* text, const wchar_t* application) override;
    bool userBreak(bool showMessage) override;
    void displayChar(wchar_t character) override;
    void displayString(const wchar_t* text, int count) override;
    int readyToDisplayMessages() override;
    void enableMessageDisplay(bool enable) override;
    void alert(const wchar_t* text) override;
    bool doFullCRCCheck() override;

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
    bool supportsMultiRedo() override;
};

ZorvHostApplicationServices& hostServices();
