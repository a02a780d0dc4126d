// Between the configuration file's keys and the records that the program works with.
#pragma once

#include <map>

#include "settings/configuration_sections.h"

void writeVersion();
void readEditor(TabletRecord& record);
void writeEditor(const TabletRecord& record);
void readDevice();
void writeDevice();

// What applications have set here since the file was read or written; an empty text removes a value.
std::map<ZrString, ZrString>& settingsOfApplications();
bool isOfThisProgram(ConfigurationKey& file); // and no older than it can read
ConfigurationKey& environmentCache();         // EnvVars in paths
