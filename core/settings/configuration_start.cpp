/*
 * Brings up the settings when the program starts. config1 runs its steps in a fixed order: system
 * and profile message, both sets of preferences, the names of hatch and linetype files, then the
 * temporary folder. The environment flag is separate: envinit sets it, envterm clears it and
 * isenvinited reports it.
 */
#include "settings/configuration_start.h"

#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "pal/FileSystem.h"
#include "reporting/fatal_error.h"
#include "settings/message_names.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"
#include "settings/start_profile.h"

namespace
{
bool environmentIsReady = false;
}

bool config1(const ZrApInitParams*)
{
    sysinit();
    DsplyNoProfileMsg(pendingProfileMessage());
    readcfgprefs();
    readedprefs();
    WriteHatchAndLinetypePref();
    // Works from prefs(), so it comes after the preferences have been read.
    ntempdir();
    return true;
}

// The user's folder when it is one, else the system's.
void ntempdir()
{
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    ZrApAppImp* const application = ZrApAppImp::theApp();
    if (!application)
        return;
    const ZrString& chosen = prefs().TempDirectory;
    const bool isFolder = !chosen.empty() && FileSystem::is_directory(chosen);
    // Gives up only when a folder was named, it isn't one, and the system's temporary folder is
    // missing too. An empty choice never ends here.
    if (!isFolder && !chosen.empty() && !FileSystem::is_directory(FileSystem::temp_directory_path()))
        erabt(rcCoreMsg(Message::TemporaryFolderMissing), chosen);
    if (chosen != application->GetTempFilesPrefixStr())
        application->SetTempFilesPrefix(isFolder ? chosen.c_str() : L"");
}

// Which files give hatch patterns and linetypes in drawings of either system of measurement.
bool WriteHatchAndLinetypePref()
{
    const ZrString program = thisProgram();
    // The chain stops at the first write that fails, and the later values are then not written.
    // With "zorv" as the program the names are zorv.pat, zorv.lin, zorviso.pat and zorviso.lin.
    return WriteRegistryProfileString(L"General", L"ANSIHatch", program + L".pat", false) &&
           WriteRegistryProfileString(L"General", L"ANSILinetype", program + L".lin", false) &&
           WriteRegistryProfileString(L"General", L"ISOHatch", program + L"iso.pat", false) &&
           WriteRegistryProfileString(L"General", L"ISOLinetype", program + L"iso.lin", false);
}

void envinit()
{
    environmentIsReady = true;
}

bool isenvinited()
{
    return environmentIsReady;
}

void envterm()
{
    environmentIsReady = false;
}

void initZorv20xxCfg() {}

void writecfgfile() {}
