// Lists on the command line of what is registered in the program.
#pragma once

void zredListLoadedModules();
void zredListRegisteredCmdGroups();
void zredListRegisteredCmds(const wchar_t* pattern); // of names, or of "GROUP.NAME"; null: all
void zredListRegisteredClasses();
void zredListRegisteredObjects();
void zredListRegisteredServices();
