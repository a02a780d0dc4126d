// What the application object holds.
#pragma once

#include "application/CZrUiPathname.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrApInitParamsImp.h"
#include "base/listeners.h"
#include "documents/recent_documents.h"
#include "runtime/ZrRxResourceInstance.h"
#include "settings/application_defaults.h"

struct ZrApAppImp::State {
    IZrApAppHost* host = nullptr;
    IZrApZorvApp* product = nullptr;
    IZrApGuiHost* gui = nullptr;
    IZrApInputLoopHost* loop = nullptr;
    IZrApProgressIndicator* progress = nullptr;
    IZrXrefNotificationHost* xrefs = nullptr;

    ZrApInitParamsImp defaultParameters;
    std::unique_ptr<ZrApInitParams> parameters; // the first that were given
    std::unique_ptr<ZrRxResourceInstance> resources;
    ZrRxResourceInstance noResources;

    bool initializing = false;
    int runState = 0;
    bool quitting = false;
    int guiDisabled = 0;
    bool hostTakesOver = false;

    std::unique_ptr<ZrApRecentDocumentListImp> recentDocuments;
    std::unique_ptr<ZrDocGlobals> defaultGlobals;
    std::unique_ptr<CZrAppDefaults> defaults;

    ZrApColorSettings colours;
    ColorSettingsReactor colourChanges{&colours};

    CZrUiPathname currentFolder; // each ends with a separator
    CZrUiPathname temporaryFolder;
    CZrUiPathname configurationFolder;
    CZrUiPathname programFolder;
    ZrString currentFolderText; // the same, for callers who keep the pointer
    ZrString temporaryFolderText;
    ZrString configurationFolderText;
    ZrString programFolderText;
    ZrString supportFolders; // joined by ";"
};
