// The start-up parameters as the core reads them.
#pragma once

#include <vector>

#include "application/ZrApInitParams.h"
#include "runtime/ZrString.h"

struct ZrApInitParamsImp {
    ZrString driverFolder;
    ZrString supportFolders;
    ZrString configurationFolder;
    ZrString profile;
    ZrString applicationName;
    ZrString startupScript;
    ZrString startupFile;
    std::vector<ZrString> startupApplications;
    ZrString templateFile;
    ZrString macroProject;
    ZrString remark; // shown once the first drawing is open
    ZrString initialView;

    bool codeSearchStartInFolder = false;
    bool forceReconfig = false;
    bool runAutomated = false;
    bool background = false;
    bool inPlaceServer = false;
    bool oleServer = false;
    bool suppressFileMRU = false;
    bool resolveXrefsAtFirstOpen = true;

    static ZrApInitParamsImp* getImp(const ZrApInitParams* parameters) { return parameters->m_imp.get(); }
};
