// The configuration file: what it keeps for whom. It is read when somebody first asks, and written when
// something has changed. Where it can't be, the configuration lives as long as the program.
#pragma once

#include "settings/key_store.h"
#include "settings/tablet_record.h"

// What is right and wrong with the file; cfgstate combines these.
namespace ConfigurationState
{
inline constexpr int IsNew = 1;
inline constexpr int WasInvalid = 2;
inline constexpr int NoDriver = 4;
inline constexpr int EndedByUser = 16;
} // namespace ConfigurationState
extern int cfgstate;

struct PointingDevice {
    ZrString menuName;
    ZrString pathName;
    short isConfigured = 0;
    short isExternal = 0; // a program of its maker drives it
};
extern PointingDevice pointingDevice;

struct ConfigurationSection {
    static constexpr int Version = 0;
    static constexpr int General = 1; // kept in the profile
    static constexpr int Editor = 2;  // the tablet; the rest is in the profile
    static constexpr int Drivers = 3;
    static constexpr int Digitizer = 4;
};

ConfigurationKey& configuration(); // of the file; CfgData in paths
void keyinit();
void keyterm();
void deletecfg();  // all but what applications keep
void restorecfg(); // as the file has it
void closecfg();   // writes what has changed

// Between a section and its record; General and Editor bring their preferences along.
void rreadcfg(int section, TabletRecord* editor = nullptr);
void rwritcfg(int section, const TabletRecord* editor = nullptr);
void loadedcfg();            // edcfgrec
void updedcfg(int andClose); // writes it, if it was read

// Texts by a path and a name: "AppData/Maker/Size". The path begins with AppData, which is the applications'
// own, CfgData or EnvVars. 0 good, −1: no such value, or no such name.
int getcfgvar(const wchar_t* name, ZrString& text);
int setcfgvar(const wchar_t* name, const ZrString& text); // an empty text removes it
