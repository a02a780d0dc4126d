// A text while somebody edits it: letters between codes that stay as they are, a caret, a selection, and what
// can be taken back. Places count letters; a fraction and the end of a paragraph are one each.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "database/header_methods.h"
#include "database/letter_look.h"
#include "database/text/list_marks.h"
#include "database/ZrDbMText.h"
#include "runtime/ZrDbObjectId.h"

class ZrGiWorldDraw;

namespace zr
{
class WrittenParagraphs;

struct TextUnit {
    static constexpr wchar_t Stack = L'\uFFFC';
    static constexpr wchar_t Measure = L'\uFFFD'; // what a dimension has measured, as a whole
    static constexpr wchar_t FirstCustom = L'\U000F0000', LastCustom = L'\U000FFFFD'; // texts of a caller
    std::size_t from, to; // in the contents, with the codes that write the letter
    wchar_t letter;       // \n: a paragraph ends; \t
};
std::vector<TextUnit> unitsOf(const ZrString& contents, bool hasParagraphs, bool hasMeasures = false);

// Where the letters of a text stand. The last place is behind all of them.
struct PlacedLetters {
    using Place = LetterPlace;
    ZrGePoint3d origin;
    ZrGeVector3d x, y; // 1 long
    std::vector<Place> places;

    ZrGePoint3d at(ZrGePoint2d p) const { return origin + x * p.x + y * p.y; }
    ZrGePoint2d from(const ZrGePoint3d& p) const
    {
        return {(p - origin).dotProduct(x), (p - origin).dotProduct(y)};
    }
};
} // namespace zr

class TextEditor
{
public:
    // A ZrDbText, ZrDbMText or ZrDbDimension that may be changed; it shows each change at once.
    explicit TextEditor(ZrDbEntity& text);
    virtual ~TextEditor();
    TextEditor(const TextEditor&) = delete;
    TextEditor& operator=(const TextEditor&) = delete;

    ZrDbEntity& entity() const { return m_entity; }
    bool hasParagraphs() const { return m_hasParagraphs; }
    bool hasColumn() const; // that the user can make wider
    const ZrString& contents() const { return m_written; }
    int length() const { return static_cast<int>(m_units.size()); }
    const zr::PlacedLetters& letters() const;
    void draw(ZrGiWorldDraw& draw, double low, double high) const; // what lies between these heights

    struct Range {
        int from, to;
    };
    std::vector<Range> placesBetween(double low, double high) const; // whole lines, column by column

    // The caret, and the other end of what is selected
    int caret() const { return m_now.caret; }
    int anchor() const { return m_now.anchor; }
    bool hasSelection() const { return m_now.caret != m_now.anchor; }
    void moveTo(int place, bool selects);
    void select(int from, int to);
    void select_all() { select(0, length()); }
    bool hasSelectedAll() const { return std::abs(m_now.caret - m_now.anchor) == length(); }
    void select_word();                    // at the caret
    bool selectStackAt(ZrGePoint2d point); // false: none is there
    void select_paragraph();
    ZrString get_selection_text() const; // paragraphs in lines
    ZrString lettersBetween(int from, int to) const;
    ZrString get_selection_mtext() const; // with the codes of its letters; a single line has none
    struct ForOthers {
        ZrString letters;
        std::string formatted; // RTF; empty: a single line
    };
    ForOthers selectionForOthers() const;        // that know no codes
    int find_beginning_of_word(int place) const; // before the place
    int find_end_of_word(int place) const;       // behind it
    int beginningOfLine(int place) const;
    int beginningOfParagraph(int place) const;
    int endOfLine(int place) const;
    int lineAbove(int place, int lines) const; // as far to the right; below 0: below
    int placeAt(ZrGePoint2d point) const;      // between letters, in their frame

    wchar_t letterAt(int place) const { return m_units[static_cast<std::size_t>(place)].letter; }
    ZrString codeOf(int place) const; // as it is written
    struct Word {
        int from = 0, to = 0;
        ZrString text;
    };
    Word wordAt(int place) const;  // that it stands in, or just behind; empty: in none
    Word nextWord(int from) const; // between blanks, without signs around it; empty: there is none

    // Changes of what is selected, or at the caret. False: nothing has changed.
    bool insert_string(const ZrString& letters); // lines make paragraphs, or blanks in a single line
    bool insert_mtext(const ZrString& contents);
    // What `insert` brings looks as the letters at the caret do, or its paragraphs have the form of that one.
    enum class Taken { Look, Form };
    bool insertAsHere(Taken taken, const std::function<void()>& insert);
    bool insertFile(std::string_view bytes); // plain, or with formats (RTF), which a single line leaves out
    bool new_char(wchar_t letter) { return insert_string(ZrString(1, letter)); }
    bool delete_selection();
    bool erase(int from, int to);
    enum class Format { Bold, Italic, Underline, Overline, StrikeThrough };
    // Of paragraphs. Without a selection the letters that are typed next look so.
    bool toggle(Format format);
    bool togglesNext(Format format) const; // of the letters that are typed here
    bool has(Format format, int place) const;
    zr::LetterLook look() const; // of the first selected letter, or of what is typed next
    bool set_height(double height);
    bool set_width_scale(double factor);
    bool set_oblique_angle(double degrees);
    bool set_tracking_factor(double factor);
    bool set_color(const ZrCmEntityColor& color);
    bool set_font(const ZrString& name); // a typeface, which stays bold or italic; or a file of strokes

    // Of a dimension: the mark of a value goes, or comes at the caret. One step each.
    bool hasMeasure(const wchar_t* mark) const { return placeOf(mark) >= 0; }
    bool toggleMeasure(const wchar_t* mark);
    struct Variable { // DIM…
        const wchar_t* name;
        ZrDbHeaderValue value;
    };
    bool setVariables(const std::vector<Variable>& variables); // of the dimension. False: one is impossible
    bool isInParentheses() const;
    bool toggleParentheses();

    // Texts of a caller, each one letter for the user. They may be written otherwise than he sees them.
    struct Custom {
        ZrString written, shown;
    };
    bool set_custom_string(int id, const Custom& text); // also where it stands already; ids begin with 0
    const Custom* custom(int id) const;                 // null: there is none
    int custom_count() const { return static_cast<int>(m_customs.size()); }
    void remove_all_custom_strings(); // those that stand in the text become letters
    bool insert_custom(int id);       // at the caret
    int find_custom(int id) const;    // its place; below 0: nowhere

    // What an input method composes stands in the text until it is done, and is no step.
    struct Composition {
        ZrString letters;
        int cursor = 0; // within them
    };
    void compose(const Composition& wanted); // in place of the one before
    const Composition& composition() const { return m_composition; }
    int beginningOfComposition() const { return m_caretOfComposition - m_composition.cursor; }

    // How letters look at one place, for others. Without a selection the word at the caret gets it, and its
    // paragraph the form. One step.
    struct Pattern {
        ZrString codes;
        zr::ParagraphForm paragraph;
    };
    Pattern pattern() const;
    bool match(const Pattern& pattern);

    // Letters with / # or ^ between them become a fraction, or raised and lowered ones.
    bool can_stack() const;
    bool can_unstack() const;
    struct StackLook {
        double size = 1;   // of its letters, times those round it
        int alignment = 0; // 0 bottom, 1 middle, 2 top
    };
    bool stack(const StackLook& look = {1, 0},
               int dividersAbove = 0); // so many / # ^ are letters of the upper one
    bool unstack();
    bool update_stack_type(wchar_t divider); // of the selected ones: / # or ^
    struct Fraction {
        ZrString upper, lower;
        wchar_t divider = L'/';
        StackLook look = {1, 0};
    };
    std::optional<Fraction> fraction() const; // the one that is selected alone
    bool setFraction(const Fraction& wanted);
    enum class Script { Raised, Lowered };
    bool isScript(Script script) const; // the selected letters are
    bool canToggleScript() const;
    bool toggleScript(Script script, const StackLook& look);
    bool remove_char_formatting();

    // The selected paragraphs, or that of the caret
    zr::ParagraphForm paragraph() const; // the first
    std::vector<zr::ParagraphForm> selectedParagraphs() const;
    bool changeParagraphs(const std::function<void(zr::ParagraphForm&)>& changeOne);
    bool remove_para_formatting();
    bool remove_formatting(); // both

    // Lists: paragraphs that begin with a mark and a tab. The numbers of those behind follow each change.
    void set_numbering_enabled(bool isOn) { m_hasLists = isOn; } // else marks are letters like others
    zr::ListKind numbering_type() const;                         // of the first selected paragraph
    bool isNumberingMixed() const;                               // the others have another one
    bool set_numbering_type(zr::ListKind kind);
    bool set_numbering_restart(bool restarts); // at the first selected one; or it goes on where others end
    bool new_paragraph();                      // the next item of a list; an empty one ends it
    bool removeListMark();                     // before the caret. False: there is none
    bool beginTypedList();                     // of the mark and the blank that were just typed
    bool takeBackTypedList();                  // they are letters again. False: there is no mark

    struct Column { // in the frame of the letters; without a width as long as the longest line
        double left, right, top, bottom;
    };
    std::vector<Column> columns() const;
    Column columnOf(int place) const;
    Column column() const { return columnOf(caret()); }
    Column extent() const;      // of all, with lines that are longer than the only one
    double longestLine() const; // of paragraphs
    bool combine_paragraphs();

    // Letters are the same in any case, with or without an accent, wide or narrow, unless the flags of the
    // search tell them apart.
    struct Find {
        static constexpr int MatchesCase = 1, WholeWords = 2,
                             Wildcards = 4, // * any letters of a paragraph, as few as it takes; ? one
            MatchesAccents = 8, MatchesWidth = 16, Exact = MatchesCase | MatchesAccents | MatchesWidth;
    };
    Range find_text(const ZrString& text, int from, int flags = 0) const;     // empty: it isn't there
    int replaceAll(const ZrString& old, const ZrString& with, int flags = 0); // how often; one step
    bool change_case(bool toUpper);

    bool can_undo() const { return !m_before.empty(); }
    bool can_redo() const { return !m_after.empty(); }
    void undo();
    void redo();
    void beginStep(); // also without a change
    bool recordsSteps() const { return m_recordsSteps; }
    void setRecordsSteps(bool records) { m_recordsSteps = records; }

    struct Sheet { // what holds for all paragraphs, as ZrDbMText has it
        double width = 0, height = 0, spacing = 1;
        int attachment = 1;
        ZrDbObjectId style, layer;
        TextMask mask;
        TextColumns columns;
        double columnHeight = 0;          // of those that have none of their own
        std::optional<bool> isAnnotative; // as the user wants it now; none: as it was

        Sheet() = default;
        explicit Sheet(const ZrDbMText& text);
        void applyTo(ZrDbMText& text) const;
        bool operator==(const Sheet&) const = default;
    };
    bool change(const Sheet& sheet);
    bool setColumns(const TextColumns& columns);
    bool breakColumn(); // at the caret. False: there are no columns

    struct State {
        ZrString contents;
        int caret = 0, anchor = 0;
        Sheet sheet;
        std::map<ZrString, ZrDbHeaderValue> variables; // of a dimension, that have changed
    };
    const State& state() const { return m_now; }
    void restore(const State& state); // of the object; no step

private:
    enum class Step { New, Typing };

    struct ListItem;
    struct MarkChange;
    std::vector<ListItem> listItems() const;
    void changeMarks(const std::vector<MarkChange>& changes);
    void renumber(const std::vector<ListItem>& before, std::size_t paragraphsBehind);
    void renumberAfter(const std::function<void()>& change, int from, int to);
    bool endsParagraphIn(int from, int to) const;
    void hangAtMarks(bool hangs);
    int lengthOfMark(int paragraph) const; // that begins there, with its tab; 0: it has none

    // Changes meanwhile are one step to take back.
    class OneStep;
    class Search;

    bool isInWord(int place) const;
    std::vector<Range> rangesOfColumns() const; // of places
    Range nearestColumn(double x) const;
    int placeOf(const wchar_t* measure) const; // below 0: it isn't there
    void show();
    void readUnits();
    ZrString withCustoms(ZrString Custom::*form) const;
    std::optional<ZrString> shownFor(const zr::TextUnit& unit) const; // nothing: its own letter
    void joinPlaces(std::vector<zr::LetterPlace>& places) const;
    bool change(ZrString contents, int caret, Step step);
    void keepStep();
    std::size_t insertionPlace(int place) const;
    zr::LetterLook lookAt(int place) const;
    std::size_t behindStack(int place) const;
    void replaceCodes(int from, int to, const ZrString& codes, Step step = Step::New);
    ZrString lettersOfStack(const zr::TextUnit& unit) const;
    ZrString lettersWithin(std::size_t from, std::size_t to) const; // of its codes
    std::size_t dividerOfStack(const zr::TextUnit& unit) const;
    int firstSelected() const { return std::min(caret(), anchor()); }
    int lastSelected() const { return std::max(caret(), anchor()); }

    using CodeOf = std::function<ZrString(int place)>; // that a letter gets; empty: none
    using ChangeLook = std::function<void(zr::LetterLook&)>;
    bool setLook(const CodeOf& codeOf, ChangeLook change = {});
    bool giveCodes(const CodeOf& codeOf, int from, int to);
    using LettersOf = std::function<std::optional<ZrString>(int place)>;
    ZrString withLetters(const LettersOf& lettersOf) const;
    ZrString asCodes(const ZrString& letters) const;
    bool rewriteSelection(const LettersOf& lettersOf);
    int paragraphAt(int place) const; // its number
    CodeOf codeFor(Format format, bool isOn) const;

    ZrDbEntity& m_entity;
    const bool m_hasParagraphs;
    State m_now;
    ZrString m_written; // its contents for others
    std::map<int, Custom> m_customs;
    std::vector<zr::TextUnit> m_units;
    std::vector<State> m_before, m_after;
    struct NextLook {
        std::optional<Format> toggled;
        CodeOf codeOf;
        ChangeLook change; // the same for who asks how they will look
    };
    std::vector<NextLook> m_next; // of the letters that are typed next
    Composition m_composition;
    std::optional<State> m_uncomposed; // the text without it
    int m_caretOfComposition = 0;
    std::map<ZrString, ZrDbHeaderValue> m_usualVariables; // those of before
    bool m_isTyping = false;                              // letters that follow one another are one step
    std::size_t m_typedTo = 0;                            // in the contents, while that is so
    bool m_hasLists = true;
    bool m_recordsSteps = true;
    bool m_joinsSteps = false, m_hasStep = false;              // of several changes
    const std::unique_ptr<zr::WrittenParagraphs> m_paragraphs; // null: a single line
    mutable zr::PlacedLetters m_line;
    mutable bool m_isPlaced = false;
};
