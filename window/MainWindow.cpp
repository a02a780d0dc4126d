/*
 * Joins the widgets of the main window to the core, which runs the commands and holds the
 * drawings. What the user does goes inward in two ways: as a message through zr::callOnMainThread,
 * which can reach a command that runs, or as a step through whenCoreWaits, which is put off until
 * the core waits. What the core reports comes back through methods such as cameToFront,
 * pictureChanged and statusChanged. The constructor builds the widgets, but many handlers use
 * m_host, so serve() has to set it before the user can do much. m_front is the drawing that is
 * shown and is tested for null, as there may be none.
 */
#include "window/MainWindow.h"

#include "window/Canvas.h"
#include "window/CommandsDialog.h"
#include "window/ContextBar.h"
#include "window/EarlyKeys.h"
#include "window/EventLoop.h"
#include "window/icons.h"
#include "window/MenuBar.h"
#include "window/PropertiesBar.h"
#include "window/RecentDrawings.h"
#include "window/ScrolledDrawing.h"
#include "window/StartPage.h"
#include "window/Suggestions.h"
#include "window/SystemClipboard.h"
#include "window/tabs.h"
#include "window/text.h"
#include "window/typed_answers.h"
#include "window/wheel_zoom.h"
#include "window/ZrApViewImp.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "clipboard/dropped_files.h"
#include "commandline/typed_commands.h"
#include "commandloop/help.h"
#include "coordinates/status_line.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpManager.h"
#include "dynamicinput/prompt_parts.h"
#include "host/application.h"
#include "host/drawing_window.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "input/text_editing.h"
#include "layouts/layout_command.h"
#include "pal/messages.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/tasks.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "selection/message_names.h"
#include "selection/pick_first.h"
#include "settings/product_texts.h"
#include "snapping/snap_modes.h"
#include "texteditor/text_actions.h"
#include "texteditor/ZrEdInplaceTextEditor.h"
#include "throat/CCmdThroat.h"
#include "transform/drag_picked.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

#include <QCloseEvent>
#include <QDrag>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QMenu>
#include <QMimeData>
#include <QProgressBar>
#include <QPushButton>
#include <QScreen>
#include <QStackedLayout>
#include <QStyleHints>
#include <QTabBar>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>
#include <QWindow>

using zr::Seat;

namespace
{

// type() puts this in front of its text, once for each cancel that is asked for.
constexpr wchar_t cancel = L'\x3';

// All that lies where the user works, as if he had clicked on it: the next command takes it.
void pickAll()
{
    constexpr int layout = 410, viewportNumber = 69, operation = -4;
    // In paper space the current layout counts, elsewhere the model. The filter asks for objects
    // whose group 410 is that name and leaves out those with viewport number 1.
    const ZrString place = workingInPaperSpace() ? getSysVarString(L"CTAB") : ZrString(L"Model");
    // The first viewport of a layout is its sheet.
    const ValueList filter(
        zrutBuildList(layout, place.c_str(), operation, L"<NOT", viewportNumber, 1, operation, L"NOT>", 0));
    zds_name all{};
    // If nothing is found, what was picked before stays picked.
    if (zredSSGet(L"_A", nullptr, nullptr, filter.get(), &all) != ListStatus::Normal)
        return;
    // The set is handed over first and freed after, as its name is needed for both.
    zredSSSetFirst(&all, nullptr);
    zredSSFree(&all);
    pickedFirst().show();
}

bool isAskedForObjects()
{
    return currentRollover() && currentRollover()->isAskedForObjects();
}

// Many commands take back their own last step, and selecting does.
bool mayUndoWithin()
{
    if (isAskedForObjects())
        return true;
    // Undo is possible if the prompt itself offers it; its option is compared with the text from
    // the core's messages, not with a fixed word.
    const std::vector<ZrString> options = partsOf(currentPrompt()).options;
    return std::ranges::find(options, rcCoreMsg(Message::OptionUndo)) != options.end();
}

// Whoever clicks one time too many on what he has selected holds a grip, and still wants to copy it.
bool isOfPulledObjects(std::wstring_view command)
{
    // The whole of CMDNAMES has to match, so copying while another command runs isn't taken for
    // this case.
    return (command == L"COPYCLIP" || command == L"CUTCLIP") &&
           getSysVarString(L"CMDNAMES") == L"GRIP_STRETCH";
}

// What the command that runs would only delay.
bool isOfFiles(std::wstring_view command)
{
    constexpr std::wstring_view all[] = {L"QSAVE", L"SAVEAS", L"NEW", L"OPEN", L"PLOT", L"CLOSE", L"QUIT"};
    return std::ranges::find(all, command) != std::end(all);
}

// For keys that came before the text had opened. False: it isn't for texts.
bool isDoneInText(std::wstring_view command)
{
    // The editor is used below without a test for null, so callers ask
    // TextEditingScope::isActive() first. Names not in this table leave the text untouched.
    constexpr std::pair<std::wstring_view, TextAction> all[] = {
        {L"CUTCLIP", TextAction::Cut},     {L"COPYCLIP", TextAction::Copy},
        {L"PASTECLIP", TextAction::Paste}, {L"SELECT", TextAction::SelectAll},
        {L"U", TextAction::Undo},          {L"REDO", TextAction::Redo}};
    const auto* const found =
        std::ranges::find(all, command, &std::pair<std::wstring_view, TextAction>::first);
    if (found == std::end(all))
        return false;
    ZrEdInplaceTextEditor::current()->run(found->second);
    return true;
}

// What a function key switches, and whether it is on.
template <int key> constexpr int functionKey = zr::Key::F1 + key - 1;

// The functions capture nothing and read the variables anew at each call. With DIZUDIVE 24, bits 8
// and 16 are set and both POLAR and TRACK are on; ORTHOMODE 1 then puts out POLAR alone. DYNMODE
// below zero counts as off.
constexpr struct {
    const char* text;
    const char* tip;
    int key;
    bool (*isOn)();
} switches[] = {
    {"SNAP", "Places in steps (F9)", functionKey<9>, [] { return getSysVarInt(L"SNAPMODE") != 0; }},
    {"GRID", "Grid (F7)", functionKey<7>, [] { return getSysVarInt(L"GRIDMODE") != 0; }},
    {"ORTHO", "Straight across or up (F8)", functionKey<8>, [] { return getSysVarInt(L"ORTHOMODE") != 0; }},
    {"POLAR", "Along certain angles (F10)", functionKey<10>,
     [] { return (getSysVarInt(L"DIZUDIVE") & 8) != 0 && getSysVarInt(L"ORTHOMODE") == 0; }},
    {"OSNAP", "To ends, centers and crossings (F3)", functionKey<3>,
     [] {
         // The chosen modes can stay in OSMODE while the bit SwitchedOff is set, so both are
         // asked. OSMODE 0 is off too, as there is nothing to snap to.
         const int modes = getSysVarInt(L"OSMODE");
         return (modes & SnapMode::SwitchedOff) == 0 && (modes & SnapMode::All) != 0;
     }},
    {"TRACK", "In line with points passed before (F11)", functionKey<11>,
     [] { return (getSysVarInt(L"DIZUDIVE") & 16) != 0; }},
    {"DYN", "Boxes at the pointer for lengths and angles (F12)", functionKey<12>,
     [] { return getSysVarInt(L"DYNMODE") > 0; }}};

} // namespace

// Members are initialised in the order in which the class declares them, not in the order written
// here. m_canvas has to be declared before m_scrolled, m_properties and m_context, which take it
// by reference, and m_properties before m_context.
MainWindow::MainWindow()
    : m_menus(new MenuBar(this)), m_drawings(makeTabs(QTabBar::RoundedNorth)), m_pages(new QStackedLayout),
      m_startPage(new StartPage([this](auto step) { whenCoreWaits(std::move(step)); }, this)),
      m_canvas(new Canvas(this)), m_scrolled(new ScrolledDrawing(this, *m_canvas)),
      m_properties(new PropertiesBar(this, *m_canvas)), m_context(new ContextBar(*m_properties, *m_canvas)),
      m_layouts(makeTabs(QTabBar::RoundedSouth)), m_commandLine(new CommandLineView(this)),
      m_suggestions(new Suggestions(this))
{
    setWindowTitle(shown(GetProductName()));
    m_pages->addWidget(m_scrolled);
    m_pages->addWidget(m_startPage);
    m_drawings->setTabsClosable(true);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->setMenuBar(m_menus);
    column->addWidget(m_drawings);
    column->addWidget(m_properties);
    column->addLayout(m_pages, 1);
    column->addWidget(m_layouts);
    column->addWidget(m_commandLine->place());
    column->addWidget(makeStatusLine());
    m_canvas->setFocus();

    // This signal comes from the mouse alone, so a tab that the program makes current doesn't
    // activate its drawing a second time. Tabs count from 0 and windows from 1; a click beside the
    // tabs gives -1.
    connect(m_drawings, &QTabBar::tabBarClicked, this, [this](int tab) {
        if (tab >= 0)
            whenCoreWaits([this, tab] { m_host->windows().activate(tab + 1); });
    });
    connect(m_drawings, &QTabBar::tabCloseRequested, this, [this](int tab) {
        // The second half of a double click would close the drawing that has moved there.
        const bool isSecond =
            m_lastClosing.isValid() &&
            m_lastClosing.elapsed() < QGuiApplication::styleHints()->mouseDoubleClickInterval();
        // The clock starts again for an ignored click, too. With an interval of 400 ms, clicks at
        // 0, 300 and 600 ms close one drawing, as the third is measured from the second.
        m_lastClosing.start();
        if (isSecond)
            return;
        // type() sends to the active document, so the drawing to be closed has to be activated
        // first.
        whenCoreWaits([this, tab] {
            m_host->windows().activate(tab + 1);
            type(L"_.CLOSE\n");
        });
    });
    m_layouts->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_layouts, &QTabBar::customContextMenuRequested, this, &MainWindow::showLayoutMenu);
    connect(m_layouts, &QTabBar::tabBarClicked, this, [this](int tab) {
        // The signal comes for the right button as well, which is to open the menu without
        // changing the layout.
        const bool isForMenu = QGuiApplication::mouseButtons() & Qt::RightButton;
        // The name goes along instead of the tab's number, as the tabs may have changed before the
        // message has its turn.
        if (tab >= 0 && tab != m_layouts->currentIndex() && !isForMenu)
            zr::callOnMainThread([this, name = fromLabel(m_layouts->tabText(tab))] {
                if (!m_host->layouts().switchTo(typed(name)))
                    tell("Finish the command, or press Escape, before you change the layout.");
            });
    });
    // eventFilter() sees presses and releases before the tab bar does and finds out from them
    // which layout was moved.
    m_layouts->installEventFilter(this);
    m_startPage->onTyped = [this] { refreshLine(); };
    m_startPage->onAhead = [](const QString& keys) { answer(keys.toStdWString()); };
    m_startPage->onSaid = [this](const QString& line) { m_commandLine->append(line); };
    m_canvas->onComposing = [this](const QString& unfinished) {
        m_unfinished = unfinished;
        zr::wake();
    };
}

MainWindow::~MainWindow() = default;

void MainWindow::takeFromMenus()
{
    // Without a drawing, just those macros can be chosen for which stepWithoutDrawing() has a
    // step; the handler below makes the same distinction.
    m_menus->isPossible = [this](const ZrString& macro) {
        return m_front || stepWithoutDrawing(typedFor(macro));
    };
    m_menus->onChosen = [this](const ZrString& macro) {
        if (m_front)
            zr::callOnMainThread([macro] { runMacro(macro); });
        else if (auto* const step = stepWithoutDrawing(typedFor(macro)))
            whenCoreWaits(step);
    };
    m_menus->onRecentDrawings = [this](QMenu& menu) {
        addRecentDrawings(menu, [this](auto step) { whenCoreWaits(std::move(step)); });
    };
}

QString MainWindow::takeTypedAhead()
{
    const QString line = takeWaitingLine(); // by this the start page hears of its keys, too
    // The start page is asked only if the other line is empty; otherwise its own line stays where
    // it is.
    return line.isEmpty() ? m_startPage->takeLine() : line;
}

QWidget* MainWindow::makeStatusLine()
{
    auto* line = new QWidget(this);
    auto* row = new QHBoxLayout(line);
    row->setContentsMargins(4, 1, 4, 1);
    line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // a narrow window cuts it off
    m_coordinates = new QLabel(line);
    m_coordinates->setMaximumWidth(fontMetrics().averageCharWidth() * 26);
    m_status = new QLabel(line);
    for (QLabel* const text : {m_coordinates, m_status}) // switches come first where there is little room
        text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    m_progress = new QProgressBar(line);
    m_progress->setFixedWidth(fontMetrics().averageCharWidth() * 40);
    m_stop = new QPushButton("Stop", line);
    // Keys go on to the drawing after a click, as the button doesn't take the focus. The switches
    // below follow the same rule.
    m_stop->setFocusPolicy(Qt::NoFocus);
    connect(m_stop, &QPushButton::clicked, this, [] { Seat::get().typeKey(zr::Key::Escape); });
    // Spare room goes to the coordinates a hundred times as readily as to the hints, but they stop
    // at their maximum width and the hints take what is left.
    constexpr int first = 100;
    row->addWidget(m_coordinates, first);
    row->addWidget(m_status, 1);
    row->addWidget(m_progress);
    row->addWidget(m_stop);
    for (const auto& each : switches) {
        auto* button = new QToolButton(line);
        button->setText(each.text);
        button->setToolTip(each.tip);
        button->setCheckable(true);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus);
        // Qt has flipped the button before this runs. It is flipped back, so a switch that the
        // core doesn't accept never looks as if it were on.
        connect(button, &QToolButton::clicked, this, [key = each.key, button] {
            button->setChecked(!button->isChecked()); // the core says what holds
            Seat::get().typeKey(key);
        });
        row->addWidget(button);
        // Button and question are kept together, so that the state can later be read from the
        // variables, whoever changed them.
        m_switches.push_back({button, each.isOn});
    }
    // What is on is seen at a glance, on dark desktops as well.
    line->setStyleSheet(
        "QToolButton { border: none; border-bottom: 2px solid transparent; padding: 1px 6px }"
        "QToolButton:checked { border-color: palette(highlight); background: palette(midlight) }"
        "QToolButton:hover { background: palette(midlight) }");
    // Measured before progressEnded() hides the bar and the Stop button, since a layout leaves
    // hidden widgets out of its size.
    line->setFixedHeight(row->sizeHint().height()); // the drawing keeps its size when progress comes and goes
    progressEnded();
    return line;
}

void MainWindow::serve(HostApplication& host)
{
    // Comes first, as the handlers set below reach the core through m_host.
    m_host = &host;
    host.lines().onLine = [this](std::wstring_view line, const ZrApCommandLineHistory* history) {
        const auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
        // A line without a history is shown whatever drawing is active. One with a history is
        // shown only if it belongs to the active editor, so that drawings in the back don't write
        // into this view.
        if (!history || (editor && editor->history() == history))
            m_commandLine->append(shown(std::wstring(line)), activity().programAnswers
                                                                 ? CommandLineView::Line::Echo
                                                                 : CommandLineView::Line::ToRead);
    };
    host.lines().onAnswer = [this] {
        if (activity().scriptAnswers)
            m_commandLine->reportIsRead();
    };
    // Supplies no input of its own: the core's question for the next one is the occasion to bring
    // the window up to date.
    host.nextInput = [this] {
        refresh();
        return Turn::Nothing;
    };
    ZrApCommandLineManager::current()->setTextWindow(this);
    m_menus->refresh(); // questions may come before the core waits
    followSize();
    takeFromMenus();
    takeFromDrawing();
    takeFromCommandLine();
}

void MainWindow::followSize()
{
    // windowHandle() is null until the native window exists, so serve() must not be called before
    // that.
    connect(windowHandle(), &QWindow::screenChanged, this, [this] {
        zr::callOnMainThread([this] { Seat::get().setScreen(screenNow()); });
        m_canvas->onResized(canvasSize()); // the same place may have more pixels there
    });
    m_canvas->onResized = [this](QSize) {
        m_context->arrange();
        zr::callOnMainThread([this] {
            const QSize size = canvasSize(); // the last one counts
            m_host->windows().resize(size.width(), size.height());
            // This is the change since the last message. If the rows go from 0 to 30, lower is 30,
            // and at scale 2 the view moves by -30 device pixels, at scale 1 by -15. A further
            // message with the same rows finds 0 and moves nothing.
            const int lower = m_context->moreRows() - std::exchange(m_moreRows, m_context->moreRows());
            if (auto* const view = m_front ? ZrApViewImp::getImp(m_front->document()->view()) : nullptr;
                view && lower) // what is at the top stays in sight: a text that is written
                followWindow(*view, 0, -static_cast<int>(lower * devicePixelRatioF() / 2));
        });
    };
}

void MainWindow::takeFromDrawing()
{
    m_scrolled->onScrolled = [this](int right, int down) {
        zr::callOnMainThread([this, right, down] {
            // The view is looked up when the message runs, as another drawing, or none, may be in
            // front by then.
            if (auto* const view = m_front ? ZrApViewImp::getImp(m_front->document()->view()) : nullptr)
                scrollView(*view, right, down);
        });
    };
    // The pointer is kept and not the text, so command has to point to something lasting, such as
    // a literal.
    m_canvas->onShortcut = [this](const wchar_t* command) {
        // The state is asked for when this runs, not when the key is pressed, so what was typed
        // before has had its effect.
        const auto follow = [this, command] {
            const std::wstring_view wanted = command;
            // The first case that fits wins, so their order matters: no command, an open text, a
            // pulled grip, then any other command. While objects are pulled by a grip, COPYCLIP
            // cancels that and copies; in other commands it means Escape. U is answered with _U if
            // the prompt offers to undo. What fits no case does nothing.
            if (getSysVarInt(L"CMDACTIVE") == 0)
                wanted == L"SELECT" ? pickAll() : run(command);
            else if (TextEditingScope::isActive() && isDoneInText(wanted))
                return;
            else if (TextEditingScope::isActive())
                type(L"_." + std::wstring(wanted) + L"\n"); // saves; the text that is written is kept
            else if (isOfPulledObjects(wanted))
                type(L"_." + std::wstring(wanted) + L"\n", 1);
            else if (wanted == L"COPYCLIP")
                Seat::get().typeKey(zr::Key::Escape);
            else if (wanted == L"PASTECLIP")
                answerWithClipboard();
            else if (wanted == L"SELECT" && isAskedForObjects())
                answer(L"_ALL\r");
            else if (wanted == L"U" && mayUndoWithin())
                answer(L"_U\r");
            else if (isOfFiles(wanted))
                type(L"_." + std::wstring(wanted) + L"\n"); // as from the menu: what was drawn so far counts
        };
        zr::callOnMainThread([this, follow] { // in its turn among what is typed ahead
            // If the active CCmdThroat reports a wait state, the key is followed inside that wait
            // and can answer the command. Otherwise, also when there is none, it becomes a step
            // for later.
            const CCmdThroat* const throat = GetActiveCmdThroat();
            if (throat && throat->waitState())
                follow();
            else
                whenCoreWaits(follow);
        });
    };
    m_canvas->onOtherDrawing = [this](int step) {
        const int count = m_drawings->count();
        if (count == 0) // the window is still coming up
            return;
        // Adding count keeps the remainder from being negative: with three tabs, the first one
        // current and step -1, (0 - 1 + 3) % 3 is 2, so window 3 is activated. This holds for
        // steps down to -count.
        whenCoreWaits([this, number = (m_drawings->currentIndex() + step + count) % count + 1] {
            m_host->windows().activate(number); // if it is still there
        });
    };
    m_canvas->drops.onFiles = [this](const QStringList& files, QPoint pixel, DropMeans means) {
        whenCoreWaits([files, pixel, means] {
            std::vector<ZrString> names;
            for (const QString& file : files)
                names.push_back(typed(file));
            dropFiles(names, {pixel.x(), pixel.y()}, means);
        });
    };
    m_canvas->onPulledOut = [this](QPoint place) {
        // The place is in screen coordinates. On the tab of another drawing the objects go there,
        // outside the window's frame they go to other programs, and anywhere else nothing happens.
        const int tab = m_drawings->tabAt(m_drawings->mapFromGlobal(place));
        if (tab >= 0 && tab != m_drawings->currentIndex())
            whenCoreWaits([this, tab] { dragInto(tab + 1); });
        else if (!frameGeometry().contains(place))
            whenCoreWaits([this] { dragOut(); });
    };
    m_canvas->drops.onText = [](const QString& text, QPoint pixel) {
        zr::callOnMainThread([text = typed(text), pixel] { dropText(text, {pixel.x(), pixel.y()}); });
    };
    m_canvas->drops.onObjects = [this](const QByteArray& drawing, QPoint pixel) {
        // The copied byte array keeps the bytes alive until the step runs, as they are passed on
        // as a pointer and a length.
        whenCoreWaits([drawing, pixel] {
            dropObjects({drawing.constData(), static_cast<std::size_t>(drawing.size())},
                        {pixel.x(), pixel.y()});
        });
    };
}

void MainWindow::takeFromCommandLine()
{
    m_suggestions->onChosen = [](const QString& name) {
        zr::callOnMainThread([name] {
            // The name takes the place of what was typed so far, and its line break enters it at
            // once. Without an active editor the choice is dropped.
            if (auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor())
                editor->promptAndInput()->inputBuffer()->replaceInputQueue(typed(name + "\n").c_str());
        });
    };
    m_canvas->onListKey = [this](int key) {
        if (key == Qt::Key_Escape)
            m_commandLine->putReportAway(); // it hides the tabs of the layouts
        return m_suggestions->takeKey(key);
    };
    m_commandLine->typed().onOption = [](const QString& option) {
        zr::callOnMainThread([option] {
            if (auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor())
                editor->promptAndInput()->inputBuffer()->executeKeyword(typed(option).c_str());
        });
    };
    m_commandLine->typed().onCaret = [this](int caret) {
        zr::callOnMainThread([this, caret] {
            auto* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
            if (!editor || !m_front)
                return;
            const auto* line = editor->promptAndInput();
            // The caret is counted over the whole line, prompt included, and the buffer holds just
            // what was typed. If the line stands at 11 and the buffer at 2, typing starts at 9: a
            // caret at 12 becomes 3, and one inside the prompt becomes 0.
            const int typedFrom = line->position() - line->inputBuffer()->position();
            line->inputBuffer()->onSetPositionQueue(
                m_front->handle(), std::clamp(caret - typedFrom, 0, line->inputBuffer()->length()));
        });
    };
}

QSize MainWindow::canvasSize() const
{
    return m_canvas->sizeInPixels();
}

zr::Seat::Screen MainWindow::screenNow() const
{
    const double scale = devicePixelRatioF();
    // Qt gives the size in units that don't depend on the scale: 1280 by 800 at 1.5 becomes 1920
    // by 1200 pixels.
    const QSize size = (QSizeF(screen()->size()) * scale).toSize();
    return {size.width(), size.height(), scale, {}, true};
}

// A step, which may open and close drawings; it is no message, so the queue has to be woken.
void MainWindow::whenCoreWaits(std::function<void()> step)
{
    // The step has to be in place before the queue is woken, or the core could find nothing and
    // sleep on.
    m_host->driver().then(std::move(step));
    zr::wake();
}

// What is dragged goes on in another drawing: first the command of this one ends.
void MainWindow::dragInto(int drawing)
{
    // Drawings count from 1 here and tabs from 0. takeDraggedAlong() isn't called at all if the
    // drawing is already the current one.
    if (drawing == m_drawings->currentIndex() + 1 || !takeDraggedAlong())
        return; // the pointer has brought it there already
    // Dragging goes on in a second step, so the core has come to wait once more, now in the
    // activated drawing.
    whenCoreWaits([this, drawing] {
        m_host->windows().activate(drawing);
        whenCoreWaits(goOnDragging);
    });
}

// Other runs of the program take the objects, all others a picture of them.
void MainWindow::dragOut()
{
    // A QDrag stays a child of the canvas until it is over. If there is one, objects are already
    // being dragged out and nothing is taken a second time.
    const DraggedOut taken = m_canvas->findChild<QDrag*>() ? DraggedOut() : takeDraggedOut();
    if (taken.drawing.empty())
        return;
    auto* const content = new QMimeData;
    content->setData(drawingType, {taken.drawing.data(), static_cast<qsizetype>(taken.drawing.size())});
    // Without a usable picture the objects still go out, for those who can read them.
    if (const QImage picture = imageOf(taken.picture); !picture.isNull())
        content->setImageData(picture);
    auto* const drag = new QDrag(m_canvas); // which ends by itself
    drag->setMimeData(content);
    // exec() returns only when the objects have been dropped or given up, so it would hold up the
    // step that called this. The drag is the timer's context: if it is gone, nothing runs.
    QTimer::singleShot(0, drag, [this, drag] { // as soon as the core sleeps
        drag->exec(Qt::CopyAction);
        m_canvas->wasLetGoElsewhere();
    });
}

// What is picked stays so, and half a word that was typed goes.
void MainWindow::run(const wchar_t* command)
{
    CommandLines::clearInput();
    const std::wstring_view name = command;
    // In "_." the underscore asks for the command's name in no particular language, and the dot
    // for the built-in command even if it was redefined. REDO gets its input from the undo
    // controller instead.
    const ZrString input =
        name == L"REDO" ? ZrDocUndoController::redoInput() : ZrString(L"_.") + command + L"\n";
    if (DocumentCommands* const commands = documentCommands(); commands && (name == L"REDO" || name == L"U"))
        commands->keepPreviousName = true; // Enter draws the next circle, though the last one was undone
    if (auto* document = m_host->windows().activeDocument())
        zrDocManagerPtr()->sendStringToExecute(document, input.c_str());
}

// With no cancels the text goes as it is and can answer a command that runs; with 1, one cancel
// character goes ahead of it. The number mustn't be negative, as it is the length of a string.
// Without an active document nothing is sent.
void MainWindow::type(const std::wstring& text, int cancels)
{
    if (auto* document = m_host->windows().activeDocument())
        zrDocManagerPtr()->sendStringToExecute(document, (std::wstring(cancels, cancel) + text).c_str());
}

void MainWindow::show(int mode)
{
    // Any other mode leaves the height as it is.
    if (mode == TextWindowMode::Show || mode == TextWindowMode::Hide)
        m_commandLine->setTall(mode == TextWindowMode::Show);
}

void MainWindow::showLayoutMenu(const QPoint& place)
{
    // Beside the tabs this is -1 and the name is empty; then isSheet is false and just "New
    // layout" can be chosen.
    const int tab = m_layouts->tabAt(place);
    const std::wstring name = fromLabel(m_layouts->tabText(tab)).toStdWString();
    // popup() returns at once, so the menu can't be a local and has to delete itself.
    auto* const menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    // This lambda is used only while the method runs and may refer to its locals. The action runs
    // later and therefore takes its own copy of the answers.
    const auto add = [&](const char* text, const std::wstring& answers, bool isPossible) {
        const auto act = [this, answers] {
            zr::callOnMainThread([this, answers] { type(L"_.-LAYOUT\n" + answers + L"\n"); });
        };
        menu->addAction(text, this, act)->setEnabled(isPossible);
    };
    const bool isSheet = tab > 0 && LayoutTabs::canBeTyped(name); // the first one is the model
    // The answers end in two line breaks, one from here and one from add(): the second accepts the
    // name that the command suggests.
    add("New layout", L"_New\n", true);
    const std::wstring copy = getDefaultCopyLayoutName(name.c_str()).c_str();
    add("Copy", // and shown, as it looks the same: else the next change would land on the original
        L"_Copy\n" + name + L"\n" + copy + L"\n_.-LAYOUT\n_Set\n" + copy, isSheet);
    add("Rename", L"_Rename\n" + name, isSheet);
    // Place 0 is the model, so layouts start at 1. For tab 2 of 4, left answers 1 and right 3; tab
    // 1 can't go left, nor the last one right.
    const auto moveTo = [&](int place) { return L"_Move\n" + name + L"\n" + std::to_wstring(place); };
    add("Move left", moveTo(tab - 1), isSheet && tab > 1);
    add("Move right", moveTo(tab + 1), isSheet && tab + 1 < m_layouts->count());
    add("Delete", L"_Delete\n" + name, isSheet);
    menu->popup(m_layouts->mapToGlobal(place));
}

bool MainWindow::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        // The label is kept and not the number, as the tabs change places while one is dragged. A
        // press beside the tabs gives an empty label, and the release then moves nothing.
        m_heldLayout = m_layouts->tabText(m_layouts->tabAt(static_cast<QMouseEvent*>(event)->pos()));
        // Set before the tab bar itself gets the press, so it holds for this very drag.
        m_layouts->setMovable(getSysVarInt(L"CMDACTIVE") == 0); // a command that runs isn't cancelled for it
    } else if (event->type() == QEvent::MouseButtonRelease) {
        if (const QString held = std::exchange(m_heldLayout, {}); !held.isEmpty())
            moveLayout(held);
        zr::wake();
    }
    return QWidget::eventFilter(watched, event);
}

void MainWindow::moveLayout(const QString& label)
{
    int place = 0;
    // Finds where the tab lies now; the list m_shownLayouts still has the order from before the
    // drag.
    while (place < m_layouts->count() && m_layouts->tabText(place) != label)
        ++place;
    const std::wstring name = fromLabel(label).toStdWString();
    // With Model, A, B, C shown and B dropped in front of A, before is 2 and place is 1, and the
    // command moves B to 1. After a mere click both are equal and nothing is sent.
    const auto before = std::ranges::find(m_shownLayouts, ZrString(name.c_str())) - m_shownLayouts.begin();
    if (before == place)
        return;
    m_layoutsAreOld = true;                         // what can't be done is seen to be as it was
    if (before > 0 && LayoutTabs::canBeTyped(name)) // the first one is the model
        zr::callOnMainThread([this, name, place] {
            // A layout dropped in front of the model has place 0, which is raised to 1.
            type(L"_.-LAYOUT\n_Move\n" + name + L"\n" + std::to_wstring(std::max(place, 1)) + L"\n");
        });
}

void MainWindow::cameToFront(DrawingWindow* window)
{
    m_front = window;
    m_coordinates->clear(); // until the pointer comes
    m_canvas->show(window);
    // These only mark what is out of date; the work isn't done here.
    m_layoutsAreOld = m_historyIsOld = m_isOtherInFront = true;
}

void MainWindow::pictureChanged(const DrawingWindow& window, const PixelRect* changed, int count)
{
    // Drawings in the back need no painting: cameToFront() hands the whole window to the canvas
    // when their turn comes.
    if (&window == m_front)
        m_canvas->pictureChanged(changed, count);
}

bool MainWindow::paintNow(const DrawingWindow& window)
{
    // False tells the caller that nothing was painted, as the drawing is in the back or the canvas
    // is hidden.
    if (&window != m_front || !m_canvas->isVisible())
        return false;
    m_glided.start();
    refreshLine(); // the answer has gone to the history
    // Paints before it returns, without waiting for the event loop.
    m_canvas->repaint();
    return true;
}

void MainWindow::coordinatesChanged(const std::wstring& text)
{
    constexpr int longest = 44; // letters, as surveys have them; hints beside it keep their place
    const QString place = shown(text);
    const int letter = fontMetrics().averageCharWidth(),
              needed = std::min(fontMetrics().horizontalAdvance(place) + 2 * letter, longest * letter);
    // The width grows and never shrinks, so the hints don't jump with each number. With letters of
    // 7 pixels it starts at 182; a text of 200 needs 214 and widens it, a shorter one leaves it
    // so, and one of 400 is held at 308.
    m_coordinates->setMaximumWidth(std::max(m_coordinates->maximumWidth(), needed));
    m_coordinates->setText(place);
}

void MainWindow::statusChanged(const std::wstring& text)
{
    tell(shown(text));
}

void MainWindow::tell(const QString& text)
{
    const int room = m_status->width(), least = 12 * fontMetrics().averageCharWidth();
    // In less than twelve letters' room a cut text would say nothing, so it is left out; the
    // tooltip has the whole text in any case.
    m_status->setText(room < least ? QString() : fontMetrics().elidedText(text, Qt::ElideRight, room));
    m_status->setToolTip(text);
}

void MainWindow::busyChanged(bool isBusy)
{
    if (!isBusy)
        return; // the next wait shows what holds
    // Neither this flag nor the cursor is put back in this method, even when the work has ended.
    m_isBusy = true;
    m_canvas->setCursor(Qt::WaitCursor);
}

void MainWindow::progressChanged(const std::wstring& what, double part)
{
    m_progress->setFormat(shown(what) + " %p%");
    // The part runs from 0 to 1 and the bar from 0 to 100: 0.25 shows as 25, and fractions of a
    // percent are cut off.
    m_progress->setValue(static_cast<int>(part * 100));
    m_progress->show();
    m_stop->show();
}

void MainWindow::progressEnded()
{
    m_progress->hide();
    m_stop->hide();
}

bool MainWindow::showsCommands()
{
    refreshForDialog();
    // An empty name means that nothing was chosen. The command is typed in a step, when the core
    // waits, and the result is true either way.
    if (const ZrString command = chooseCommand(this); !command.empty())
        whenCoreWaits([this, command] { type((L"_." + command + L"\n").c_str()); });
    return true;
}

// A menu that was open when the user went to another program keeps the keys when he comes back.
void MainWindow::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    // Put off until Qt has dealt with the activation and given back the focus. If the menu bar has
    // it with no menu chosen, the keys go to the canvas.
    if (event->type() == QEvent::ActivationChange && isActiveWindow())
        QTimer::singleShot(0, this, [this] {
            if (m_menus->hasFocus() && !m_menus->activeAction())
                m_canvas->setFocus();
        });
}

void MainWindow::moveEvent(QMoveEvent*)
{
    // Qt can move the window before serve() has set m_host. The argument is true for a move and
    // false for a new size.
    if (m_host)
        zr::callOnMainThread([this] { m_host->windows().frameChanged(true); });
}

void MainWindow::resizeEvent(QResizeEvent*)
{
    if (m_host)
        zr::callOnMainThread([this] { m_host->windows().frameChanged(false); });
}

// The program ends when all drawings have been asked about.
void MainWindow::closeEvent(QCloseEvent* event)
{
    // The window stays open for now: QUIT asks about the drawings, and the user may still decide
    // against it.
    event->ignore();
    // Whether a drawing is open is asked when the step runs. Without one, the step for QUIT is
    // called directly, so stepWithoutDrawing() has to know that name.
    whenCoreWaits(
        [this] { m_host->windows().activeDocument() ? type(L"_.QUIT\n") : stepWithoutDrawing(L"QUIT")(); });
}
