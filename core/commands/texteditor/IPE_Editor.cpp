/*
 * Lets the user edit a text where it stands, with a transient picture of it drawn over the drawing
 * while its original is hidden. perform_edit() shows the picture, hands keys and pointer to a tool
 * and waits; the tool calls back into the editor, and end() records the outcome and lets the wait
 * return. Two frames matter throughout: letters().at() gives the point where the text lies, and
 * m_place carries it to where it is shown. Whatever goes to pixels applies both in this order, and
 * pixel_to_editor() goes the same way back. Editors can overlap, so they form a chain with the
 * newest one in front.
 */
#include "texteditor/IPE_Editor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "application/current_drawing.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDimension.h"
#include "display/pixel_conversions.h"
#include "gi/ZrGiWorldDraw.h"
#include "input/text_editing.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "pal/View.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/sub_selection.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/CorrectionButton.h"
#include "texteditor/editor_host.h"
#include "texteditor/HiddenOriginal.h"
#include "texteditor/IPE_Tool.h"
#include "texteditor/readable_view.h"
#include "texteditor/text_settings.h"
#include "transients/transient_calls.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace
{
// The front of the chain. Each editor keeps the one before it in m_before and puts it back here
// when it is destroyed.
IPE_Editor* current = nullptr;

// Its upper left corner and the other one, inside of its border. Rows go down.
std::array<ZrPoint<int>, 2> pixelsOfViewport()
{
    constexpr int border = 2;
    // Without a viewport these values still leave two different columns: 0 + 2 = 2 on the left and
    // 5 - 2 = 3 on the right. pixelSize() divides by that distance.
    int left = 0, bottom = 0, right = 2 * border + 1, top = 2 * border + 1;
    if (const ZrViewport* const viewport = GetCurVP())
        viewport->windowBounds(left, bottom, right, top);
    // The bounds count upwards, so the border is taken from the top and added to the bottom before
    // the rows are turned round.
    return {{{left + border, WinNormalizeY(top - border)}, {right - border, WinNormalizeY(bottom + border)}}};
}
} // namespace

using Pieces = std::vector<std::unique_ptr<ZrDbEntity>>;

// Of a dimension; none: it is another text.
Pieces piecesOf(const ZrDbEntity& text)
{
    // explode() makes new entities and leaves them to the caller, so the raw pointers are put into
    // owners before anything else is done with them.
    ZrArray<void*> pieces;
    if (ZrDbDimension::cast(&text))
        text.explode(pieces);
    Pieces owned;
    for (void* const piece : pieces)
        owned.emplace_back(static_cast<ZrDbEntity*>(piece));
    return owned;
}

// The letters, in the colour and on the layer of their text.
class LetterPicture : public ZrGiDrawable
{
public:
    explicit LetterPicture(const TextEditor& editor) : m_editor(editor) {}

    // In the frame of the letters. findSeen() sets both before each drawing.
    double low = 0, high = 0; // what can be seen
    Pieces pieces;            // drawn in place of it all

private:
    // The traits come from the edited entity itself, so a change of its colour or layer shows at
    // the next redraw.
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override
    {
        return m_editor.entity().setAttributes(traits);
    }
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        // Pieces and letters exclude each other: as soon as there is one piece, the editor's own
        // drawing is left out, or the text would appear twice.
        for (const auto& piece : pieces)
            draw->geometry().draw(piece.get());
        if (pieces.empty())
            m_editor.draw(*draw, low, high);
        return true;
    }

    const TextEditor& m_editor;
};

// What is selected, the frame round it all, the letters and the caret. A long text is drawn as far as the
// window shows it.
class TextPicture : public ZrGiDrawable, public ZrEditorReactor
{
public:
    explicit TextPicture(IPE_Editor& editor) : m_editor(editor), m_letters(editor) { hearEditor(this); }
    ~TextPicture() override { hearEditorNoMore(this); }

private:
    using Places = std::vector<zr::PlacedLetters::Place>;

    // Another view shows other lines, and the range to draw is found during drawing, so a redraw
    // is enough.
    void viewChanged() override { m_editor.redraw(); }

    void findSeen()
    {
        const auto [first, last] = pixelsOfViewport();
        m_letters.low = INFINITY;
        m_letters.high = -INFINITY;
        // The view may be turned against the text, so two opposite corners do not bound the
        // height; all four are asked.
        for (const ZrPoint<int>& corner : {first, last, {first.x, last.y}, {last.x, first.y}}) {
            const double y = m_editor.pixel_to_editor(corner).y;
            // A corner without a point on the text comes back as INFINITY. Then low falls to
            // -INFINITY and high rises to INFINITY, and both stay there whatever the other corners
            // give: the whole text counts as seen.
            m_letters.low = std::isfinite(y) ? std::min(m_letters.low, y) : -INFINITY;
            m_letters.high = std::max(m_letters.high, y);
        }
        const double tallest = m_editor.look().height; // lines that are cut by the border are seen, too
        // With letters 2.5 high the range grows by 5 at both ends. Infinite ends stay infinite.
        m_letters.low -= 2 * tallest;
        m_letters.high += 2 * tallest;
        m_seen = m_editor.placesBetween(m_letters.low, m_letters.high);
    }

    // Only the text of a dimension is brought to the reader: its lines stay where they measure.
    void drawLinesInPlace(ZrGiWorldDraw& draw)
    {
        // m_letters lives as long as the picture, so the pieces of the last drawing have to go
        // first.
        m_letters.pieces.clear();
        // Where the text is shown in its own place nothing has to be parted. The pieces stay
        // empty, and the letters are drawn by the editor.
        if (m_editor.m_place == ZrGeMatrix3d())
            return;
        LetterPicture lines(m_editor);
        // The text goes to m_letters, which is drawn later under m_place. The other pieces are
        // drawn at once, and so this must run before the transform is pushed.
        for (auto& piece : piecesOf(m_editor.entity()))
            (ZrDbMText::cast(piece.get()) ? m_letters : lines).pieces.push_back(std::move(piece));
        if (!lines.pieces.empty())
            draw.geometry().draw(&lines);
    }

    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        findSeen();
        drawLinesInPlace(*draw);
        // All that follows is drawn in the frame where the text lies and moved by m_place. Each
        // way out has to pop it again.
        draw->geometry().pushModelTransform(m_editor.m_place);
        if (m_editor.hasEnded()) { // and waits until the next one ends, too
            draw->geometry().draw(&m_letters);
            draw->geometry().popModelTransform();
            return true;
        }
        // The order decides what covers what: the mask comes before the selection, which it would
        // hide otherwise, and the letters come after both.
        m_editor.frame().draw(*draw);
        if (const ZrDbMText* const text = ZrDbMText::cast(&m_editor.entity()))
            text->drawMask(*draw);
        for (const TextEditor::Range seen : m_seen)
            drawSelection(*draw, seen);
        // drawSelection() leaves filling switched on.
        draw->subEntityTraits().setFillType(kNotFilled);
        draw->geometry().draw(&m_letters);
        for (const TextEditor::Range seen : m_seen)
            markUnknownWords(*draw, seen);
        // Without a composition both ends are the same, and nothing is underlined.
        const int composed = m_editor.beginningOfComposition();
        underline(*draw, composed, composed + static_cast<int>(m_editor.composition().letters.size()));
        if (m_editor.m_isCaretShown)
            drawCaret(*draw);
        draw->geometry().popModelTransform();
        return true;
    }

    // Each corner goes through letters.at() on its own, so the box turns with the text. The first
    // corner is repeated to close the polyline; the polygon takes just the four.
    void box(ZrGiWorldDraw& draw, ZrGePoint2d low, ZrGePoint2d high, bool isFilled) const
    {
        const zr::PlacedLetters& letters = m_editor.letters();
        const std::array<ZrGePoint3d, 5> corners{letters.at(low), letters.at({high.x, low.y}),
                                                 letters.at(high), letters.at({low.x, high.y}),
                                                 letters.at(low)};
        if (isFilled)
            draw.geometry().polygon(4, corners.data());
        else
            draw.geometry().polyline(5, corners.data());
    }

    // Line by line
    void drawSelection(ZrGiWorldDraw& draw, TextEditor::Range seen) const
    {
        constexpr double below = 0.3, above = 0.2; // of the letters' height
        // The selection is cut down to what is seen: 3 to 20 within 10 to 40 leaves 10 to 20. If
        // they don't meet, as with 3 to 5, from is 10 and to is 5, and the loop below doesn't
        // begin.
        const auto from =
            static_cast<std::size_t>(std::max(std::min(m_editor.caret(), m_editor.anchor()), seen.from));
        const auto to =
            static_cast<std::size_t>(std::min(std::max(m_editor.caret(), m_editor.anchor()), seen.to));
        const Places& places = m_editor.letters().places;
        draw.subEntityTraits().setTrueColor(selectionColour());
        draw.subEntityTraits().setFillType(kFilled);
        // Each round takes the run of letters that share a line and draws one box for it. The
        // inner loop moves on by one letter at least, as the first one is in its own line, so the
        // outer loop comes to an end.
        for (std::size_t first = from, last = from; first < to; first = last) {
            double height = 0, high = 0;
            for (; last < to && places[last].line == places[first].line; ++last) {
                height = std::max(height, places[last].look.height);
                high = std::max(high, places[last].high);
            }
            const double end = places[last - 1].start.x + places[last - 1].width;
            // The tallest letter of the run sets the margins. At a height of 10 the box begins 3
            // below the start of the letters and ends 2 above the highest of them.
            box(draw, {places[first].start.x, places[first].start.y - below * height},
                {end, places[first].start.y + high + above * height}, true);
        }
    }

    void underline(ZrGiWorldDraw& draw, int from, int to) const
    {
        constexpr double below = 0.15; // of the letters' height
        const zr::PlacedLetters& letters = m_editor.letters();
        // Letter by letter, because their heights and lines may differ within one composition.
        for (int at = from; at < to; ++at) {
            const auto& place = letters.places[static_cast<std::size_t>(at)];
            const double y = place.start.y - below * place.look.height;
            const ZrGePoint3d ends[] = {letters.at({place.start.x, y}),
                                        letters.at({place.start.x + place.width, y})};
            draw.geometry().polyline(2, ends);
        }
    }

    // A wave below them.
    void markUnknownWords(ZrGiWorldDraw& draw, TextEditor::Range seen) const
    {
        constexpr double below = 0.25, wave = 0.06, step = 0.12; // of the letters' height
        const zr::PlacedLetters& letters = m_editor.letters();
        draw.subEntityTraits().setTrueColor(ZrCmEntityColor(225, 70, 70));
        // An empty word means that none follows. A word that begins before the end of the range is
        // marked whole, even if it goes on behind it.
        for (auto word = m_editor.nextWord(seen.from); !word.text.empty() && word.from < seen.to;
             word = m_editor.nextWord(word.to)) {
            if (m_editor.isKnown(word.text))
                continue;
            const auto& first = letters.places[static_cast<std::size_t>(word.from)];
            // word.to lies behind the word, so its last letter is one before.
            const auto& last = letters.places[static_cast<std::size_t>(word.to) - 1];
            std::vector<ZrGePoint3d> points;
            // The points lie in turn below and above a middle line. At a height of 10 there is one
            // every 1.2, first 3.1 and then 1.9 below the start of the letters.
            for (double x = first.start.x; x <= last.start.x + last.width; x += step * first.look.height) {
                const double side = points.size() % 2 ? wave : -wave;
                points.push_back(letters.at({x, first.start.y + (side - below) * first.look.height}));
            }
            // A word broken over two lines gets no wave, since its two ends don't span one stretch
            // of x. A single point makes no line.
            if (points.size() > 1 && first.line == last.line)
                draw.geometry().polyline(static_cast<int>(points.size()), points.data());
        }
    }

    void drawCaret(ZrGiWorldDraw& draw) const
    {
        constexpr double below = 0.2, above = 1.15;
        // The caret may stand behind the last letter, so places must hold an entry for the end of
        // the text, too.
        const auto& place = m_editor.letters().places[static_cast<std::size_t>(m_editor.caret())];
        const zr::PlacedLetters& letters = m_editor.letters();
        const std::array<ZrGePoint3d, 2> ends{
            letters.at({place.start.x, place.start.y - below * place.look.height}),
            letters.at({place.start.x, place.start.y + above * place.look.height})};
        draw.subEntityTraits().setTrueColor(ZrCmEntityColor(230, 160, 40));
        // In pixels, so that the caret stays as thick at each zoom.
        draw.subEntityTraits().setLineWeight(ZrDb::kWidthInPixels, 2);
        draw.geometry().polyline(2, ends.data());
    }

    IPE_Editor& m_editor;
    LetterPicture m_letters;
    std::vector<TextEditor::Range> m_seen; // column by column
};

// m_picture is made while members declared after it aren't ready yet. Its constructor may
// therefore keep the reference and register itself, but not ask the editor for anything.
IPE_Editor::IPE_Editor(ZrDbEntity& text, const IPESettings& settings)
    : TextEditor(text), m_original(settings.original), m_isCell(settings.isCell),
      m_isExpression(settings.isExpression), m_isSimple(settings.isSimple),
      m_isAttribute(settings.isAttribute), m_isFollowed(settings.isFollowed),
      m_mayHaveColumns(settings.hasColumns), m_mayHaveTabs(settings.hasTabs),
      m_neighbours(settings.neighbours), m_picture(std::make_unique<TextPicture>(*this)),
      m_before(std::exchange(current, this))
{
    ZrRxVariablesDictionary::setInt16(L"TEXTEDITOR", 1);
    // A copy for this editor, so that show() can switch the ruler off here without changing what
    // the user has chosen for other texts.
    for (std::size_t i = 0; i < m_settings.size(); ++i)
        m_settings[i] = ::isOn(static_cast<TextSetting>(i));
    set_numbering_enabled(isOn(TextSetting::Lists));
    // Replaces the contents by way of a selection, like something typed. An empty text leaves the
    // contents as they are.
    if (!settings.text.empty()) {
        select_all();
        insert_string(settings.text);
    }
    // Taken out even when it isn't needed below, so that an old click can't place the caret of the
    // next editor.
    const std::optional<ZrGePoint3d> clicked = std::exchange(nextEditPoint, {});
    const bool selects = !hasParagraphs(); // a line is mostly written anew
    if (settings.begin == IPESettings::AtEnd)
        moveTo(length(), false);
    else if (selects != (settings.begin == IPESettings::SelectsOtherwise))
        select_all();
    else
        moveTo(clicked ? placeAt(letters().from(*clicked)) : length(), false);
}

// Editors have to go in the reverse order of their making, or current would point to one that is
// gone. TEXTEDITOR stays at 1 as long as an earlier one is left.
IPE_Editor::~IPE_Editor()
{
    current = m_before;
    ZrRxVariablesDictionary::setInt16(L"TEXTEDITOR", current != nullptr);
}

IPE_Editor* IPE_Editor::editor()
{
    return current;
}

bool IPE_Editor::needsBackground() const
{
    return m_isCell || ZrDbDimension::cast(&entity());
}

bool IPE_Editor::isAttribute() const
{
    // The class is asked of the id, so the original needn't be opened. A null id has none to ask
    // for.
    const ZrRxClass* const kind = m_original.isNull() ? nullptr : m_original.objectClass();
    return m_isAttribute || (kind && kind->isDerivedFrom(ZrDbTaggedText::desc()));
}

// Returns when the edit has ended, with the answer whether the text is to be kept. takesKeys lives
// until then, so the keys stay with the text during questions as well.
bool IPE_Editor::perform_edit()
{
    ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    if (!view)
        return false;
    using Enter = TextEditingScope::Enter;
    const bool isLine =
        !hasParagraphs() && (!m_original.isNull() || m_isAttribute); // new ones come one below the other
    // The first case that fits wins. A cell goes down even if it holds a single line; an attribute
    // that is followed by another goes on to it, and the last one ends; a text with paragraphs
    // begins a new line.
    const TextEditingScope takesKeys(m_isCell                   ? Enter::GoesDown
                                     : isLine && m_isFollowed   ? Enter::GoesOn
                                     : isLine || m_isExpression ? Enter::Ends
                                                                : Enter::BeginsLine);
    // Has to come before scroll_cursor(), which needs the m_view that is made here.
    show(Caret::Blinks);
    scroll_cursor();
    m_tool = std::make_unique<IPE_Tool>(*this);
    textEditorHost().createToolbar();
    tellTextEditTest();
    view->SetActiveToolAndWait(m_tool.get());
    // ask() finishes the tool to bring control here, where no tool holds the keys. The question is
    // taken out before it is called, so the loop ends unless a new one has been set in the
    // meantime.
    while (const Question question = std::exchange(m_question, nullptr)) {
        question(*this);
        redraw();
        view->SetActiveToolAndWait(m_tool.get());
    }
    // The wait has returned without end(). The flags are set directly, as end() would refuse while
    // m_mayEnd is false.
    if (!m_hasEnded) { // the user has turned to another drawing, or closes this one: his words count
        compose({});
        m_isAccepted = m_hasEnded = true;
    }
    textEditorHost().removeToolbar();
    // From here on end() refuses, as there is nothing left to finish.
    m_tool.reset();
    hide(true);
    return m_isAccepted;
}

// Both ways leave an m_view behind, which scroll_cursor(), lookAt() and hide() rely on. With a
// hidden caret m_place stays as it is.
void IPE_Editor::show(Caret caret)
{
    m_isCaretShown = caret == Caret::Blinks;
    if (m_isCaretShown)
        showInPlace();
    else
        m_view = std::make_unique<ViewOnText>();                                // it goes to what is found
    m_settings[static_cast<std::size_t>(TextSetting::Ruler)] &= m_isCaretShown; // nobody could drag it
    // The original is hidden for as long as this object lives; hide() lets it go.
    m_hidden = std::make_unique<HiddenOriginal>(m_original);
    AddTransient(m_picture.get(), kTransientTopmost);
}

// Takes back what show() did. The buttons go first, then the picture, and then the original
// appears again.
void IPE_Editor::hide(bool restoresView)
{
    m_corrections.clear();
    EraseTransient(m_picture.get());
    m_hidden.reset();
    // Destroying m_view puts the former view back unless it has been told to stay, so this has to
    // come before the reset.
    if (!restoresView)
        m_view->stay();
    m_view.reset();
}

void IPE_Editor::showInPlace()
{
    // The assignment alone would make the new object before the old one is destroyed. The new one
    // would then remember a view already moved for the text, and the old one would move the view
    // once more.
    m_view.reset(); // the view of before, first
    m_view = std::make_unique<ViewOnText>(*this);
    m_place = readablePlace(*this);
    // A second step, because wayIntoWindow() is given the editor and finds the new m_place already
    // set. The shift is applied after the placing, so it stands on the left.
    m_place = ZrGeMatrix3d::translation(wayIntoWindow(*this)) * m_place;
}

void IPE_Editor::toggle(TextSetting setting)
{
    // A reference, so the one assignment below changes this editor and passes the new value on for
    // later texts.
    bool& isOnNow = m_settings[static_cast<std::size_t>(setting)];
    setOn(setting, isOnNow = !isOnNow);
    // Done for each setting; if it wasn't the lists that changed, the same value is set again.
    set_numbering_enabled(isOn(TextSetting::Lists));
}

// "Never ask again" goes with going on only.
static bool onlyYesWhenTicked(IQnHostActiveTaskDialog* dialog, const QnHostTaskDialogEventArgs& event,
                              long long)
{
    // A ticked box switches No off, and taking the tick away switches it on again.
    if (event.getNotification() == QnHostTaskDialogEventArgs::kVerificationClicked)
        dialog->enableButton(UiButton::No, !event.getVerificationFlagChecked());
    return false;
}

static TextEditor::StackLook usualStack()
{
    constexpr double percent = 0.01;
    // TSTACKSIZE is in percent: 70 gives letters of 0.7 of the usual height.
    return {getSysVarInt(L"TSTACKSIZE") * percent, getSysVarInt(L"TSTACKALIGN")};
}

bool IPE_Editor::setStyle(ZrDbObjectId style)
{
    QnHostTaskDialog dialog;
    // A style applies to the whole text, so the user is asked when just a part is selected. If the
    // dialog can't be loaded, the change goes on without a question.
    if (hasSelection() && !hasSelectedAll() &&
        dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"MText.StyleChange")) {
        dialog.setCallback(onlyYesWhenTicked);
        dialog.setUnanswered(UiButton::Yes);
        if (dialog.showDialog({}) != UiButton::Yes)
            return false;
    }
    Sheet sheet = state().sheet;
    sheet.style = style;
    return change(sheet);
}

bool IPE_Editor::stack()
{
    return TextEditor::stack(usualStack());
}

bool IPE_Editor::toggleScript(Script script)
{
    return TextEditor::toggleScript(script, usualStack());
}

void IPE_Editor::toggle_wysiwyg()
{
    constexpr int readable = 2;
    // 2 becomes 0, and each other value becomes 2.
    setSysVarInt(L"MTEXTFIXED", getSysVarInt(L"MTEXTFIXED") == readable ? 0 : readable);
    // Back to where the text lies, so that readablePlace() finds the editor as it was at the first
    // showing.
    m_place = {};
    showInPlace();
}

// Ends the edit, if need be after a question. False leaves the editor open, either because it
// mustn't end now or because the user has gone back to it.
bool IPE_Editor::verify_exit(bool accepts)
{
    constexpr int saves = 1001, discards = 1002;
    if (!m_mayEnd)
        return false;
    // Unfinished letters of an input method are taken out before can_undo() is asked, so they
    // neither count as a change nor get into the text.
    compose({});
    // Only a text with paragraphs and with changes is worth the question. A single line is given
    // up at once.
    if (!accepts && hasParagraphs() && can_undo()) {
        QnHostTaskDialog dialog;
        const bool asks =
            dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"MText.UnsavedChanges", nullptr, 0);
        const int answer = asks ? dialog.showDialog({}) : discards;
        // Besides saving and discarding, any answer, such as closing the dialog, goes back to the
        // text.
        if (answer != saves && answer != discards)
            return false;
        accepts = answer == saves;
    }
    return end(accepts);
}

bool IPE_Editor::finish()
{
    m_isFinished = verify_exit(true);
    return m_isFinished;
}

bool IPE_Editor::end(bool accepts)
{
    // Without a tool nobody is waiting: the edit hasn't begun or is over.
    if (!m_tool || !m_mayEnd)
        return false;
    compose({});
    m_isAccepted = accepts;
    m_hasEnded = true;
    // A question still waiting would make perform_edit() call it and then wait for the tool again.
    m_question = nullptr;
    m_tool->setFinished(true);
    return true;
}

void IPE_Editor::hasChanged()
{
    redraw();
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->noticeFinishedTool();
}

bool IPE_Editor::annotative() const
{
    // A sheet without a value means that nobody has chosen, so the text stays as it was.
    return state().sheet.isAnnotative.value_or(wasAnnotative());
}

bool IPE_Editor::wasAnnotative() const
{
    return m_original.isNull() ? zrdbIsAnnotative(&entity()) : zrdbIsAnnotative(m_original);
}

bool IPE_Editor::changesAnnotative() const
{
    return annotative() != wasAnnotative();
}

bool IPE_Editor::set_annotative(bool isAnnotative)
{
    const bool isInDrawing = !m_original.isNull() || entity().database();
    if (!isInDrawing || m_isCell || !ZrDbAnnotativeObjectPE::of(&entity()))
        return false;
    Sheet sheet = state().sheet;
    sheet.isAnnotative = isAnnotative;
    // The result isn't passed on: true says that the text can be annotative, not that this call
    // has changed anything.
    change(sheet);
    return true;
}

void IPE_Editor::applyToObject() const
{
    const ZrDbObjectPointer<ZrDbEntity> original(m_original, ZrDb::kForWrite);
    // A new text has no original; then the edited entity is itself the object to change.
    ZrDbEntity* const object = original ? original.object() : &entity();
    const std::optional<bool> wanted = state().sheet.isAnnotative;
    if (wanted && *wanted != zrdbIsAnnotative(object))
        ZrDbAnnotativeObjectPE::of(object)->setAnnotative(object, *wanted);
}

bool IPE_Editor::exit_with_cursor(int exit)
{
    // m_neighbours has one bit for each exit. With 6, which is 110 in binary, exits 1 and 2 have a
    // neighbour and exits 0 and 3 have none.
    const bool isPossible = m_isCell && !hasSelection() && m_neighbours >> exit & 1;
    if (isPossible)
        leaveCell(exit);
    // True means that the key is used up, even if leaveCell() could not end the edit and has set
    // the exit code to 0.
    return isPossible;
}

bool IPE_Editor::leaveLine(int exit)
{
    // Unlike exit_with_cursor() this doesn't look at the selection; the caller decides whether it
    // matters.
    const bool isPossible = !m_isCell && m_neighbours >> exit & 1;
    if (isPossible)
        leaveCell(exit);
    return isPossible;
}

void IPE_Editor::ask(Question question)
{
    // There is room for one question, and a later one replaces it. Needs m_tool, so it may be
    // called only while perform_edit() waits.
    m_question = question;
    m_tool->setFinished(true);
}

void IPE_Editor::startMatching(bool isSticky)
{
    // Taken now, so that moving the caret to the text that is picked doesn't change it.
    m_pattern = pattern();
    m_matchesOften = isSticky;
}

bool IPE_Editor::matchPicked()
{
    if (!m_pattern)
        return false;
    match(*m_pattern);
    if (!m_matchesOften)
        endMatching();
    return true;
}

bool IPE_Editor::endMatching()
{
    // Tells whether there was something to end; Escape goes on to its next meaning if there was
    // not.
    const bool matched = m_pattern.has_value();
    m_pattern.reset();
    return matched;
}

bool IPE_Editor::findNext(int flags)
{
    Range found = find_text(m_searched, std::max(caret(), anchor()), flags);
    // to lies behind the last letter found, so 0 can only mean that nothing was found.
    if (!found.to)
        found = find_text(m_searched, 0, flags);
    if (found.to)
        select(found.from, found.to);
    return found.to;
}

void IPE_Editor::clickBeside(const ZrPoint<int>& pixel)
{
    ZrGePoint3d point;
    // The point is kept only once the edit has really ended. If the user goes back to the text,
    // m_clicked stays empty.
    if (verify_exit(true) && CCvPixel::pixelToWorld(pixel, point, 0))
        m_clicked = point;
}

bool IPE_Editor::isKnown(const ZrString& word)
{
    if (!isOn(TextSetting::Spelling) || word.find(zr::TextUnit::Measure) != word.npos)
        return true; // no dictionary has what a dimension measures
    // The words are looked up at each redraw, and the caret causes one whenever it blinks, so the
    // answers are kept.
    const auto known = m_words.find(word);
    if (known != m_words.end())
        return known->second;
    const ZrImpSpeller* const speller = currentSpeller(IfMissing::BeQuiet);
    // Without a speller each word counts as known. This answer is kept as well, until
    // forgetWords().
    return m_words[word] = !speller || speller->verify(word);
}

ZrPoint<int> IPE_Editor::getIMEinputBarPosition() const
{
    constexpr double below = 0.2; // of the letters' height
    const zr::LetterPlace& place = letters().places[static_cast<std::size_t>(caret())];
    ZrPoint<int> pixel{0, 0};
    // The same distance below the letters as the lower end of the caret in drawCaret().
    CCvPixel::worldToGdi(m_place * letters().at({place.start.x, place.start.y - below * place.look.height}),
                         pixel);
    return pixel;
}

void IPE_Editor::scroll_cursor()
{
    const zr::LetterPlace& place = letters().places[static_cast<std::size_t>(caret())];
    const ZrGePoint3d point = m_place * letters().at(place.start);
    ZrPoint<int> before{0, 0}, now{0, 0};
    // The same point is measured before and after the view slides. From (300, 620) to (300, 580)
    // gives a scroll of (0, -40); if it has no pixel at either time, the scroll counts as none.
    const bool wasPlaced = CCvPixel::worldToGdi(point, before);
    m_view->slideTo(point);
    m_lastScroll = wasPlaced && CCvPixel::worldToGdi(point, now)
                       ? ZrPoint<int>{now.x - before.x, now.y - before.y}
                       : ZrPoint<int>{0, 0};
}

std::array<int, 4> IPE_Editor::pixelsOf(Range range) const
{
    constexpr int far = std::numeric_limits<int>::max();
    // Begins inside out, so that the first corner with a pixel sets all four sides.
    std::array<int, 4> all{far, far, -far, -far};
    const zr::PlacedLetters& placed = letters();
    for (int i = range.from; i < range.to; ++i) {
        const zr::LetterPlace& place = placed.places[static_cast<std::size_t>(i)];
        // The text may be turned, so each corner of a letter can be the outermost one.
        for (const ZrGeVector2d& corner :
             {ZrGeVector2d(0, 0), ZrGeVector2d(place.width, 0), ZrGeVector2d(0, place.look.height),
              ZrGeVector2d(place.width, place.look.height)}) {
            ZrPoint<int> pixel;
            if (!CCvPixel::worldToGdi(m_place * placed.at(place.start + corner), pixel))
                continue;
            all = {std::min(all[0], pixel.x), std::min(all[1], pixel.y), std::max(all[2], pixel.x),
                   std::max(all[3], pixel.y)};
        }
    }
    // An empty range, or one without a single pixel, gives four zeros.
    return all[0] == far ? std::array<int, 4>{} : all;
}

std::array<int, 4> IPE_Editor::lookAt(Range range)
{
    const auto& places = letters().places;
    const zr::LetterPlace& first = places[static_cast<std::size_t>(range.from)];
    // range.to lies behind the range and may be the end of the text, which has a place of its own.
    const ZrGePoint2d end = places[static_cast<std::size_t>(range.to)].start;
    const bool isInLine = end.y == first.start.y;
    // Within a line the view goes to the middle: from x 10 to x 30 it looks at 20. Over several
    // lines the middle could lie beside the letters, so it looks at the first one.
    m_view->lookAt(*this, letters().at(isInLine ? first.start + (end - first.start) / 2 : first.start),
                   first.look.height);
    // Asked after the view has moved, as the pixels from before would be out of date.
    return pixelsOf(range);
}

std::array<ZrGePoint3d, 4> IPE_Editor::corners() const
{
    std::array<ZrGePoint3d, 4> all;
    // There is room for four points, so the frame must not give more.
    std::ranges::transform(m_frame.corners(), all.begin(),
                           [this](ZrGePoint2d corner) { return m_place * letters().at(corner); });
    return all;
}

void IPE_Editor::redraw()
{
    UpdateTransient(m_picture.get());
    // The buttons are no part of the picture and have to be moved with the text on their own.
    for (const auto& [menu, button] : m_corrections)
        button->follow();
}

void IPE_Editor::offerCorrection(TextMenu menu, int place)
{
    // One button for each menu: a new offer takes the place of the former one.
    m_corrections[menu] = std::make_unique<CorrectionButton>(*this, menu, place);
}

void IPE_Editor::showCaret(bool isShown)
{
    m_isCaretShown = isShown;
    redraw();
}

double IPE_Editor::pixelSize() const
{
    const auto [from, last] = pixelsOfViewport();
    const ZrPoint<int> to{last.x, from.y};
    // Measured over the whole width of the window: 250 units over 1000 pixels make 0.25. Corners
    // without a point give no finite number, and then the height of the letters stands in.
    const double size = (pixel_to_editor(to) - pixel_to_editor(from)).length() / (to.x - from.x);
    return std::isfinite(size) && size > 0 ? size : look().height;
}

ZrGePoint2d IPE_Editor::pixel_to_editor(const ZrPoint<int>& pixel) const
{
    constexpr double flat = 1e-9;
    const zr::PlacedLetters& frame = letters();
    ZrGePoint3d point;
    ZrGeVector3d direction;
    double aperture = 0;
    // Callers have to expect infinite coordinates for a pixel that has no point in the drawing.
    if (!CCvPixel::pixelToWorld(pixel, point, 0) || !zredComputePickParams(point, direction, aperture))
        return {INFINITY, INFINITY};
    // The pixel shows the text where it has been moved to, so both the point and the view
    // direction are taken back to where it lies.
    const ZrGeMatrix3d back = m_place.inverse();
    point = back * point;
    direction = back * direction;
    const ZrGeVector3d normal = frame.x.crossProduct(frame.y); // along the view onto the text's own plane
    const double steep = direction.dotProduct(normal);
    // Moves the point along the view until it meets the plane of the text. For a plane at z = 0, a
    // point at z = 5 and a view straight down, steep is -1 and the way is -5 / -1 = 5, which ends
    // at z = 0. Seen edge on, the plane is never met, and the point stays.
    if (std::fabs(steep) > flat)
        point += direction * ((frame.origin - point).dotProduct(normal) / steep);
    return frame.from(point);
}
