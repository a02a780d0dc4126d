// The configuration file in sections, and settings by their old names.
#pragma once

struct ConfigurationSection {
    static constexpr int Version = 0;
    static constexpr int General = 1;
    static constexpr int Editor = 2;
    static constexpr int Drivers = 3;
    static constexpr int Digitizer = 4;
};

int rreadcfg(int section, void* buffer, int size);
int rwritcfg(int section, const void* buffer, int size);
void closecfg();
void keyinit();

const wchar_t* egetenv(const wchar_t* name); // null when there is none; good until the next call
