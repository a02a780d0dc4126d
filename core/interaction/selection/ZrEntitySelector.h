// Asks the user to select objects: by clicks, windows, keywords, or what was picked before the command.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "database/local_points.h"
#include "requests/prompt_status.h"
#include "selected/document_selections.h"
#include "selected/selection_codes.h"
#include "selected/SSet.h"

class ZrSelectionPreview;

// What a program does with a word that the user typed at its selection prompt.
enum class WordAnswer { AsksAgain, Ends, Gives }; // Gives: the objects that it put into the set
using HearWord = std::function<WordAnswer(const ZrString& word, SSet& given)>;

// What a click begins where nothing lies: a window that selects, one whose border is a fence, or a fence
// between two points.
enum class EmptyClick { Window, BorderFence, Fence };

// Empty texts: the usual ones.
struct ZrEntitySelectorPrompts {
    ZrString addPrompt = {};
    ZrString firstPrompt = {}; // while nothing is selected
    ZrString removePrompt = {};
    ZrString modeString = {}; // letters of the ways that are not offered; "g" leaves groups apart
    ZrString keywords = {};   // of the command, "Fit Window _ Fit Window"
    HearWord onKeyword = {};  // of those; empty: it ends the selection
    HearWord onText = {};     // anything else that is typed; empty: it is refused
    EmptyClick emptyClick = EmptyClick::Window;
};

// One object that the user clicks on, or selects in another way.
struct EntityPick {
    ent_id entry; // its entity is null when nothing was there, or nothing that may be taken
    std::optional<LocalPoint> place; // none: it was named, or taken by a window or a word
    ZrDbObjectId viewport = {};      // of a layout, through which it was seen; else null
    bool isRefused = false;          // something was there, and the user has heard why it can't be taken
    std::vector<ent_id> others = {}; // that a window or a word took with it
};

// In the user's system; the origin where there is none, as programs know no better.
ZrGePoint3d placeForPrograms(const EntityPick& pick);

// Where an object was clicked, or where a fence crosses it.
struct PickedPlace {
    ZrDbObjectId entity;
    ZrGePoint3d point; // world
    bool isClicked = true;
};
// Along the fence, which may cross an object more than once. What was selected in other ways has no place.
std::vector<PickedPlace> placesOf(const SSet& set);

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

    // One click, also where nothing lies, or a word such as Last or Fence that selects one object. Answers
    // UDStatus: from 1 on the number of a keyword. The user hears why the mask refuses an object, and is
    // asked again. With SelectionFlag::Nested the entry leads into blocks, with TakesText a text may be
    // typed, which tbfr has then; both take clicks alone, but for TakesWays. With OffersParts Ctrl takes a
    // part of the object.
    int pickEntity(EntityPick& pick, const ZrString& prompt, const ZrString& keywords = {}, int flags = 0,
                   int rejectMask = RejectBit::ForEditing);

    // How the last selection ended. eModeless: a window beside the drawing went on without it.
    Zorv::PromptStatus promptStatus() const;
    const ZrString& keyword() const; // the command's own, after eKeyword
    bool hasAnswer() const;          // false: Enter ended it
    bool hasRefused() const;         // all that was picked; the user has heard why

private:
    struct Result;
    std::unique_ptr<Result> m;
};
