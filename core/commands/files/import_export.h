// Files of other formats: IMPORT and EXPORT find who reads or writes them by the name's extension.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

// A format of a module. Its function gets the file's name and, if it wants, whether that was typed. Loaded
// when it is first needed.
struct ModuleFormat {
    ZrString extension, description, text, serviceName, moduleName, functionName;
    bool passesTyped = false;
};

std::vector<ModuleFormat>& importedByModules();
std::vector<ModuleFormat>& exportedByModules();
bool isImportedByProgram(const ZrString& extension);

// A function of a service, whose module is loaded if need be. Null: it isn't there.
void* isFunctionAvailable(const wchar_t* serviceName, const wchar_t* moduleName, const char* functionName);

void diImportFile();
void diExportFile();
