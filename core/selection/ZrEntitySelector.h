// Asks the user to select objects: by clicks, windows, keywords, or what was picked before the command.
#pragma once

#include "base/codes.h"
#include "selection/selection_codes.h"
#include "selection/SSet.h"

class ZrSelectionPreview;

// Empty texts: the usual ones.
struct ZrEntitySelectorPrompts {
    ZrString addPrompt;
    ZrString firstPrompt; // while nothing is selected
    ZrString removePrompt;
    ZrString modeString; // letters of the ways that are not offered; "g" leaves groups apart
    ZrString keywords;   // of the command, "Fit Window _ Fit Window"
};

class ZrEntitySelector
{
public:
    ZrEntitySelector();
    ~ZrEntitySelector();
    ZrEntitySelector(const ZrEntitySelector&) = delete;
    ZrEntitySelector& operator=(const ZrEntitySelector&) = delete;

    // Until the user presses Enter, or types a word of the command's own. Adds to the set; answers how many
    // objects are in it, none after a cancel. Flags are SelectionFlag, the mask RejectBit.
    int MakeSelectionSet(SSet& set, int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts = {},
                         ZrSelectionPreview* preview = nullptr);

    Zorv::PromptStatus promptStatus() const; // how the last selection ended
    const ZrString& keyword() const;         // the command's own, after eKeyword

private:
    struct Result;
    std::unique_ptr<Result> m;
};
