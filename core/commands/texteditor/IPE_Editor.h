// The editor for a text in its place in the drawing: between its letters, the view and the user.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>

#include "database/text_editing.h"
#include "geometry/matrices.h"
#include "texteditor/text_frame.h"
#include "texteditor/text_settings.h"
#include "texteditor/texteditor.h"

class CorrectionButton;
class HiddenOriginal;
class IPE_Tool;
class TextPicture;
class ViewOnText;
enum class TextMenu;

class IPE_Editor : public TextEditor
{
public:
    // The text may be changed, and stands in no drawing; its original is hidden meanwhile.
    IPE_Editor(ZrDbEntity& text, const IPESettings& settings);
    ~IPE_Editor() override;

    static IPE_Editor* editor(); // null: none is open

    bool perform_edit();                         // until the user is done. False: the text stays as it was
    bool verify_exit(bool accepts);              // false: he goes on, as he doesn't want to lose his changes
    bool end(bool accepts);                      // without a question. False: it can't end now
    bool hasEnded() const { return m_hasEnded; } // another one may begin before this one is put away
    bool mayEnd() const { return m_mayEnd; }
    void setMayEnd(bool may) { m_mayEnd = may; }
    void clickBeside(const ZrPoint<int>& pixel); // ends it, too
    bool isCell() const { return m_isCell; }
    bool isAttribute() const; // of a block, with several lines
    bool isExpression() const { return m_isExpression; }
    bool isSimple() const { return m_isSimple; }
    bool mayHaveColumns() const { return m_mayHaveColumns && hasColumn(); }
    bool mayHaveTabs() const { return m_mayHaveTabs && hasParagraphs(); }
    bool hasColumn() const { return !m_isCell && TextEditor::hasColumn(); } // cells have that of their table
    bool finish(); // as verify_exit, and no further line follows
    bool isFinished() const { return m_isFinished; }
    void leaveCell(int exit) { m_exit = verify_exit(true) ? exit : 0; }
    bool leaveLine(int exit);        // for the one above or below. False: there is none
    bool exit_with_cursor(int exit); // with an arrow. False: there is no neighbour, or letters are selected
    int exitCode() const { return m_exit; }
    std::optional<ZrGePoint3d> clickedPoint() const { return m_clicked; } // of the click that has ended it

    // At the command line, as soon as the keys are free for it; then the edit goes on.
    using Question = std::function<void(IPE_Editor& editor)>;
    void ask(Question question);

    const ZrString& searched() const { return m_searched; }
    void search(const ZrString& text) { m_searched = text; }
    bool findNext(int flags = 0); // behind what is selected, then from the beginning

    // What is picked next looks as the letters at the caret do now.
    void startMatching(bool isSticky); // until it is ended
    bool matchPicked();                // false: nothing is to match
    bool endMatching();
    bool isMatching() const { return m_pattern.has_value(); }

    ZrPoint<int> getIMEinputBarPosition() const; // below the caret, in pixels from the upper left corner

    void redraw();     // after each change, and when the caret blinks
    void hasChanged(); // by a program or a host, and not by a key
    void showCaret(bool isShown);
    void toggle_cursor() { showCaret(!m_isCaretShown); }

    bool isKnown(const ZrString& word);     // or nobody knows any
    void forgetWords() { m_words.clear(); } // the dictionary has changed

    bool needsBackground() const; // the value of a cell or dimension would be seen through it
    bool isOn(TextSetting setting) const { return m_settings[static_cast<std::size_t>(setting)]; }
    using TextEditor::toggle;
    void toggle(TextSetting setting);  // also for texts to come
    bool setStyle(ZrDbObjectId style); // of the whole text. False: the user has thought better of it
    bool stack();                      // as large as TSTACKSIZE says
    bool toggleScript(Script script);
    void toggle_wysiwyg(); // MTEXTFIXED: where and as the text lies, or where it can be read

    // The object in the drawing becomes so when its text is kept.
    bool annotative() const;
    bool changesAnnotative() const;
    bool set_annotative(bool isAnnotative); // false: it can't be
    void applyToObject() const;

    // The menu takes back what has changed by itself at that place. It is offered there until the caret
    // leaves.
    void offerCorrection(TextMenu menu, int place);

    IPE_Tool* tool() const { return m_tool.get(); } // null: nobody is waited for
    TextFrame& frame() { return m_frame; }
    void scroll_cursor();                                           // until the caret is seen
    const ZrPoint<int>& lastScroll() const { return m_lastScroll; } // so many pixels, by the last time
    std::array<ZrGePoint3d, 4> corners() const;                     // of the frame, as it is shown
    double pixelSize() const;                                       // in the frame of the letters
    ZrGePoint2d pixel_to_editor(const ZrPoint<int>& pixel) const;   // in the frame of the letters
    std::array<int, 4> pixelsOf(Range letters) const;               // left, top, right, bottom; rows go down

protected:
    // In place of its original, over the drawing
    enum class Caret { Blinks, Hidden };
    void show(Caret caret);
    void hide(bool restoresView);
    std::array<int, 4> lookAt(Range letters); // the view goes there; their pixels

private:
    friend class TextPicture;
    bool wasAnnotative() const;

    const ZrDbObjectId m_original;
    const bool m_isCell, m_isExpression, m_isSimple, m_isAttribute, m_isFollowed, m_mayHaveColumns,
        m_mayHaveTabs;
    const int m_neighbours;
    int m_exit = 1;
    const std::unique_ptr<TextPicture> m_picture;
    std::unique_ptr<IPE_Tool> m_tool;
    bool m_isCaretShown = true;
    bool m_isAccepted = false, m_hasEnded = false, m_mayEnd = true, m_isFinished = false;
    IPE_Editor* const m_before; // has ended
    Question m_question;
    ZrString m_searched;
    std::optional<Pattern> m_pattern;
    bool m_matchesOften = false;
    void showInPlace();

    TextFrame m_frame{*this};
    std::array<bool, textSettingCount> m_settings{};
    std::unique_ptr<ViewOnText> m_view;
    std::unique_ptr<HiddenOriginal> m_hidden;
    std::map<TextMenu, std::unique_ptr<CorrectionButton>> m_corrections;
    ZrGeMatrix3d m_place; // from where the text lies to where it is shown
    std::optional<ZrGePoint3d> m_clicked;
    ZrPoint<int> m_lastScroll{0, 0};
    std::map<ZrString, bool> m_words; // that were looked up
};

Zorv::ErrorStatus writeEditedText(ZrDbEntity& text, const ZrString& contents);
