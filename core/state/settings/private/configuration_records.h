// Between the configuration file's keys and the records that the program works with.
#pragma once

#include "settings/configuration_sections.h"

void writeVersion();
void readEditor(TabletRecord& record);
void writeEditor(const TabletRecord& record);
void readDevice();
void writeDevice();

bool isOfThisProgram(ConfigurationKey& file); // and no older than it can read
ConfigurationKey& environmentCache();         // EnvVars in paths
