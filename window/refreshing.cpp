// What the window copies from the core each time that this waits.
#include "window/MainWindow.h"

#include "window/Canvas.h"
#include "window/ContextBar.h"
#include "window/EventLoop.h"
#include "window/MenuBar.h"
#include "window/PropertiesBar.h"
#include "window/ScrolledDrawing.h"
#include "window/StartPage.h"
#include "window/Suggestions.h"
#include "window/tabs.h"
#include "window/text.h"

#include "commandline/typed_commands.h"
#include "commandline/ZrApAutoCompleteList.h"
#include "commandloop/help.h"
#include "coordinates/status_line.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "host/application.h"
#include "host/drawing_window.h"
#include "pal/messages.h"
#include "settings/product_texts.h"
#include "variables/system_variables.h"

#include <QGuiApplication>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QStackedLayout>
#include <QToolButton>

// Copies the core's state into the widgets of the main window: tabs, title, command line,
// suggestions, hint, settings and pointer. refresh() makes the full round, refreshForDialog() a
// shorter one without menus, hint and pointer, and showWork() brings just the line up to date
// before it shows the stop button. Several steps keep what they showed last in members such as
// m_hint, m_suggestedFor and m_shownLayouts, and leave the widgets alone while it is the same.
// m_front is null when no drawing is in front, and many steps branch on that.
static Qt::CursorShape shapeOf(void* cursor)
{
    switch (reinterpret_cast<std::uintptr_t>(cursor)) {
    case 0: return Qt::BlankCursor; // the crosshair is in the picture
    case 32514: return Qt::WaitCursor;
    case 32644: return Qt::SizeHorCursor;
    case 32645: return Qt::SizeVerCursor;
    case 32646: return Qt::SizeAllCursor;
    case 32648: return Qt::ForbiddenCursor;
    default: return Qt::ArrowCursor;
    }
}

void MainWindow::showWork()
{
    constexpr int glideEnds = 300; // milliseconds: a view that glides is no work to wait for
    // The timer is invalid until a first glide has started it. A glide 120 ms ago ends the call
    // here, one 350 ms ago doesn't.
    if (m_glided.isValid() && !m_glided.hasExpired(glideEnds))
        return;
    refreshLine();
    busyChanged(true);
    m_stop->show();
}

void MainWindow::refresh()
{
    EventLoop::hasRested();
    // While the progress bar is seen, the stop button stays as well.
    if (m_progress->isHidden() && !m_stop->isHidden())
        m_stop->hide();
    m_menus->refresh();
    refreshDrawings();
    refreshLine();
    refreshSuggestions();
    refreshPointer();
    refreshSettings();
    // Layouts, hint and scroll bars need a drawing. Without one the layout tabs are emptied, with
    // -1 for no current tab.
    if (!m_front) {
        m_startPage->stay();
        m_coordinates->clear();
        return fillTabs(*m_layouts, {}, -1);
    }
    refreshLayouts();
    refreshHint();
    m_scrolled->show(scrollBars());
}

void MainWindow::refreshForDialog()
{
    // refreshDrawings() uses m_host unchecked, so this has to come before it.
    if (!m_host)
        return;                         // the start already asks something
    if (m_front && !m_front->width()) { // it is being opened, and may never come: the one before stays seen
        m_commandLine->show({});
        return m_suggestions->hide();
    }
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->ForceUpdateDisplay(false); // without the words that were typed at the pointer
    if (m_progress->isHidden())
        m_stop->hide();
    refreshDrawings();
    if (m_front)
        refreshLayouts();
    refreshLine();
    refreshSuggestions();
    refreshSettings();
}

// Of the drawing in front, and of what is picked there.
void MainWindow::refreshSettings()
{
    m_context->refresh();
    m_properties->refresh(m_front);
    for (const Switch& each : m_switches) {
        // Without a drawing isOn() isn't asked: the buttons turn grey and keep the state they had.
        each.button->setEnabled(m_front);
        if (m_front)
            each.button->setChecked(each.isOn());
    }
}

void MainWindow::refreshDrawings()
{
    const DocumentWindows& windows = m_host->windows();
    // The cast isn't checked at run time: it relies on each document here being a
    // ZrApDocImpDocument.
    const auto hasChanges = [](const ZrApDocument* document) {
        return static_cast<const ZrApDocImpDocument*>(document)->hasUnsavedChanges();
    };
    QStringList names, files;
    int current = -1;
    // Windows count from 1 and tabs from 0, so window 3 belongs to tab 2.
    for (int i = 1; i <= windows.count(); ++i) {
        names << toLabel(windows.window(i).document()->docTitle());
        // Files become labels too, since toldApart() puts parts of their paths behind the names: a
        // folder "R&D" must arrive there as "R&&D".
        files << toLabel(windows.window(i).document()->fileName());
        if (&windows.window(i) == m_front)
            current = i - 1;
    }
    names = toldApart(names, files);
    fillTabs(*m_drawings, names, current);
    for (int i = 0; i < names.size(); ++i) {
        const ZrApDocument* const document = windows.window(i + 1).document();
        m_drawings->setTabToolTip(i, tip(shown(ZrString(document->fileName()))));
        // The tab's data remembers which mark it has. A new tab has no data, which differs from
        // false too, so it gets the empty icon that keeps its room.
        if (const bool isMarked = hasChanges(document); m_drawings->tabData(i) != isMarked) {
            m_drawings->setTabData(i, isMarked);
            m_drawings->setTabIcon(i, changeMark(isMarked));
        }
    }
    const QString product = shown(GetProductName());
    // The toolkit puts its sign for unsaved changes where "[*]" stands, as setWindowModified()
    // below tells it. A title shows "&" as it is, so the label is turned back.
    const QString title = current < 0 ? product : fromLabel(names[current]) + "[*] – " + product;
    if (windowTitle() != title)
        setWindowTitle(title);
    setWindowModified(m_front && hasChanges(m_front->document()));
    const int page = m_front ? 0 : 1;
    // Only a change of page moves the focus. Done each round, it would take the keys from wherever
    // the user has put them.
    if (m_pages->currentIndex() != page) {
        m_pages->setCurrentIndex(page);
        m_pages->currentWidget()->lower(); // a tall command line lies over it
        if (m_front)
            m_canvas->setFocus();
    }
}

void MainWindow::refreshLayouts()
{
    if (!QGuiApplication::mouseButtons().testFlag(Qt::LeftButton))
        m_heldLayout.clear();
    if (!m_heldLayout.isEmpty())
        return; // else it would jump back from where it is being dragged
    const bool isCommandActive = getSysVarInt(L"CMDACTIVE") != 0;
    // True once a command has ended: active the last time, not now. "|=" keeps an earlier request.
    // While a tab is held this isn't reached, so an end during the drag is noticed after it.
    m_layoutsAreOld |= std::exchange(m_wasCommandActive, isCommandActive) && !isCommandActive;
    std::vector<ZrString> layouts = m_host->layouts().names();
    const QString current = toLabel(getSysVarString(L"CTAB"));
    // Names alone don't tell that the pictures in the tips are old, hence the flag besides the
    // comparison.
    if (!m_layoutsAreOld && layouts == m_shownLayouts &&
        m_layouts->tabText(m_layouts->currentIndex()) == current)
        return;
    m_layoutsAreOld = false;
    m_shownLayouts = std::move(layouts);
    QStringList names;
    for (const ZrString& name : m_shownLayouts)
        names << toLabel(name);
    // Both sides are labels, so a name with "&" is found as well. If it isn't there, indexOf()
    // gives -1 and no tab is current.
    fillTabs(*m_layouts, names, static_cast<int>(names.indexOf(current)));
    for (int i = 0; i < m_layouts->count(); ++i) {
        const QString name = fromLabel(m_layouts->tabText(i));
        m_layouts->setTabToolTip(i, tip(name, m_host->layouts().pictureOf(typed(name))));
    }
}

// How to answer, for who has never been asked, or what the user wants to read there. Other news stay until
// the next question.
void MainWindow::refreshHint()
{
    const ZrString own = usersLine();
    const QString hint = shown(own.empty() ? hintForAnswer() : own);
    // The new hint is stored in the same step, so each one is told once and doesn't overwrite
    // later news every round.
    if (std::exchange(m_hint, hint) != hint)
        tell(hint);
}

void MainWindow::refreshLine()
{
    if (!m_front) {
        // What is typed on the start page looks like a command line. Caret and end of selection
        // are equal, so nothing is selected: with "LINE" both are 13.
        const QString line = "Command: " + m_startPage->typedName();
        const int end = static_cast<int>(line.size());
        return m_commandLine->show({.text = line, .caret = end, .selectedTo = end});
    }
    auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    if (!editor)
        return m_commandLine->show({});
    // A question asked during opening has a text and is still shown.
    if (!m_front->width() && editor->promptAndInput()->length() == 0)
        return; // it is being opened, and may never come
    // The history is copied whole, so this is done only when it is marked as old.
    if (std::exchange(m_historyIsOld, false)) {
        QStringList lines;
        for (int i = 0; i < editor->history()->lineCount(); ++i)
            lines << shown(editor->history()->line(i));
        m_commandLine->replaceHistory(lines);
    }
    const auto* line = editor->promptAndInput();
    m_commandLine->show({shown(line->text()), line->position(), line->selectPosition(),
                         line->promptKeywordsStringStart(), line->promptKeywordsStringLength(), m_unfinished,
                         isAnsweredInDrawing()});
}

// Names of commands that begin with what is typed. Tab walks through them in the core.
void MainWindow::refreshSuggestions()
{
    constexpr int most = 8;
    const auto* const editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    // While a command runs, the input is an answer and no name.
    const bool isName = editor && m_front && getSysVarInt(L"CMDACTIVE") == 0;
    const ZrString typed = isName ? editor->promptAndInput()->inputBuffer()->text() : ZrString();
    std::vector<SuggestedCommand> commands;
    if (isName && typed.empty())
        for (const ZrString& name : proposedCommands())
            commands.push_back({name, name});
    // The line break keeps a proposed "LINE" with nothing typed apart from a typed "LINE". The
    // first proposal stands for the whole list.
    const QString key = shown(typed) + (commands.empty() ? QString() : '\n' + shown(commands[0].name));
    if (std::exchange(m_suggestedFor, key) == key)
        return;
    ZrApAutoCompleteList names;
    // One letter brings no names, two do. Proposals exist only with nothing typed, so the two
    // kinds never mix.
    if (typed.size() > 1)
        names.initialize(typed, ZrApAutoCompleteList::Commands, {});
    for (int i = 0; i < std::min(names.count(), most); ++i)
        commands.push_back({names.value(i), names.command(i)});
    // The smaller y is the higher one, so the list also clears a command line that has grown above
    // the tabs.
    m_suggestions->show(commands, {0, std::min(m_layouts->y(), m_commandLine->y())});
    if (typed.empty() && !commands.empty() && isFirstProposalSure())
        m_suggestions->chooseFirst();
}

// Asks as a window system does, each time the pointer may have moved.
void MainWindow::refreshPointer()
{
    constexpr long long insideWindow = 1;
    if (!m_front)
        return;
    if (m_isOtherInFront &&
        zrDocManagerPtr()->curDocument() == m_front->document()) { // before that it is deaf
        m_isOtherInFront = false;
        m_canvas->tellRestingPointer();
    }
    // The message lets the drawing's window choose its cursor first. Only then is the seat asked
    // which one it is.
    zr::sendMessage(m_front->handle(), zr::WindowMessage::Cursor,
                    reinterpret_cast<std::uintptr_t>(m_front->handle()), insideWindow);
    void* const pointer = zr::Seat::get().cursor();
    // With a changed pointer "||" skips the second exchange, so m_isBusy stays set and the next
    // round sets the cursor once more.
    if (std::exchange(m_pointer, pointer) != pointer || std::exchange(m_isBusy, false))
        m_canvas->setCursor(shapeOf(pointer));
}
