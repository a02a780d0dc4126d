// What a document remembers about its commands between two prompts.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbHandle.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrEdCommandRejector;

enum class MultipleCommand { Off, Repeats, WaitsForName };

struct DocumentCommands {
    ZrString previousName;     // what Enter repeats
    ZrString nameBefore;       // what it repeated until the running command began
    bool isNotDefault = false; // Enter doesn't repeat the running one: the two are exchanged
    ZrString pendingName;      // as the user knows it, with its prefixes
    bool restoreNames = false; // from the processor, before the next prompt
    bool keepPreviousName = false;
    bool recordsNames = true; // a program may run commands that Enter doesn't repeat
    MultipleCommand multiple = MultipleCommand::Off;
    bool repeated = false;                  // the running command was started by Enter
    unsigned char nextVersion = 0;          // that a program wants for the next command; 255: its own default
    unsigned char lastVersion = 0;          // with which Enter repeats the last one
    ZrDbHandle firstNew;                    // what the running one draws has this handle or a later one
    std::optional<ZrGePoint3d> placeBefore; // world; the last point when it began, until it gets one itself
    unsigned reads = 0;                     // how often a command has asked for something
    bool mayPrompt = true;
    bool promptShown = false;
    bool breakDisabled = false; // a program must end what it began
    std::vector<ZrEdCommandRejector*> rejectors;
};

DocumentCommands* documentCommands(); // of the current document; null without one

// Nobody can cancel while this lives: a program must end what it began.
class ManageUserBreak
{
public:
    explicit ManageUserBreak(bool disable);
    ~ManageUserBreak();
    ManageUserBreak(const ManageUserBreak&) = delete;
    ManageUserBreak& operator=(const ManageUserBreak&) = delete;

private:
    bool m_wasDisabled;
};

void zredEnableUsrbrk();
void zredDisableUsrbrk();
bool zredIsUsrbrkDisabled(); // also without a document
