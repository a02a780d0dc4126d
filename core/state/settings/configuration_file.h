// The configuration as a text: keys in square brackets, under them lines with a name and a value.
#pragma once

#include "settings/key_store.h"

ZrString textOfConfiguration(const ConfigurationKey& root);
// The keys become what the text says. Lines without "=" are kept as comments of their key. False: a line is
// longer than any setting; what stood before it has been read.
bool readConfiguration(const ZrString& text, ConfigurationKey& root);

bool readConfigurationFile(const ZrString& path, ConfigurationKey& root);
// The old file stays whole until the new one is.
bool writeConfigurationFile(const ZrString& path, const ConfigurationKey& root);
bool backUpConfigurationFile(
    const ZrString& path); // beside it with the extension "bak"; true also without one
