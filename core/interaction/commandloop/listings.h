// Lists on the command line of what is registered in the program.
#pragma once

class ZrRxClass;

void zredListLoadedModules();
void zredListRegisteredCmdGroups();
void listCommandsByPurpose();                        // with a line for each that says what it does
void zredListRegisteredCmds(const wchar_t* pattern); // of names, or of "GROUP.NAME"; null: all
void zredListRegisteredClasses();
void printNodeOn(const ZrRxClass* aClass, unsigned depth); // its line there
void zredListRegisteredObjects();
void zredListRegisteredServices();
