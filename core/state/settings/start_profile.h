// Which profile the program starts with, and what changes with it.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

void initializeEnvironment(const ZrApInitParams* params);
void GetFromWinIni();
void zrSetUserProfileName();

ZrString GetRegProfileName();
void SetRegProfileName(const wchar_t* name);
bool SaveCurrentProfileNameToRegistry();
bool makeProfileCurrent(const wchar_t* name); // also at the next start. False: all stays as it was
bool ProfileExists(const ZrString& name);
bool ValidProfileName(const wchar_t* name);

bool GetRegInit(); // the profile is new, and its settings still have to be written
void SetRegInit(bool isNew);
unsigned pendingProfileMessage();
void DsplyNoProfileMsg(unsigned id);

// Reads a profile out of a file that the command line named, and makes it the current one. A host may do that
// in its own way; one that is there already is taken as it is.
class ICommandLineProfileImporter
{
public:
    virtual bool importProfileFile(const wchar_t* path) = 0;

protected:
    ~ICommandLineProfileImporter() = default;
};

class CommandLineProfileImportService
{
public:
    static void setHost(ICommandLineProfileImporter* importer) { gpHost = importer; }
    static bool importProfileFile(const wchar_t* path);

private:
    static ICommandLineProfileImporter* gpHost;
};

// Tell the listeners of profiles.
void OnChangingProfile(const wchar_t* name);
void OnChangedProfile(const wchar_t* name);
void OnSavingCurrentProfile(const wchar_t* name);
void OnSavedCurrentProfile(const wchar_t* name);

bool takeProfileChange(); // another one is in use since the last call
