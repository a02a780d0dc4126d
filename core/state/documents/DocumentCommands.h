// What a document remembers about its commands between two prompts.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbHandle.h"
#include "documents/missed_names.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrEdCommandRejector;

// What a command has asked so far.
struct AskedQuestions {
    ZrString first;
    bool hasGoneOn = false, isBackAtFirst = false;
    std::optional<ZrGePoint3d> placeBefore; // world; the last point when it began, until it gets one itself

    void add(const ZrString& question);
};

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
    bool repeated = false;         // the running command was started by Enter
    unsigned char nextVersion = 0; // that a program wants for the next command; 255: its own default
    unsigned char lastVersion = 0; // with which Enter repeats the last one
    unsigned mistakesBefore = 0;   // see mistakesMade: when the last one began
    ZrDbHandle firstNew;           // what the running one draws has this handle or a later one
    // What a refused command should have drawn isn't there: older handles aren't what a script means by
    // "last".
    ZrDbHandle lastIsNotBefore;
    ZrDbHandle firstMeant;        // by "last" once the running one has begun; null: it may be an older one
    bool isNothingMade = false;   // though the running one has made no mistake: see missLast
    bool isFillMissing = false;   // the same, unless ERASE came later: an empty drawing isn't meant
    bool isErasedMissing = false; // the same for what OOPS brings back
    bool isCurveMissing = false;  // for the line or arc that the next one goes on from
    bool isPlaceMissing = false;  // and for "@": a place was left out with what was refused
    unsigned reads = 0;           // how often a command has asked for something
    AskedQuestions asked;         // by the running one, but for selections
    bool mayPrompt = true;
    bool promptShown = false;
    bool breakDisabled = false; // a program must end what it began
    std::vector<ZrEdCommandRejector*> rejectors;
    MissedNames missed;

    // A program that isn't there, or has failed, may have drawn all from its first object on, and have gone
    // on from place to place.
    void missProgram(ZrDbHandle firstOfIt)
    {
        lastIsNotBefore = firstOfIt;
        isNothingMade = isFillMissing = isCurveMissing = isPlaceMissing = true;
    }
    void missNothing()
    {
        lastIsNotBefore = {};
        isFillMissing = isErasedMissing = isCurveMissing = isPlaceMissing = false;
        missed = {};
        missNothingElsewhere();
    }
};

DocumentCommands* documentCommands(); // of the current document; null without one

// What should have been drawn isn't there.
void missLast();
// Whether the one that a script means by the last object was refused, and this is an older one.
bool isLastMissing(ZrDbHandle newest);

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
