// Unknown words of a drawing, one after the other, and what the user says about them. Whoever asks him is
// told of each: SPELL at the command line, or the dialog of a host.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "spellcheck/AttachedTexts.h"
#include "spellcheck/SpellSettings.h"
#include "spellcheck/TextSearchUtil.h"
#include "texteditor/IPEControl.h"

class CUiBaseInterface
{
public:
    virtual void ShowWord(const ZrString& word) = 0;
    virtual void ShowSuggestions(const std::vector<ZrString>& words) = 0; // best first
    virtual void PlaceWord(const std::array<int, 4>&) {
    } // left, top, right and bottom, in pixels of the window
    virtual void SearchDone() = 0;

protected:
    ~CUiBaseInterface() = default;
};

struct TextSearchControl {
    enum Action { Change, ChangeAll, Ignore, IgnoreAll, Add }; // to the user's own words
    Action action = Ignore;
    ZrString replacement = {};
};

class ZrTextSpellingSearch
{
public:
    enum Scope { EntireDrawing, CurrentSpace, CurrentSelection };
    enum Answer { Done, WordNotAdded, Impossible }; // no word is shown

    ZrTextSpellingSearch() = default;
    ~ZrTextSpellingSearch() { CancelCurrentCmd(); }
    ZrTextSpellingSearch(const ZrTextSpellingSearch&) = delete;
    ZrTextSpellingSearch& operator=(const ZrTextSpellingSearch&) = delete;

    void SetUiInterface(CUiBaseInterface* dialog) { m_dialog = dialog; } // not owned
    void SetSearchSettings(const SpellSettings& settings);

    void StartSpellCheck(Scope scope); // or goes on behind the word that is shown
    Answer ImplSpellCheck(const TextSearchControl& said);
    Answer Undo(); // of what was said last. Its word is shown again by the next StartSpellCheck
    void CancelCurrentCmd();
    void showAgain(); // the next StartSpellCheck tells of the same word, unless it is right by now

    ZrString textAroundWord() const;
    int textsOnLockedLayers() const { return m_locked; } // weren't checked

private:
    struct Change {
        SearchedText text;
        ZrString before;
    };
    struct Step {
        TextSearchControl::Action action;
        ZrString word;
        std::size_t at;
        int place;
        std::vector<Change> changes;
    };

    void gather(Scope scope);
    void gatherAnew(); // behind the text that is shown: the user wants others
    void leaveOutLocked();
    bool askAboutLockedLayers();      // false: the user has had enough
    void addTextsOf(ZrDbObjectId id); // and of the block that it shows
    void addTextsIn(ZrDbObjectId block, const ZrDbObjectIdArray& hidden = {});
    void addTextsShownBy(ZrDbObjectId reference);
    bool isWanted(const SearchedText& text) const;

    bool findWord();
    bool isOwn() const; // else it belongs to an attached drawing
    enum class Asks { Always, Once };
    bool mayChange(Asks asks); // the block that the text belongs to
    bool showSheet();          // that the word stands on. False: it is up already, or the word is on none
    bool openText();
    void closeText();
    void changeWord(const ZrString& replacement);

    CUiBaseInterface* m_dialog = nullptr;
    SpellSettings m_settings;
    bool m_isActive = false;
    Scope m_scope = EntireDrawing;
    ZrDbObjectIdArray m_picked; // of the scope CurrentSelection
    std::vector<SearchedText> m_texts;
    std::size_t m_at = 0;
    std::unique_ptr<ZrDbEntity> m_copy; // of the text that is searched; null: none is
    IPEControl m_control;
    int m_locked = 0;
    std::set<ZrDbObjectId> m_unlocked;            // layers that are locked again at the end
    std::map<ZrDbObjectId, bool> m_changesBlocks; // as the user has said
    AttachedTexts m_attached;
    std::set<ZrDbObjectId> m_passed;                       // before the user wanted other texts
    std::set<ZrDbObjectId> m_gathered;                     // whose texts are known
    std::set<std::pair<ZrDbObjectId, ZrString>> m_entered; // blocks, and the state in which they are seen
    ZrDbObjectId m_sheetBefore, m_sheet;                   // that was shown, and is
    std::vector<Step> m_steps;
};
