// The window as people use it: they click and type into its widgets. Runs without a screen.
#include "support/core_stack.h"
#include "support/own_home.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "documents/ZrApDocManager.h"
#include "host/application.h"
#include "host/drawing_window.h"
#include "hostui/command_dialogs.h"
#include "modeler/solid.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "pal/Seat.h"
#include "pal/tasks.h"
#include "plotting/ZrPlPlotProgress.h"
#include "runtime/utf8.h"
#include "selected/document_selections.h"
#include "support/lines.h"
#include "support/program_settings.h"
#include "support/temporary_folder.h"
#include "texteditor/texteditor.h"
#include "texteditor/ZrEdInplaceTextEditor.h"
#include "variables/system_variables.h"
#include "variables/variable_monitor.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/Canvas.h"
#include "window/Dialogs.h"
#include "window/EventLoop.h"
#include "window/HatchDialog.h"
#include "window/MainWindow.h"
#include "window/MenuBar.h"
#include "window/Questions.h"
#include "window/RecentDrawings.h"
#include "window/SystemClipboard.h"
#include "window/tabs.h"
#include "window/TextDialogs.h"
#include "window/typed_answers.h"
#include "window/WindowStyle.h"
#include "window/ZrApView.h"
#include "winemu/clipboard.h"

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QNativeGestureEvent>
#include <QPointingDevice>
#include <QPushButton>
#include <QScrollBar>
#include <QTabBar>
#include <QTableWidget>
#include <QTest>
#include <QTimer>
#include <QToolButton>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <clocale>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

namespace
{

// The core of this test program, on a stack of its own, with the window that serves it.
class Program
{
public:
    // The instance is made at the first call. Its constructor already resumes the core once, so a
    // caller gets a program whose core has opened its first drawing and waits for input.
    static Program& get()
    {
        static Program* const program = new Program; // it stays: what the toolkit keeps goes before it would
        return *program;
    }

    // Control passes between two stacks. resume() runs the core until nextInput calls
    // m_core.wait(), and then the test goes on behind this call. Between two turns the core's
    // stack stands still, so a test may read drawings and variables directly, but input it has
    // sent is worked off only in the next turn.
    void turn() { m_core.resume(); } // until the core waits
    void end()
    {
        // The flag has to be set before the core is resumed, because nextInput reads it as soon as
        // wait() returns. It then answers Turn::End instead of Turn::Fed, so that host.run() can
        // return and host.stop() follows in live().
        m_ends = true;
        m_core.resume();
    }

    // Lets the core sleep as it does for a person, until it has waited so often.
    void sleep(std::function<bool()> until)
    {
        // The condition is asked on the core's side, each time it wants input. While it is false,
        // nextInput answers Turn::Nothing instead of handing control back, so whatever makes it
        // true must also get the core to ask again. There is no time limit here;
        // comesWhileTheCoreSleeps adds one.
        m_sleepsUntil = std::move(until);
        turn();
        // Conditions usually refer to locals of the test, so none may be left behind for the next
        // turn. An empty function also makes nextInput wait again at its first call.
        m_sleepsUntil = {};
    }

private:
    // The order of the members matters: the application comes before the window, the window before
    // questions and host, and m_core last. So everything that live() touches exists when this
    // first turn starts it.
    Program() : m_core([this] { live(); }) { turn(); }

    void live()
    {
        // This is the whole life of the core, run on the stack of m_core. It stays inside
        // host.run() from the first turn until end(), and each wait() in nextInput is a point
        // where the tests take over.
        host.start();
        window.serve(host);
        // Called whenever the core has used up its input. The window is refreshed first, so that a
        // test which gets control back finds widgets that match the state of the core.
        host.nextInput = [this] {
            window.refresh();
            if (m_sleepsUntil && !m_sleepsUntil())
                return Turn::Nothing;
            // The test runs while this call lasts. When it returns, the test has sent its keys or
            // clicks, set a condition for sleep(), or called end().
            m_core.wait();
            return m_ends ? Turn::End : Turn::Fed;
        };
        host.openFirst();
        host.run();
        host.stop();
    }

    HostOptions options()
    {
        // Qt takes over the locale of the user when the application object is made, which has
        // happened by now. With a decimal comma, the C functions would read "0.5" as 0.
        std::setlocale(LC_NUMERIC, "C"); // as the program does it
        QApplication::setStyle(new WindowStyle);
        // The size has to be settled before the options are filled: the host is told the size of
        // the canvas, which is known only once the window is shown and its layout has been worked
        // off.
        window.resize(900, 700);
        window.show();
        QApplication::processEvents();
        HostOptions options;
        options.width = window.canvasSize().width();
        options.height = window.canvasSize().height();
        options.clockStands = false;
        // The address of a member that is declared before host, so it is already constructed here
        // and outlives the host.
        options.questions = &questions;
        return options;
    }

    // QApplication keeps references to the count and the array of arguments for as long as it
    // lives, so they are static and not locals. The array ends in a null pointer like that of
    // main.
    static inline int count = 1;
    static inline char name[] = "test";
    static inline char* names[] = {name, nullptr};
    QApplication m_application{count, names};

public:
    MainWindow window;
    Questions questions{window};
    EventLoop loop;
    HostApplication host{options(), window};

private:
    std::function<bool()> m_sleepsUntil;
    bool m_ends = false;
    CoreStack m_core;
};

// Each test has a new drawing, the usual settings, and a window whose parts have found their places.
class Window : public testing::Test
{
protected:
    void SetUp() override
    {
        // Taken once, at the first test, before any test could change a setting. Each later SetUp,
        // also one that a test calls itself, goes back to this state.
        static const ProgramSettings usual;
        usual.restore();
        program.window.resize(900, 700);
        // Documents are closed and made by the core, so the work is handed to its driver here and
        // done in the turn below. The application context is needed because the documents
        // themselves go away.
        program.host.driver().then([] {
            ZrApDocManager::beginExecuteInApplicationContext(
                [](void*) {
                    // A failed ASSERT returns from this lambda. That ends the loop as well, which
                    // would otherwise try to close the same document for ever.
                    while (ZrApDocument* const old = zrDocManagerPtr()->curDocument())
                        ASSERT_EQ(ZrApDocManager::appContextCloseDocument(old), Zorv::eOk);
                    // Made after all the old ones are gone, so a test begins with exactly one
                    // drawing.
                    zrDocManagerPtr()->appContextNewDocument(nullptr);
                },
                nullptr);
        });
        program.turn();
        program.window.activateWindow(); // a dialog or menu of the test before may still have the keys
        QApplication::processEvents();
        program.turn();
    }
    // Runs once, after the last test of the suite. The core can't be started again after this, as
    // get() keeps returning the same program.
    static void TearDownTestSuite() { Program::get().end(); }

    void type(const char* keys)
    {
        QTest::keyClicks(&canvas(), keys);
        program.turn();
    }
    void key(Qt::Key key, Qt::KeyboardModifiers held = {})
    {
        QTest::keyClick(&canvas(), key, held);
        program.turn();
    }
    // A new drawing that has changed since it was saved there; tells when that was.
    std::filesystem::file_time_type beginChangedDrawing(const std::string& file)
    {
        // Enter is sent apart from the text, since names of files may contain blanks.
        const auto enter = [this](const std::string& line) {
            type(line.c_str());
            key(Qt::Key_Return);
        };
        // The empty line behind "new" takes the default template and the one behind "saveas" the
        // default format. Names are asked for at the prompt only while FILEDIA is 0, so callers
        // set that before, and the file must not exist yet, or a question about replacing it would
        // take the next answer.
        for (const std::string& line :
             {std::string("new"), std::string(), std::string("saveas"), std::string(), file})
            enter(line);
        // Read between saving and drawing the point. A later save shows as a time that differs
        // from this one, and the point makes sure that closing has something to ask about.
        const auto saved = std::filesystem::last_write_time(file);
        enter("point");
        enter("1,1");
        return saved;
    }
    void click(int x, int y)
    {
        QTest::mouseClick(&canvas(), Qt::LeftButton, {}, {x, y});
        program.turn();
    }
    RecentDrawings* recentDrawings()
    {
        for (QTreeWidget* const each : program.window.findChildren<QTreeWidget*>())
            if (auto* const found = dynamic_cast<RecentDrawings*>(each))
                return found;
        return nullptr;
    }
    // Only looks: the program has to do it unasked.
    bool comesWhileTheCoreSleeps(const std::function<bool()>& isThere)
    {
        // The timer runs in the event loop that the core uses while it sleeps. It looks every 10
        // ms and gives up after 20 seconds, so a thing that never comes makes the test fail
        // instead of hang. The function returns what the last look found.
        const auto last = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        bool hasCome = false, isOver = false;
        QTimer eye;
        QObject::connect(&eye, &QTimer::timeout, [&] {
            hasCome = isThere();
            isOver = hasCome || std::chrono::steady_clock::now() > last;
            // The core looks at isOver only when it asks for input. It is woken at the end and not
            // at every look, for otherwise the test itself would cause the turns that the program
            // should make unasked.
            if (isOver)
                zr::wake();
        });
        eye.start(10);
        program.sleep([&] { return isOver; });
        return hasCome;
    }
    // The drawing goes once its command has ended, which may be a turn later where a timer came between.
    void closeDrawing()
    {
        // The count of windows is checked in a void function, as ASSERT requires. A failure here
        // doesn't stop the calling test, only this helper.
        type("close");
        key(Qt::Key_Return);
        ASSERT_TRUE(comesWhileTheCoreSleeps([this] { return program.host.windows().count() == 0; }))
            << zr::toUtf8(program.host.lines().currentLine());
    }
    template <class Widget> Widget* field(const char* label) // null: it isn't shown
    {
        // A field is known by the label beside it: the first QLabel found below the same parent
        // must have this text. Hidden fields are passed over, so a null result also tells that a
        // bar has gone.
        for (Widget* const each : program.window.findChildren<Widget*>())
            if (const auto* const text = each->parentWidget()->template findChild<QLabel*>();
                each->isVisible() && text && text->text() == label)
                return each;
        return nullptr;
    }
    Canvas& canvas() { return program.window.canvas(); }
    Lines lines() { return linesOf(program.host.windows().activeDocument()->database()); }

    Program& program = Program::get();
};

} // namespace

TEST_F(Window, ShowsWhatIsDrawnInIt)
{
    // Two clicks in the same row of pixels give a horizontal line, so both ends must have the same
    // y. Escape ends the command, which would otherwise go on asking for points.
    type("line");
    key(Qt::Key_Return);
    click(200, 300);
    click(500, 300);
    key(Qt::Key_Escape);
    ASSERT_EQ(lines().size(), 1u) << zr::toUtf8(program.host.lines().currentLine());
    EXPECT_EQ(lines().back().from.y, lines().back().to.y);

    // The pointer is moved to a corner so that its cross hairs lie on column 10 and row 10, and
    // don't light or cover pixels of the row that is counted.
    QTest::mouseMove(&canvas(), {10, 10});
    const auto isSeen = [this] {
        const QImage seen = canvas().grab().toImage();
        int lit = 0;
        // Of the 300 pixels between both clicks more than 290 must be light. The few that may be
        // missing leave room for the ends of the line.
        for (int x = 200; x < 500; ++x)
            lit += seen.pixelColor(x, 300).lightness() > 128;
        return lit > 290;
    };
    EXPECT_TRUE(comesWhileTheCoreSleeps(isSeen));
}

TEST_F(Window, SleepsThroughNoMessageOfAnotherThread)
{
    // The other thread posts message i only when message i - 1 has been heard, so the core has a
    // chance to fall asleep before each of the 5000. A single wake-up that gets lost would stop
    // the chain.
    constexpr int all = 5000;
    std::atomic<int> heard = 0;
    std::thread others([&] {
        for (int i = 0; i < all; ++i) {
            // wait() blocks while the value equals its argument. For i = 0 that is -1, which never
            // matches, so the first message goes out at once; for i = 1 the thread waits as long
            // as heard is 0.
            heard.wait(i - 1);
            zr::callOnMainThread([&] {
                ++heard;
                heard.notify_one();
            });
        }
    });
    // No timer helps here: the condition is asked again only because the messages themselves wake
    // the core.
    program.sleep([&] { return heard == all; });
    others.join();
    EXPECT_EQ(heard, all);
}

TEST_F(Window, HearsOfEscapeWhileTheCoreWorks)
{
    using namespace Quenlark::Zorvexa::PAL;
    bool stops = false;
    program.host.driver().then([&] {
        // The key is sent while the loop below keeps the core busy. The timer can fire only if
        // userBreak lets events through, which is what the test is about. After 10 seconds the
        // loop gives up and stops remains false.
        QTimer::singleShot(50, [this] { QTest::keyClick(&canvas(), Qt::Key_Escape); });
        const auto last = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!stops && std::chrono::steady_clock::now() < last)
            stops = Operation::userBreak(true, 0);
    });
    program.turn();
    EXPECT_TRUE(stops);
}

TEST_F(Window, TakesClicksOnWhatThePromptOffers)
{
    type("line");
    key(Qt::Key_Return);
    // Three points make two lines, and the command goes on, so its prompt offers to take one back.
    for (const int x : {100, 200, 300})
        click(x, 200);
    const std::size_t before = lines().size();
    TypedLineView& typed = program.window.commandLine().typed();
    // The width of the text up to the middle of the word "Undo" gives the place to click. It is
    // measured with the font of the line itself, so the test doesn't depend on which font there
    // is.
    const int inWord = typed.fontMetrics().horizontalAdvance("Next point or [Close/Un");
    QTest::mouseClick(&typed, Qt::LeftButton, {}, {inWord, 5});
    program.turn();
    EXPECT_EQ(lines().size(), before - 1) << "Undo takes one back";
    key(Qt::Key_Escape);
}

TEST_F(Window, OneKeyPutsALongReportAway)
{
    const QWidget& commandLine = program.window.commandLine();
    // Escape is sent anew at every look, because a report may still be growing when the first one
    // comes. The height is read right after the key.
    const auto isPutAway = [&](int pixels) {
        return comesWhileTheCoreSleeps([&] {
            QTest::keyClick(&canvas(), Qt::Key_Escape);
            return commandLine.height() <= pixels;
        });
    };
    ASSERT_TRUE(isPutAway(200)) << "the test before may have said much";
    const int usual = commandLine.height();
    // Twenty printed lines are more than the usual height holds, so the command line must have
    // grown when the turn is over.
    const auto report = [&] {
        type("(repeat 20 (print 1))");
        key(Qt::Key_Return);
        EXPECT_GT(commandLine.height(), usual);
    };
    report();
    EXPECT_TRUE(isPutAway(usual));
    report();
    // F2 toggles. The report has just made the command line tall, so the first press makes it low,
    // the second tall and the third low again, which is also the state that the commands below
    // start from.
    for (const bool isTall : {false, true, false}) {
        key(Qt::Key_F2);
        EXPECT_EQ(commandLine.height() > usual, isTall);
    }
    for (const char* const command : {"TEXTSCR", "GRAPHSCR"}) {
        type(command);
        key(Qt::Key_Return);
        EXPECT_EQ(commandLine.height() > usual, command[0] == 'T') << command;
    }
    type("(progn (repeat 20 (print 1)) (getpoint \"Where: \"))"); // it would lie over places to click
    key(Qt::Key_Return);
    EXPECT_EQ(commandLine.height(), usual);
    key(Qt::Key_Escape);
    type("(repeat 20 (command \"LINE\" \"0,0\" \"1,1\" \"\"))"); // its result is to be seen
    key(Qt::Key_Return);
    EXPECT_EQ(commandLine.height(), usual);
    const TemporaryFolder folder;
    for (const bool listsAtEnd : {false, true}) {
        std::ofstream script(folder / "lines.scr");
        for (int i = 0; i < 20; ++i)
            script << "LINE 0,0 1,1 \n";
        // LIST is asked for its report, so the history has to open for it. The twenty LINE
        // commands before it only echo, and alone they must leave the height as it is.
        script << (listsAtEnd ? "LIST L \n" : "");
        script.close();
        type(("(command \"SCRIPT\" \"" + (folder / "lines.scr").string() + "\")").c_str());
        key(Qt::Key_Return);
        EXPECT_EQ(commandLine.height() > usual, listsAtEnd);
    }
}

TEST_F(Window, StartsCommandsFromItsMenus)
{
    MenuBar* const bar = program.window.findChild<MenuBar*>();
    // Texts of actions may hold an & before the letter to press, and a tab with the shortcut
    // behind it. Both are cut off, so "&Undo\tCtrl+Z" is found as "Undo". The result is null if
    // nothing matches.
    const auto action = [](const QList<QAction*>& among, const char* text) -> QAction* {
        for (QAction* const each : among)
            if (each->text().remove('&').section('\t', 0, 0) == text)
                return each;
        return nullptr;
    };
    const auto open = [&](const char* title) {
        QMenu* const menu = action(bar->actions(), title)->menu();
        // A menu is filled when it is about to be shown, so the signal is sent by hand instead of
        // opening it. It is repeated at each look until there are entries, since the menu may stay
        // empty while the core is busy.
        comesWhileTheCoreSleeps([&] {
            menu->aboutToShow();
            return !menu->isEmpty(); // nothing is asked while the core works
        });
        return menu->actions();
    };
    action(open("Draw"), "Line")->trigger();
    program.turn();
    click(100, 200);
    click(300, 200);
    EXPECT_EQ(lines().size(), 1u);
    EXPECT_FALSE(action(open("Sheet"), "Clip a viewport")->isEnabled()) << "the model is shown";
    key(Qt::Key_Escape);
    EXPECT_TRUE(action(open("Edit"), "Undo")->text().endsWith("Ctrl+Z"));

    // A menu that is opened from the bar and left with Escape would by itself leave its title
    // active, and the bar would then take the next letters as choices. The test waits until no
    // title is active.
    QAction* const draw = action(bar->actions(), "Draw");
    bar->setActiveAction(draw);
    QTest::keyClick(draw->menu(), Qt::Key_Escape);
    EXPECT_TRUE(comesWhileTheCoreSleeps([&] { return !bar->activeAction(); })) << "letters go to the drawing";

    // The variable is set directly, without a command, so a turn is needed before the window
    // follows it. It is set back to 1 at the end because other tests use the menus.
    setSysVarInt(L"MENUBAR", 0);
    program.turn();
    EXPECT_TRUE(bar->isHidden());
    setSysVarInt(L"MENUBAR", 1);
}

TEST_F(Window, ChangesTheLayoutWhoseTabIsClicked)
{
    // The window has two bars of tabs: the last one found shows the layouts, the first one the
    // drawings.
    QTabBar* const tabs = program.window.findChildren<QTabBar*>().back();
    const auto choose = [&](int tab, const char* what) { // false: it isn't possible
        bool isPossible = false;
        // The signal is sent instead of a right click, so no real pointer is needed. The menu that
        // it makes is the last one among the children of the window.
        tabs->customContextMenuRequested(tabs->tabRect(tab).center());
        QMenu* const menu = program.window.findChildren<QMenu*>().back();
        for (QAction* const each : menu->actions())
            if (each->text() == what && each->isEnabled()) {
                // An entry that is missing and one that is disabled count alike as not possible.
                // The turn below lets the core carry out the chosen one before the caller looks at
                // the tabs.
                isPossible = true;
                each->trigger();
            }
        menu->close();
        program.window.activateWindow(); // no window manager does it here
        program.turn();
        return isPossible;
    };
    EXPECT_FALSE(choose(0, "Delete")) << "the model";
    choose(0, "New layout");
    ASSERT_EQ(tabs->count(), 3);
    choose(2, "Rename");
    type("My sheet");
    key(Qt::Key_Return);
    EXPECT_EQ(tabs->tabText(2), "My sheet");

    ZrDbObjectId sheet;
    // The layout is looked up by the name that was typed into the tab, so this also shows that the
    // drawing itself was renamed. The id stays the same through the renaming below.
    ZrDbObjectPointer<ZrDbDictionary>(curDwg->layoutDictionaryId())->getAt(L"My sheet", sheet);
    const auto rename = [&](const wchar_t* name) {
        // The pointer is a temporary that closes the layout at the end of this statement. The turn
        // must come after that, because the window reads the layout in it.
        ZrDbObjectPointer<ZrDbLayout>(sheet, ZrDb::kForWrite)->setLayoutName(name);
        program.turn();
    };
    // The line breaks would end a typed answer, and what follows them would be read as commands of
    // its own: here one that erases everything. So "Copy" must not be offered for such a name.
    rename(L"a\n_.ERASE\nALL\n\n");
    EXPECT_FALSE(choose(2, "Copy")) << "a drawing of a stranger would type commands";
    rename(L"My sheet");

    const auto drag = [&](int from, int to) {
        // The places are read before the tabs move. With four steps the pointer goes through a
        // quarter, a half and three quarters of the way, and then stands exactly on the centre of
        // the other tab, where the button is released.
        const QPoint start = tabs->tabRect(from).center(), end = tabs->tabRect(to).center();
        QTest::mousePress(tabs, Qt::LeftButton, {}, start);
        for (int step = 1; step <= 4; ++step) // one big one isn't seen as dragging
            QTest::mouseMove(tabs, start + (end - start) * step / 4);
        QTest::mouseRelease(tabs, Qt::LeftButton, {}, end);
        program.turn();
        program.turn();
        QStringList names;
        for (int i = 0; i < tabs->count(); ++i)
            names << tabs->tabText(i);
        return names;
    };
    // A sheet can change places with another, but the model stays in front: dragging tab 0 to
    // place 2 leaves the order as it was.
    EXPECT_EQ(drag(2, 1), (QStringList{"Model", "My sheet", "Layout1"}));
    EXPECT_EQ(drag(0, 2), (QStringList{"Model", "My sheet", "Layout1"}));
    EXPECT_EQ(drag(1, 2), (QStringList{"Model", "Layout1", "My sheet"}));
    EXPECT_TRUE(choose(2, "Delete"));
    EXPECT_EQ(tabs->count(), 2);
    // Only the model and Layout1 are left here. The copy gets a number behind the name and becomes
    // the current tab, so that "Layout1 (2)" is what the next command works on.
    EXPECT_TRUE(choose(1, "Copy"));
    EXPECT_EQ(tabs->tabText(tabs->currentIndex()), "Layout1 (2)") << "the next change is meant for it";
}

// PUBLISH shows one after the other, and goes back to what was in front.
TEST_F(Window, KeepsItsPictureWhileSheetsArePlotted)
{
    // This pixel lies on the white sheet when a layout is shown, and on the dark ground when the
    // model is.
    const auto showsPaper = [this] {
        return canvas().grab().toImage().pixelColor(450, 250).lightness() > 128;
    };
    ZrApCreatePlotProgressDialogParams plot(nullptr, false, 1, nullptr, false);
    {
        // The dialogs are served only while the progress is being shown. The progress itself goes
        // on behind this block until destroy() is called.
        const Dialogs dialogs(program.window);
        ASSERT_EQ(ZrApHostDialogCreatePlotProgress::instance()->showDialog(&plot), 0);
    }
    // The layout does change in the core here, but the canvas must go on showing the model.
    type("ctab Layout1");
    key(Qt::Key_Return);
    EXPECT_FALSE(showsPaper());
    // No turn follows: the canvas has to show the current layout as soon as it is painted after
    // the end of the plot.
    plot.getPlotProgressDialog()->destroy();
    EXPECT_TRUE(showsPaper());
}

TEST_F(Window, GoesThroughTheDrawings)
{
    QTabBar* const tabs = program.window.findChildren<QTabBar*>().front();
    program.host.driver().then([] { zrDocManagerPtr()->appContextNewDocument(nullptr); });
    program.turn();
    ASSERT_EQ(tabs->count(), 2);
    // The second drawing gets a view far away from that of the first. The same pixel then stands
    // for another place, so coordinates that were left over from the other drawing would be
    // noticed.
    type("zoom w 10000,10000 12000,11000 ");
    QTest::mouseMove(&canvas(), {200, 200});
    program.turn();
    // Any label of the window may hold the coordinates, so the search is for the text and not for
    // a certain widget.
    const auto isShown = [&](const std::wstring& place) {
        return std::ranges::any_of(program.window.findChildren<QLabel*>(), [&](const QLabel* each) {
            return each->text() == QString::fromStdWString(place);
        });
    };
    // The second drawing is in front now. The value for the first one is taken when the loop gets
    // there for the first time.
    const std::wstring there = program.host.coordinates();
    std::wstring here;
    for (const int drawing : {0, 1, 0, 1}) { // the pointer rests, but on another place
        // With two drawings, Ctrl+Tab goes from 1 round to 0, and Ctrl+Shift+Tab, which Qt reports
        // as Key_Backtab, goes back to 1. After the loop the second one is in front again.
        drawing ? key(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier)
                : key(Qt::Key_Tab, Qt::ControlModifier);
        EXPECT_EQ(tabs->currentIndex(), drawing);
        program.turn();
        if (here.empty())
            here = program.host.coordinates();
        EXPECT_TRUE(isShown(drawing ? there : here)) << drawing;
    }
    EXPECT_NE(here, there);

    key(Qt::Key_Tab, Qt::ControlModifier);
    // With FILEDIA 0 the command asks for the name at the prompt, where Escape can refuse it. No
    // drawing may be added then, and the one in front must not change.
    type("filedia 0 open ");
    key(Qt::Key_Escape);
    program.turn();
    EXPECT_EQ(tabs->currentIndex(), 0) << "who opens none after all stays";
    EXPECT_EQ(tabs->count(), 2);
    type("filedia 1 ");
}

TEST_F(Window, RedoesAsOftenAsItUndoes)
{
    const std::size_t before = lines().size();
    // Both commands are undone and then done again. The third Ctrl+Y finds nothing left and must
    // do no harm, so there are two lines more than before.
    type("line 1,1 2,2  line 3,1 4,2  ");
    for (const Qt::Key letter : {Qt::Key_Z, Qt::Key_Z, Qt::Key_Y, Qt::Key_Y, Qt::Key_Y})
        key(letter, Qt::ControlModifier);
    EXPECT_EQ(lines().size(), before + 2);
    key(Qt::Key_Z, Qt::ControlModifier);
    // Enter repeats the last command. This must be LINE and not the undoing, since otherwise the
    // points that follow would have no command to go to.
    key(Qt::Key_Return); // to draw it better
    type("5,1 6,2  ");
    EXPECT_EQ(lines().size(), before + 2);
    EXPECT_EQ(lines().back(), (PlainLine{{5, 1}, {6, 2}}));
}

TEST_F(Window, TakesShortcutsInTheirTurnAmongWhatIsTypedAhead)
{
    const std::size_t before = lines().size();
    // Nothing is worked off before type() below, so the letters, the Ctrl+Z and the next command
    // wait together. Two lines are drawn, the second is taken back, and a third is added: 1 + 1 =
    // 2. An undo that jumped the queue would leave all three.
    QTest::keyClicks(&canvas(), "line 1,1 2,2  line 3,1 4,2  ");
    QTest::keyClick(&canvas(), Qt::Key_Z, Qt::ControlModifier);
    type("line 5,1 6,2  ");
    ASSERT_EQ(lines().size(), before + 2);
    EXPECT_EQ(lines().back(), (PlainLine{{5, 1}, {6, 2}})) << "the second one was taken back";
}

TEST_F(Window, KeepsTheUsersOwnStatusLineWhileCommandsRun)
{
    // The label is found by its tool tip, which carries the whole text.
    const auto isShown = [&] {
        return std::ranges::any_of(program.window.findChildren<QLabel*>(),
                                   [](const QLabel* each) { return each->toolTip() == "own line"; });
    };
    type("modemacro");
    key(Qt::Key_Return);
    // The value is a text and may contain blanks, so here a blank doesn't end the answer and Enter
    // is needed.
    type("own line");
    key(Qt::Key_Return);
    EXPECT_TRUE(isShown());
    type("line ");
    EXPECT_TRUE(isShown()) << "hints for the answer don't take its place";
    key(Qt::Key_Escape);
    EXPECT_TRUE(isShown());
    // A single period stands for an empty text, which ends the user's own line.
    type("modemacro .");
    key(Qt::Key_Return);
    EXPECT_FALSE(isShown());
}

TEST_F(Window, TakesTheDecimalKeyOfCommaCountriesForAPoint)
{
    type("userr1");
    key(Qt::Key_Return);
    type("0");
    // The key of the number pad sends a comma as its text, and only the keypad modifier tells it
    // from the ordinary comma. That one has to stay a comma, since it parts the coordinates of a
    // point.
    QTest::sendKeyEvent(QTest::Click, &canvas(), Qt::Key_Comma, ",", Qt::KeypadModifier);
    type("5");
    key(Qt::Key_Return);
    EXPECT_EQ(getSysVarReal(L"USERR1"), 0.5);
}

// Ctrl+C elsewhere copies objects, and ends a command that runs.
TEST_F(Window, LeavesItsShortcutsToTextsThatAreEdited)
{
    // ipemode 1 makes TEXT open its editor on the drawing. The answers behind "text" are the start
    // point, the height and the angle, and the editor is open after the last one.
    for (const char* const answer : {"ipemode", "1", "text", "1,1", "0.5", "0"}) {
        type(answer);
        key(Qt::Key_Return);
    }
    type("ab");
    ASSERT_TRUE(IPEIsActive());
    bool isDone = false;
    QTimer::singleShot(50, [&] {
        // In the editor these select all, copy, cut, paste and undo. If the window took them for
        // itself, Ctrl+C would end the command, and the editor with it. The keys come from a
        // timer, so they arrive while the core sleeps in the editor.
        for (const Qt::Key letter : {Qt::Key_A, Qt::Key_C, Qt::Key_X, Qt::Key_V, Qt::Key_Z})
            QTest::keyClick(&canvas(), letter, Qt::ControlModifier);
        isDone = true;
        zr::wake();
    });
    program.sleep([&] { return isDone; });
    EXPECT_TRUE(IPEIsActive());
    EXPECT_EQ(zr::textOnClipboard(), L"ab");
    key(Qt::Key_Escape);
}

TEST_F(Window, CopiesWhatIsStillBeingPicked)
{
    type("line 0,0 5,5  ");
    // Both shortcuts are sent before the core gets a turn. If the copy ran before the picking was
    // done, it would find nothing picked, and pasting would add no second line.
    for (const Qt::Key letter : {Qt::Key_A, Qt::Key_C}) // nobody has waited for the first one's end
        QTest::keyClick(&canvas(), letter, Qt::ControlModifier);
    program.turn();
    // One blank ends the name of the command and the other the point where the copy goes.
    type("pasteclip 1,1 ");
    EXPECT_EQ(lines().size(), 2U);
}

TEST_F(Window, TakesALongTableOfPointsWhole)
{
    QString table;
    // The rows run from 4512100.25 to 4512299.25 in x, with the same y. These 200 points make 199
    // lines, so a part lost anywhere in the long paste changes the count.
    for (int row = 0; row < 200; ++row)
        table += QString("4512%1.25,5398765.5\n").arg(100 + row);
    QGuiApplication::clipboard()->setText(table);
    type("line ");
    key(Qt::Key_V, Qt::ControlModifier);
    key(Qt::Key_Return);
    ASSERT_EQ(lines().size(), 199U);
    EXPECT_EQ(lines()[99], (PlainLine{{4512199.25, 5398765.5}, {4512200.25, 5398765.5}}));
}

TEST_F(Window, TakesAPastedNameWithItsBlanks)
{
    // The T lets getstring take blanks as part of the answer, so only the line break ends it.
    type("(setvar \"USERS1\" (getstring T \"Who: \"))");
    key(Qt::Key_Return);
    // When something is pasted with the keyboard, Control is still down while the text arrives.
    // That must not turn its letters or blanks into something else.
    zr::Seat::get().pressKey(zr::Key::Control); // of Ctrl+V
    answer(L"Anna Maria Berg\n");
    program.turn();
    EXPECT_EQ(getSysVarString(L"USERS1"), L"Anna Maria Berg");
}

// Within a command they don't wait for its end.
TEST_F(Window, TakesBackAStepOfTheCommandThatRunsAndSavesWhatItDrew)
{
    // The shortcut comes from a timer while the core sleeps inside the command. The flag and the
    // wake-up end that sleep, and the further turn lets the core act on the key.
    const auto press = [this](Qt::Key letter) {
        bool isDone = false;
        QTimer::singleShot(50, [&] {
            QTest::keyClick(&canvas(), letter, Qt::ControlModifier);
            isDone = true;
            zr::wake();
        });
        program.sleep([&] { return isDone; });
        program.turn();
    };
    for (const char* const answer : {"filedia", "0", "pline", "0,0", "5,0", "9,9"}) {
        type(answer);
        key(Qt::Key_Return);
    }
    // Takes back the point 9,9 but not the command, which goes on and accepts 5,5 in its place.
    press(Qt::Key_Z);
    type("5,5");
    key(Qt::Key_Return);
    press(Qt::Key_S);
    // The drawing has no name yet and FILEDIA is 0, so saving stops at its prompt and can be seen
    // in CMDNAMES. PLINE has ended by then, otherwise its polyline would not be in the drawing
    // below.
    EXPECT_EQ(getSysVarString(L"CMDNAMES"), L"QSAVE");
    key(Qt::Key_Escape);
    const ZrDbObjectPointer<ZrDbPolyline> line(ZrDbObjectId(zrdbSpaceOf(curDwg->modelSpaceId())->first()));
    ASSERT_TRUE(line);
    // The points that remain are 0,0, 5,0 and 5,5, so the one with index 2 is the last.
    ASSERT_EQ(line->numVerts(), 3U);
    ZrGePoint2d last;
    line->getPointAt(2, last);
    EXPECT_EQ(last, ZrGePoint2d(5, 5));
}

TEST_F(Window, SavesWithTheTextThatIsBeingWritten)
{
    for (const char* const answer : {"filedia", "0", "ipemode", "1", "text", "1,1", "0.5", "0"}) {
        type(answer);
        key(Qt::Key_Return);
    }
    type("ab");
    ASSERT_TRUE(IPEIsActive());
    // Saving has to close the editor first and keep its text. So the test waits until the editor
    // is gone, and then finds the command that saves at its prompt.
    QTimer::singleShot(50, [&] { QTest::keyClick(&canvas(), Qt::Key_S, Qt::ControlModifier); });
    program.sleep([] { return !IPEIsActive(); });
    program.turn();
    EXPECT_EQ(getSysVarString(L"CMDNAMES"), L"QSAVE");
    key(Qt::Key_Escape);
    const ZrDbObjectPointer<ZrDbText> text(ZrDbObjectId(zrdbSpaceOf(curDwg->modelSpaceId())->first()));
    ASSERT_TRUE(text);
    EXPECT_EQ(text->textString(), L"ab");
}

TEST_F(Window, TakesKeysForATextThatIsStillOpening)
{
    // The text "1:500" is written first, and the empty line ends TEXT. TEXTEDIT is then left
    // asking which text to edit.
    for (const char* const answer : {"ipemode", "1", "text", "1,1", "0.5", "0", "1:500", "", "textedit"}) {
        type(answer);
        key(Qt::Key_Return);
    }
    // All of this is queued before the editor exists. The first word answers the command, and the
    // rest belongs to the editor: Ctrl+A has to select the old text there, not the objects of the
    // drawing, so that "1:200" replaces it and isn't added to it.
    QTest::keyClicks(&canvas(), "last\r");
    QTest::keyClick(&canvas(), Qt::Key_A, Qt::ControlModifier);
    QTest::keyClicks(&canvas(), "1:200\r");
    program.turn();
    key(Qt::Key_Escape); // the command would take another text
    const ZrDbObjectPointer<ZrDbText> text(ZrDbObjectId(zrdbSpaceOf(curDwg->modelSpaceId())->first()));
    ASSERT_TRUE(text);
    EXPECT_EQ(text->textString(), L"1:200");
}

TEST_F(Window, OffersModulesWhatOtherProgramsCopied)
{
    const SystemClipboard clipboard;
    auto* const theirs = new QMimeData;
    theirs->setData("application/x-prices", "12.50");
    QGuiApplication::clipboard()->setMimeData(theirs); // takes it over
    OpenClipboard(nullptr);
    // Asking with 0 gives the first format on the clipboard. Registering a name that is known
    // already gives its number again, so both calls must agree on the type that the other program
    // offered.
    EXPECT_EQ(EnumClipboardFormats(0), RegisterClipboardFormat(L"application/x-prices"));
    CloseClipboard();
}

TEST_F(Window, PastesNothingOlderThanWhatAnotherProgramCopied)
{
    const SystemClipboard clipboard;
    type("line 0,0 5,0  ");
    type("copyclip all  ");
    type("pasteclip 9,9 ");
    ASSERT_EQ(lines().size(), 2u);
    // The bytes of a real copy are kept, so that the other program can offer them later on.
    const QByteArray drawing = QGuiApplication::clipboard()->mimeData()->data(drawingType);
    // An object without any data plays the other program. The clipboard has a new owner, but there
    // is nothing to get, and the older copy of this program must not be pasted in its stead: there
    // are still two lines.
    auto* const theirs = new QMimeData; // it has ended, or is busy
    QGuiApplication::clipboard()->setMimeData(theirs);
    type("pasteclip 15,9 ");
    EXPECT_EQ(lines().size(), 2u);
    const unsigned changes = GetClipboardSequenceNumber();
    type("pasteclip 15,9 ");
    EXPECT_EQ(GetClipboardSequenceNumber(), changes)
        << "by this scripts know that their own copy was refused";
    // The clipboard owns the object now but hands out the same one. Its data is added without any
    // signal that the clipboard has changed, so this paste succeeds only if the data is asked for
    // anew.
    theirs->setData(drawingType, drawing);
    type("pasteclip 15,9 ");
    EXPECT_EQ(lines().size(), 3u);
}

TEST_F(Window, GivesOtherProgramsAPictureOfTheView)
{
    const SystemClipboard clipboard;
    type("circle 5,5 2 ");
    type("copylink ");
    const QImage picture = QGuiApplication::clipboard()->image();
    ASSERT_FALSE(picture.isNull());
    EXPECT_EQ(picture.size(), program.window.canvasSize());
    // The circle around 5,5 with radius 2 passes through 7,5, so there must be something to see at
    // this place.
    const ZrGePoint2d side(7, 5);
    const ZrPoint<int> pixel = GetCurVP()->displayToPixel(side);
    int seen = 0;
    // Rows of the view are counted from the bottom and those of an image from the top, hence
    // height - 1 - y. Three pixels side by side are compared with the ground near a corner, since
    // the line may be drawn one pixel off by rounding.
    for (int x = -1; x <= 1; ++x)
        seen += picture.pixel(pixel.x + x, picture.height() - 1 - pixel.y) != picture.pixel(3, 3);
    EXPECT_GT(seen, 0);
}

TEST_F(Window, ShowsInATextWhatAnInputMethodComposes)
{
    for (const char* const answer : {"ipemode", "1", "text", "1,1", "0.5", "0"}) {
        type(answer);
        key(Qt::Key_Return);
    }
    type("ab");
    key(Qt::Key_Left);
    // Sends one step of an input method, with the text that is still being composed and the text
    // that is finished, and returns the x of the caret as the method itself would ask for it. Two
    // empty strings change no text and take away what was being composed.
    const auto caretAfter = [&](const char* unfinished, const char* done) {
        QInputMethodEvent event(QString::fromUtf8(unfinished), {});
        event.setCommitString(QString::fromUtf8(done));
        QApplication::sendEvent(&canvas(), &event);
        program.turn();
        QInputMethodQueryEvent query(Qt::ImCursorRectangle);
        QApplication::sendEvent(&canvas(), &query);
        return query.value(Qt::ImCursorRectangle).toRect().x();
    };
    // The caret stands between a and b. The order counts: the first call measures the plain place,
    // the second the place behind "xyz", which is shown but not part of the text.
    const int before = caretAfter("", ""), composed = caretAfter("xyz", "");
    EXPECT_GT(composed, before + 10);
    // This finishes é, which is C3 A9 in UTF-8, and begins to compose x behind it. The empty call
    // after that removes the x, so the caret stands behind one letter: farther than before, but
    // not as far as behind "xyz".
    EXPECT_GT(caretAfter("x", "\xC3\xA9"), before + 10);
    const int behind = caretAfter("", "");
    EXPECT_GT(behind, before);
    EXPECT_LT(behind, composed);
    QTimer::singleShot(50, [&] {
        for (const Qt::Key letter : {Qt::Key_A, Qt::Key_C})
            QTest::keyClick(&canvas(), letter, Qt::ControlModifier);
    });
    // Only what was finished may be in the text, at the place of the caret: a, é, b. Neither "xyz"
    // nor "x" may be left in it.
    program.sleep([&] { return zr::textOnClipboard() == L"a\u00E9b"; });
    key(Qt::Key_Escape);
}

TEST_F(Window, OffersWhatWasOpenWhileNoDrawingIs)
{
    const TemporaryFolder folder;
    const auto answer = [this](const std::string& text) {
        type(text.c_str());
        key(Qt::Key_Return);
    };
    const std::string path = (folder / "house.dwg").string();
    for (const char* const each : {"filedia", "0", "saveas", "", path.c_str()})
        answer(each);
    closeDrawing();
    RecentDrawings* const recent = recentDrawings();
    ASSERT_TRUE(recent && recent->topLevelItemCount() > 0);
    EXPECT_EQ(recent->topLevelItem(0)->text(0), "house.dwg");
    // The signal is sent as a click on the entry would send it. The opening is done by the core,
    // so the test sleeps until there is a window.
    Q_EMIT recent->itemClicked(recent->topLevelItem(0), 0);
    program.sleep([&] { return program.host.windows().count() > 0; });
    EXPECT_EQ(ZrString(program.host.windows().activeDocument()->docTitle()), L"house.dwg");
}

// Nobody reads commands then, and what is typed too early belongs to the drawing that comes.
TEST_F(Window, TakesTypedNamesWhileNoDrawingIsOpen)
{
    closeDrawing();
    RecentDrawings* const page = recentDrawings();
    ASSERT_TRUE(page);
    // There is no drawing that could take "line", so nothing may come of it. "new" is understood,
    // and the three lines behind it are typed before the drawing is there: they must wait for it
    // and draw the circle.
    for (const char* const line : {"line", "new", "circle", "5,4", "3"}) {
        QTest::keyClicks(page, line);
        QTest::keyClick(page, Qt::Key_Return);
    }
    program.sleep([&] { return program.host.windows().count() > 0; });
    program.turn();
    program.turn();
    const ZrDbObjectId space = program.host.windows().activeDocument()->database()->modelSpaceId();
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbCircle>(zrdbSpaceOf(space)->last(true)));
}

TEST_F(Window, SaysItsAnswersAlsoAfterATallHistoryHadNoDrawing)
{
    key(Qt::Key_F2);
    closeDrawing();
    // Makes a new drawing in the middle of the test, as at the beginning of each one. The height
    // of the history is not among the things it is called for here, so F2 at the end puts that
    // back.
    SetUp();
    CommandLineView& commandLine = program.window.commandLine();
    // Asking for the child at that place tells what really lies on top. A command line that is
    // covered by another widget would still report itself as visible.
    const QWidget* const seen = program.window.childAt(commandLine.geometry().center());
    EXPECT_TRUE(seen && commandLine.isAncestorOf(seen));
    key(Qt::Key_F2);
}

// A key or button that is released over another window is never reported.
TEST_F(Window, HoldsNoKeyForEver)
{
    QTest::mousePress(&canvas(), Qt::LeftButton, {}, {50, 50});
    EXPECT_TRUE(zr::Seat::get().isDown(zr::Key::LeftButton));
    // The movement says that no button is down. The window has to believe this rather than the
    // press it remembers, because the release never came.
    QMouseEvent back(QEvent::MouseMove, QPointF(60, 60), canvas().mapToGlobal(QPointF(60, 60)), Qt::NoButton,
                     Qt::NoButton, Qt::NoModifier);
    QApplication::sendEvent(&canvas(), &back);
    EXPECT_FALSE(zr::Seat::get().isDown(zr::Key::LeftButton));
    key(Qt::Key_Escape);
    QTest::keyPress(&canvas(), Qt::Key_Shift);
    EXPECT_TRUE(zr::Seat::get().isDown(zr::Key::Shift));
    // Neither the movement nor the click carries the Shift modifier, which is enough to tell that
    // the key has been let go.
    QTest::mouseMove(&canvas(), {50, 50});
    click(60, 60);
    EXPECT_FALSE(zr::Seat::get().isDown(zr::Key::Shift));
    key(Qt::Key_Escape);
}

// Backspace comes again as long as it is held, also when nothing typed is left; the toolkit tells it as a
// held key, or as one that was released and pressed at the same moment.
TEST_F(Window, ErasesNothingByAKeyThatIsHeldOn)
{
    // The two blanks behind "last" end the selection and leave the line picked, and "abc" waits at
    // the prompt. So Backspace has three letters to take away before it could get at the picked
    // line.
    type("line 1,1 5,5  select last  abc");
    const auto send = [this](QEvent::Type type, quint64 time, bool isHeldOn = false) {
        QKeyEvent event(type, Qt::Key_Backspace, Qt::NoModifier, QString(), isHeldOn);
        event.setTimestamp(time);
        QApplication::sendEvent(&canvas(), &event);
        program.turn();
    };
    // The first press and the seven of the loop make eight, for three letters. The five that are
    // left over must not erase the line.
    send(QEvent::KeyPress, 1);
    for (quint64 time = 500; time < 700; time += 30) {
        // The times run 500, 530, 560 and so on to 680. The remainder by 20 is 0 and 10 in turn,
        // so both ways of reporting a held key alternate: with the mark for repeating, and as a
        // release and a press with the same time.
        const bool isSeen = time % 20;
        send(QEvent::KeyRelease, time, isSeen);
        send(QEvent::KeyPress, time, isSeen);
    }
    send(QEvent::KeyRelease, 700);
    EXPECT_EQ(lines().size(), 1U);
    // This press comes 100 ms after a true release, so it is a new one, and now it does erase what
    // is picked.
    send(QEvent::KeyPress, 800);
    EXPECT_EQ(lines().size(), 0U);
    send(QEvent::KeyRelease, 900);
}

TEST_F(Window, LearnsFromLettersWhetherCapsLockIsOn)
{
    const auto isOnAfter = [this](Qt::Key letter, const char* text, Qt::KeyboardModifiers held) {
        QTest::sendKeyEvent(QTest::Click, &canvas(), letter, text, held);
        return zr::Seat::get().isDown(zr::Key::CapsLock);
    };
    // A capital without Shift, or a small letter with it, means that the lock is on; a capital
    // with Shift means that it is off. A digit tells nothing, so the second line expects the state
    // of the first.
    EXPECT_TRUE(isOnAfter(Qt::Key_A, "A", Qt::NoModifier));
    EXPECT_TRUE(isOnAfter(Qt::Key_1, "1", Qt::NoModifier));
    EXPECT_TRUE(isOnAfter(Qt::Key_A, "a", Qt::ShiftModifier));
    EXPECT_FALSE(isOnAfter(Qt::Key_A, "A", Qt::ShiftModifier));
    key(Qt::Key_Escape);
}

TEST_F(Window, OffersToTakeBackWhatWasReplacedWhileTheDialogIsOpen)
{
    const TextDialogs dialogs(program.window);
    // The text is made at the prompt, with ipemode 0, and the editor is switched on afterwards for
    // changing it.
    for (const char* const line : {"ipemode", "0", "text", "1,1", "0.5", "0", "abc", "", "ipemode", "1"}) {
        type(line);
        key(Qt::Key_Return);
    }
    std::vector<bool> isOffered;
    const auto look = [&] {
        for (const QToolButton* const each : program.window.findChildren<QToolButton*>())
            if (each->text() == "Undo")
                isOffered.push_back(each->isEnabled());
    };
    QTimer hand;
    // The dialog runs a loop of its own and holds up the test until it is closed, so a timer does
    // the work of the user. It stops itself at the first look that finds the dialog, since its
    // work isn't to be done twice.
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QDialog* const dialog = program.window.findChild<QDialog*>();
        if (!dialog)
            return;
        hand.stop();
        EXPECT_EQ(QApplication::activeModalWidget(), dialog)
            << "keys beside it would count when it is closed";
        const QList<QLineEdit*> lines = dialog->findChildren<QLineEdit*>();
        lines[0]->setText("b");
        lines[1]->setText("x");
        look();
        for (QPushButton* const each : dialog->findChildren<QPushButton*>())
            if (each->text() == "Replace &all")
                each->click();
        look();
        dialog->close();
    });
    hand.start(20);
    for (const char* const line : {"textedit", "last"}) {
        type(line);
        key(Qt::Key_Return);
    }
    ASSERT_TRUE(IPEIsActive());
    QTest::keyClick(&canvas(), Qt::Key_H, Qt::ControlModifier);
    program.turn();
    // One look before the replacing and one after it. Exactly one button of the window may be
    // called "Undo" for this, or there would be more than two entries.
    EXPECT_EQ(isOffered, (std::vector{false, true}));
    key(Qt::Key_Return);
    key(Qt::Key_Escape);
    program.window.activateWindow(); // nobody does that here when a dialog goes
    QApplication::processEvents();
}

TEST_F(Window, LeavesIndentsOfSelectedParagraphsAloneWhenOnlyTheirAlignmentChanges)
{
    const TextDialogs dialogs(program.window);
    // The text has two paragraphs, "one" and "two". Of the four backslashes before the P, two are
    // left after C++ and one after the list program, which makes the paragraph break of MTEXT.
    for (const char* const line :
         {"ipemode", "1",
          "(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) (40 . 0.5) "
          "(41 . 8) (71 . 1) (1 . \"one\\\\Ptwo\")))",
          "textedit", "last"}) {
        type(line);
        key(Qt::Key_Return);
    }
    ASSERT_TRUE(IPEIsActive());
    TextEditor& text = *ZrEdInplaceTextEditor::current()->engine();
    text.moveTo(0, false);
    // Only the first paragraph gets an indent. With both of them selected, the dialog stands for
    // two different values, and a value that nobody touched must not be written to either.
    text.changeParagraphs([](zr::ParagraphForm& form) { form.leftIndent = 1.0 / 3; });
    text.select_all();
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QDialog* const dialog = program.window.findChild<QDialog*>();
        if (!dialog)
            return;
        hand.stop();
        // The alignment is the one thing that is changed on purpose. The field for tabs gets a
        // wrong entry first, which must keep the dialog open, and is then emptied again.
        dialog->findChild<QComboBox*>()->setCurrentIndex(zr::ParagraphForm::Right);
        QLineEdit* const tabs = dialog->findChildren<QLineEdit*>().back();
        tabs->setText("5;x");
        QPushButton* const ok = dialog->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
        ok->click();
        EXPECT_TRUE(dialog->isVisible()) << "x is no place for a tab";
        tabs->clear();
        ok->click();
    });
    hand.start(20);
    ZrEdInplaceTextEditor::current()->invokeParagraphDialog();
    program.turn();
    // Place 0 lies in "one". The break is at place 3 and "two" begins at 4, so place 5 lies in the
    // second paragraph.
    const auto formAt = [&](int place) {
        text.moveTo(place, false);
        return text.paragraph();
    };
    EXPECT_EQ(formAt(0).alignment, zr::ParagraphForm::Right);
    EXPECT_NEAR(formAt(0).leftIndent, 1.0 / 3, 1e-5); // the dialog shows it rounded
    EXPECT_EQ(formAt(5).alignment, zr::ParagraphForm::Right);
    EXPECT_EQ(formAt(5).leftIndent, 0);
    ZrEdInplaceTextEditor::current()->close(ZrDbTextEditor::kExitSave);
    program.turn();
    key(Qt::Key_Escape);             // the command would take another text
    program.window.activateWindow(); // nobody does that here when a dialog goes
    QApplication::processEvents();
}

TEST_F(Window, TakesTextsThatAreDroppedOnIt)
{
    QMimeData words;
    words.setText("Rooms");
    // A widget has to accept the entering before a drop counts, so both events are sent, in this
    // order and with the same data.
    QDragEnterEvent comes({300, 200}, Qt::CopyAction, &words, Qt::LeftButton, {});
    QApplication::sendEvent(&canvas(), &comes);
    QDropEvent falls({300, 200}, Qt::CopyAction, &words, Qt::LeftButton, {});
    QApplication::sendEvent(&canvas(), &falls);
    program.turn();
    bool isThere = false;
    ZrDbQuickSpaceIterator objects;
    objects.setSpace(program.host.windows().activeDocument()->database()->modelSpaceId());
    // Walks over all objects of the model space until there is no current one. A new drawing has
    // no texts, so one that is found came from the drop.
    for (; objects.currentStub(); objects.nextStub())
        isThere |= objects.impEntity()->isKindOf(ZrDbMText::desc());
    EXPECT_TRUE(isThere);
    key(Qt::Key_Escape); // it was picked
}

TEST_F(Window, GivesTheDrawingItsSize)
{
    struct : ZrEditorReactor {
        std::string heard;
        void mainFrameMovedOrResized(long long, bool hasMoved) override
        {
            heard += hasMoved ? "moved " : "frame ";
        }
        void docFrameMovedOrResized(long long, bool) override { heard += "drawing "; }
    } module;
    // The editor keeps a pointer to this local object, so it has to be removed again before the
    // test ends.
    ZrEditorImp::zrEditorObj()->addReactor(&module);
    // The size and the place are changed one after the other, with the events worked off in
    // between, so that each is told on its own.
    program.window.resize(700, 500);
    QApplication::processEvents();
    program.window.move(program.window.pos() + QPoint(10, 10));
    QApplication::processEvents();
    program.turn();
    ZrEditorImp::zrEditorObj()->removeReactor(&module);
    for (const char* const part : {"frame ", "drawing ", "moved "})
        EXPECT_NE(module.heard.find(part), std::string::npos) << module.heard;
    // The core has a size of its own for the drawing. It must have followed the canvas and not the
    // whole window.
    const DrawingWindow& drawing = program.host.windows().window(1);
    program.host.windows().picture(); // brings it up to date
    EXPECT_EQ(QSize(drawing.width(), drawing.height()), program.window.canvasSize());
}

// The bar over the drawing: what is chosen there holds, and the keys go back to the drawing.
TEST_F(Window, OffersHowHatchesLook)
{
    type("hatch");
    key(Qt::Key_Return);
    auto* const scale = field<QLineEdit>("Scale");
    ASSERT_TRUE(scale);
    // The keys go to the field itself and not to the canvas. Selecting all first makes 2.5 replace
    // the number that stands there.
    scale->setFocus();
    scale->selectAll();
    QTest::keyClicks(scale, "2.5");
    QTest::keyClick(scale, Qt::Key_Return);
    program.turn();
    EXPECT_EQ(getSysVarReal(L"HPSCALE"), 2.5);
    EXPECT_TRUE(canvas().hasFocus());
    key(Qt::Key_Escape);
    EXPECT_FALSE(field<QLineEdit>("Scale"));

    type("gradient");
    key(Qt::Key_Return);
    // The list is kept in a variable because shapes is an iterator into it. The wanted box has no
    // label to go by, so it is known by its nine entries with pictures.
    const auto lists = program.window.findChildren<QComboBox*>();
    const auto shapes = std::ranges::find_if(
        lists, [](const QComboBox* list) { return list->count() == 9 && !list->itemIcon(0).isNull(); });
    ASSERT_NE(shapes, lists.end());
    const auto pictureAt = [&](int i) { return (*shapes)->itemIcon(i).pixmap(24).toImage(); };
    // In a picture 24 pixels wide, columns 2 and 21 lie equally far from both edges. A gradient
    // that runs from side to side differs there, while one that runs from the middle is the same.
    EXPECT_NE(pictureAt(0).pixel(2, 12), pictureAt(0).pixel(21, 12)) << "from the left to the right";
    EXPECT_EQ(pictureAt(1).pixel(2, 12), pictureAt(1).pixel(21, 12)) << "from the middle to both sides";
    key(Qt::Key_Escape);
}

TEST_F(Window, ChangesTheLayerOfWhatIsPicked)
{
    type("-layer n walls");
    // The first Enter ends the name of the new layer, the second the command.
    key(Qt::Key_Return);
    key(Qt::Key_Return);
    auto* const layers = field<QComboBox>("Layer");
    ASSERT_TRUE(layers);
    EXPECT_EQ(layers->currentText(), "0");
    type("circle 4,4 2 ");
    type("(sssetfirst nil (ssget \"L\"))");
    key(Qt::Key_Return);
    // The list is opened and closed so that it holds the present layers, "0" and "walls". The
    // signal below then chooses the second one, as a click would.
    layers->showPopup();
    ASSERT_EQ(layers->count(), 2);
    layers->hidePopup();
    program.window.activateWindow(); // no desktop does it here
    layers->activated(1);
    program.turn();
    const ZrDbObjectId circle = zrdbSpaceOf(curDwg->modelSpaceId())->first();
    // While something is picked, the box is about those objects: the circle changes its layer, and
    // the current layer stays "0". Once nothing is picked, the box shows the current layer again.
    EXPECT_EQ(zr::toUtf8(ZrDbObjectPointer<ZrDbEntity>(circle)->layer()), "walls");
    EXPECT_EQ(zr::toUtf8(getSysVarString(L"CLAYER")), "0") << "new objects go where they went";
    key(Qt::Key_Escape);
    EXPECT_EQ(layers->currentText(), "0");
}

// Two fingers move the picture, and a pinch zooms it, as they do elsewhere.
TEST_F(Window, FollowsFingersOnATrackpad)
{
    const QPointingDevice trackpad("trackpad", 1, QInputDevice::DeviceType::TouchPad,
                                   QPointingDevice::PointerType::Finger, QInputDevice::Capability::Scroll, 5,
                                   0);
    const QPointF middle(300, 300);
    type("zoom");
    key(Qt::Key_Return);
    type("2");
    key(Qt::Key_Return);
    // Gives the centre of the view in the coordinates of the drawing, where y grows upwards.
    const auto corner = [&] {
        resbuf centre{};
        zredGetVar(L"VIEWCTR", &centre);
        return QPointF(centre.value.pointValue[0], centre.value.pointValue[1]);
    };
    const QPointF before = corner();
    const double size = getSysVarReal(L"VIEWSIZE");
    // The event has distances in pixels and names a trackpad as its device, which tells it from
    // the wheel of a mouse. Fingers that move down pull the picture down, so the centre of the
    // view comes to lie higher, and the size must stay exactly the same.
    QWheelEvent down(middle, canvas().mapToGlobal(middle), {0, 40}, {0, 40}, Qt::NoButton, Qt::NoModifier,
                     Qt::ScrollUpdate, false, Qt::MouseEventNotSynthesized, &trackpad);
    QApplication::sendEvent(&canvas(), &down);
    program.turn();
    EXPECT_GT(corner().y(), before.y()) << "the picture follows the fingers down";
    EXPECT_EQ(getSysVarReal(L"VIEWSIZE"), size);
    // A positive value means that the fingers move apart. The view then shows a smaller part of
    // the drawing, so its height shrinks.
    QNativeGestureEvent apart(Qt::ZoomNativeGesture, &trackpad, 2, middle, middle, middle, 0.2, {});
    QApplication::sendEvent(&canvas(), &apart);
    program.turn();
    EXPECT_LT(getSysVarReal(L"VIEWSIZE"), size);
}

// With TOUCHINPUTMODE 2 one draws and selects, two move and zoom; else one is the mouse.
TEST_F(Window, FollowsFingersOnTheScreen)
{
    QPointingDevice* const screen = QTest::createTouchDevice();
    // Each call returns a temporary that sends its event when the statement ends. So every
    // statement is one event, with both fingers in it.
    const auto touch = [&] { return QTest::touchEvent(&canvas(), screen); };
    const auto number = [](const wchar_t* name) { return getSysVarReal(name); };
    const double size = number(L"VIEWSIZE");
    const auto spread = [&] {
        // The distance between the fingers grows from 100 to 200 pixels while the first one rests.
        // Twice as far apart means half the height of the view, which is checked to within a tenth
        // of that half.
        touch().press(0, {300, 300}).press(1, {400, 300});
        for (const int x : {420, 460, 500})
            touch().move(0, {300, 300}).move(1, {x, 300});
        touch().release(0, {300, 300}).release(1, {500, 300});
        program.turn();
    };
    spread();
    EXPECT_EQ(number(L"VIEWSIZE"), size);
    setSysVarInt(L"TOUCHINPUTMODE", 2);
    spread();
    EXPECT_NEAR(number(L"VIEWSIZE"), size / 2, size / 20);

    type("circle 5,3 1");
    key(Qt::Key_Return);
    type("zoom e");
    key(Qt::Key_Return);
    // After zooming to the extents, the circle touches the upper edge of the view in its middle. A
    // tap three pixels below the edge therefore hits it, and has to pick it in both modes.
    const QPoint top(canvas().width() / 2, 3);
    for (const int mode : {2, 0}) {
        setSysVarInt(L"TOUCHINPUTMODE", mode);
        touch().press(0, top);
        touch().release(0, top);
        program.turn();
        EXPECT_EQ(documentSelections()->picked.count(), 1) << mode;
        key(Qt::Key_Escape);
    }
}

// New sheets ask for their paper unasked: who types on means the drawing.
TEST_F(Window, TakesWhatIsTypedOverThePageSetupInItsTurn)
{
    const Dialogs dialogs(program.window);
    const std::size_t before = lines().size();
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        if (QWidget* const dialog = QApplication::activeModalWidget()) {
            hand.stop();
            QTest::keyClick(dialog, 'l');
            QTest::keyClicks(&canvas(), "ine 1,1 2,2  "); // which waits already
        }
    });
    hand.start(20);
    type("pagesetup  ");
    EXPECT_EQ(lines().size(), before + 1);
    program.window.activateWindow();
    QApplication::processEvents();
}

TEST_F(Window, SetsUpNoSheetInTheMiddleOfAListProgram)
{
    const Dialogs dialogs(program.window);
    // Going to a sheet for the first time would ask for its page setup. Here a program is running
    // that needs the next answer itself, so the typed "Plan" must reach getstring and no dialog
    // may come up.
    type("(progn (setvar \"CTAB\" \"Layout1\") (setvar \"USERS1\" (getstring \"Title: \")))");
    key(Qt::Key_Return);
    type("Plan");
    key(Qt::Key_Return);
    EXPECT_EQ(getSysVarString(L"USERS1"), L"Plan") << "it asks the user";
}

TEST_F(Window, MakesHatchesByTheirDialog)
{
    // The second argument is always null and only tells the kind of widget that is wanted. It is
    // enough that the text contains the words that are looked for.
    const auto named = [](const QWidget& dialog, auto* kind, const char* text) {
        for (auto* const each : dialog.findChildren<std::remove_pointer_t<decltype(kind)>*>())
            if (each->text().remove('&').contains(text))
                return each;
        return static_cast<decltype(kind)>(nullptr);
    };
    // What is done each time that the dialog is there.
    int times = 0;
    // Unlike in other tests, the timer isn't stopped, because the dialog comes twice. The first
    // time it is left to pick an area, for which 5,4 and the empty line are the answers; then it
    // comes back and is accepted.
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QWidget* const dialog = QApplication::activeModalWidget();
        if (!dialog)
            return;
        QComboBox* const fill = dialog->findChildren<QComboBox*>().front();
        fill->setCurrentIndex(fill->findText("Gradient"));
        named(*dialog, static_cast<QCheckBox*>(nullptr), "One color")->setChecked(true);
        const char* const button = ++times == 1 ? "Pick areas..." : "OK";
        named(*dialog, static_cast<QPushButton*>(nullptr), button)->click();
    });
    hand.start(20);
    HatchDialogs dialogs(program.window);
    for (const char* const line : {"circle 5,4 3", "hpdlgmode 1", "hatch", "5,4", ""}) {
        type(line);
        key(Qt::Key_Return);
    }
    EXPECT_EQ(times, 2);
    const ZrDbDatabase& drawing = *program.host.windows().activeDocument()->database();
    const ZrDbObjectPointer<ZrDbHatch> hatch(zrdbSpaceOf(drawing.modelSpaceId())->last(true));
    ASSERT_TRUE(hatch);
    EXPECT_TRUE(hatch->isGradient());
    EXPECT_TRUE(hatch->gradientOneColorMode());
    program.window.activateWindow(); // nobody does that here when a dialog goes
    QApplication::processEvents();
}

TEST_F(Window, ShowsALoftWhileItsSettingsChange)
{
    const Dialogs dialogs(program.window);
    int times = 0;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        // The picture is taken before anything is changed, so a difference afterwards can only
        // come from the preview that is drawn while the dialog is still open.
        const QImage before = canvas().grab().toImage();
        auto* const normals = dialog->findChild<QComboBox*>();
        EXPECT_EQ(normals->currentIndex(), 1) << "what was cancelled is forgotten";
        normals->setCurrentText("Draft angles");
        dialog->findChild<QDoubleSpinBox*>()->setValue(30); // at the start
        EXPECT_NE(canvas().grab().toImage(), before);
        // The first time the dialog is cancelled and the second time it is accepted. As both find
        // the same entry chosen at first, the change that was cancelled has left no trace.
        ++times == 1 ? dialog->reject() : dialog->accept();
    });
    hand.start(20);
    // Two circles of radius 2 lie five units above each other, and the view is taken from the
    // front, so a change of the sides can be seen. "settings" is answered twice to get the dialog
    // twice.
    for (const char* const line :
         {"circle 0,0 2", "circle 0,0,5 2", "-vpoint 0,-1,0", "loft", "all", "", "settings", "settings"}) {
        type(line);
        key(Qt::Key_Return);
    }
    EXPECT_EQ(times, 2);
    EXPECT_EQ(getSysVarInt(L"LOFTNORMALS"), 6);
    const ZrDbDatabase& drawing = *program.host.windows().activeDocument()->database();
    const ZrDbObjectPointer<ZrDb3dSolid> solid(zrdbSpaceOf(drawing.modelSpaceId())->last(true));
    ASSERT_TRUE(solid);
    // With straight sides the solid would reach to x = 2, the radius. An angle at the start makes
    // it wider than both circles.
    EXPECT_GT(solid->shape()->box().maxPoint().x, 2.1) << "it spreads behind its start";
    program.window.activateWindow();
    QApplication::processEvents();
}

// The dialog takes "House v1.2" for a whole name, and the program ends it in ".dwg".
TEST_F(Window, AsksBeforeItReplacesADrawingWhoseEndingNobodyTyped)
{
    const TemporaryFolder folder;
    const auto drawing = folder / "House v1.2.dwg";
    // The file isn't a drawing but three bytes of text, so its size tells at the end whether it
    // was replaced.
    std::ofstream(drawing) << "old";
    const Dialogs dialogs(program.window);
    int names = 0, questions = 0;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
        // A message box is a dialog too, so it has to be recognized first; otherwise the code
        // below would take it for the one that asks for the name.
        if (auto* const question = dynamic_cast<QMessageBox*>(dialog)) {
            ++questions;
            question->button(QMessageBox::No)->click();
        } else if (dialog && ++names == 1) {
            // The name is given without ".dwg". A check of the typed name alone finds no such
            // file, so the question must be about the name after the ending has been added. After
            // "No" the dialog comes back, and is then refused.
            dialog->findChild<QLineEdit*>()->setText(
                QString::fromStdString((folder / "House v1.2").string()));
            dialog->accept();
        } else if (dialog) {
            dialog->reject();
        }
    });
    hand.start(20);
    setSysVarInt(L"FILEDIA", 1);
    type("saveas");
    key(Qt::Key_Return);
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(names, 2) << "another name may be given";
    EXPECT_EQ(std::filesystem::file_size(drawing), 3u);
    program.window.activateWindow();
    QApplication::processEvents();
}

// Who types N and Enter, as at the prompt, doesn't want it to be saved. Who types the next command ahead
// does. What is no answer does nothing.
TEST_F(Window, ThrowsChangesAwayOnlyWhereThatIsAnswered)
{
    const TemporaryFolder folder;
    const Dialogs dialogs(program.window);
    QString answer;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        // The letters and Enter go to the question itself. The timer keeps running while CLOSE is
        // worked off and is stopped after it, so it can't answer anything that belongs to the next
        // case.
        if (auto* const question = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            QTest::keyClicks(question, answer);
            QTest::keyClick(question, Qt::Key_Return);
        }
    });
    const auto enter = [&](const std::string& line) {
        type(line.c_str());
        key(Qt::Key_Return);
    };
    setSysVarInt(L"FILEDIA", 0);
    int number = 0;
    const struct {
        const char* typed;
        bool isSaved, staysOpen;
    } cases[] = {{"n", false, false},   {"no", false, false},     {"m\bn", false, false},
                 {"nn", false, false},  {"disc", false, false},   {"sn", false, true},
                 {"di", false, true},   {"canc", false, true},    {"xyz", false, true},
                 {"sav", true, false},  {"ny", true, false},      {"new", true, false},
                 {"open", true, false}, {"pickadd", true, false}, {"", true, false}};
    for (const auto& [typed, isSaved, staysOpen] : cases) {
        // The number gives each case a file of its own, so that saving never meets the file of the
        // case before.
        const std::string drawing = (folder / ("plan" + std::to_string(++number) + ".dwg")).string();
        const auto saved = beginChangedDrawing(drawing);
        answer = typed;
        // Counted after the new drawing has been made and before it is closed, so an equal count
        // later means that it has stayed open.
        const int open = zrDocManagerPtr()->documentCount();
        hand.start(20);
        enter("close");
        hand.stop();
        EXPECT_EQ(std::filesystem::last_write_time(drawing) != saved, isSaved) << typed;
        EXPECT_EQ(zrDocManagerPtr()->documentCount() == open, staysOpen) << typed;
    }
    setSysVarInt(L"FILEDIA", 1);
    program.window.activateWindow();
    QApplication::processEvents();
}

// The command line, which tells it, closes with the drawing.
TEST_F(Window, AsksBeforeSolidsAreLeftBehindInAnExchangeFile)
{
    const TemporaryFolder folder;
    const Dialogs dialogs(program.window);
    setSysVarInt(L"FILEDIA", 0);
    const std::string file = folder / "old.dxf";
    const auto enter = [&](const std::initializer_list<std::string>& lines) {
        for (const std::string& line : lines) {
            type(line.c_str());
            key(Qt::Key_Return);
        }
    };
    // A point is written to an R12 file, and the file is opened again. The drawing now belongs to
    // a file of that format, and the sphere that is added next can't be kept in it.
    enter({"new", "", "point", "1,1", "dxfout", file, "v", "r12", "", "open", file});
    QStringList asked;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        if (auto* const box = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            asked << box->text();
            // Enter accepts the first question, whether to save. The second one warns about the
            // loss, and Escape refuses that, so the drawing must neither be closed nor lost.
            QTest::keyClick(box, asked.size() == 1 ? Qt::Key_Return : Qt::Key_Escape);
        }
    });
    hand.start(20);
    const int open = zrDocManagerPtr()->documentCount();
    enter({"sphere", "2,2", "0.5", "close"});
    hand.stop();
    ASSERT_EQ(asked.size(), 2);
    EXPECT_TRUE(asked[1].contains("lacks solids"));
    EXPECT_EQ(zrDocManagerPtr()->documentCount(), open) << "it stays until that is settled";
    setSysVarInt(L"FILEDIA", 1);
    program.window.activateWindow();
    QApplication::processEvents();
}

// It has come before there is a dialog.
TEST_F(Window, HandsDialogsWhatIsTypedInOneGoWithTheirCommand)
{
    const Dialogs dialogs(program.window);
    QString name;
    int glances = 0;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        constexpr int most = 100;
        auto* const dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
        // A dialog without such a field gives null here, and it is then simply refused without
        // changing the name.
        auto* const field = dialog ? dialog->findChild<QLineEdit*>() : nullptr;
        // Until then the field may be empty, or tell the folder.
        if (field && field->text() != "house 1" && ++glances < most)
            return;
        name = field ? field->text() : name;
        if (dialog)
            dialog->reject();
    });
    setSysVarInt(L"FILEDIA", 1);
    closeDrawing();
    hand.start(20);
    // No Enter is typed: the blank behind "open" starts the command, and "house 1" comes in before
    // its dialog exists. These letters must be kept and end up in the field for the name, with the
    // blank in them.
    QTest::keyClicks(recentDrawings(), "open house 1");
    program.sleep([&] { return !name.isEmpty() || glances > 0; });
    EXPECT_EQ(name, "house 1");
    hand.stop();
    SetUp();
    // The other way round: a value that follows its command at once is a full answer, so the color
    // is set although dialogs are served.
    QTest::keyClicks(&canvas(), "color 3");
    key(Qt::Key_Return);
    EXPECT_EQ(getSysVarString(L"CECOLOR"), L"3");
    program.window.activateWindow();
    QApplication::processEvents();
}

// Where a number stands already, a hand begins with Ctrl+A.
TEST_F(Window, TakesTheColorThatIsTypedBehindCtrlA)
{
    const Dialogs dialogs(program.window);
    bool isTyped = false;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QWidget* const shown = QApplication::activeModalWidget();
        // exchange() returns the old value, so the first look at the dialog types and each later
        // one presses Escape. A color that was refused then ends in a failed check and not in a
        // test that hangs.
        if (shown && std::exchange(isTyped, true)) // refused
            QTest::keyClick(shown, Qt::Key_Escape);
        else if (shown) {
            QKeyEvent selectAll(QEvent::KeyPress, Qt::Key_A, Qt::ControlModifier, "\x01"); // as keyboards do
            QApplication::sendEvent(shown->focusWidget(), &selectAll);
            // The widget that has the focus is asked for anew before each key, since a key may
            // move the focus. Both digits must arrive after the selecting: if the second one
            // replaced the first, the color would be 0 and not 30.
            QTest::keyClicks(shown->focusWidget(), "3");
            QTest::keyClicks(shown->focusWidget(), "0");
            QTest::keyClick(shown->focusWidget(), Qt::Key_Return);
        }
    });
    hand.start(20);
    type("color");
    key(Qt::Key_Return);
    hand.stop();
    EXPECT_EQ(getSysVarString(L"CECOLOR"), L"30");
    program.window.activateWindow();
    QApplication::processEvents();
}

// A class of sixty drawings was asked about sixty times.
TEST_F(Window, AsksOnceForAllThatClose)
{
    const TemporaryFolder folder;
    const Dialogs dialogs(program.window);
    for (const auto wanted : {QMessageBox::NoToAll, QMessageBox::SaveAll}) {
        // Set in each pass, because SetUp() at the end of the pass restores the usual settings.
        setSysVarInt(L"FILEDIA", 0);
        const std::string names[] = {folder / "a.dwg", folder / "b.dwg", folder / "c.dwg", folder / "d.dwg"};
        std::vector<std::filesystem::file_time_type> saved;
        for (const std::string& name : names) {
            // The second pass uses the same names, and saving over a file that exists would raise
            // a question.
            std::filesystem::remove(name);
            saved.push_back(beginChangedDrawing(name));
        }
        QStringList questions;
        QTimer hand;
        QObject::connect(&hand, &QTimer::timeout, [&] {
            auto* const question = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget());
            if (!question)
                return;
            // The timer may see the same question more than once, so equal texts are counted once.
            if (!questions.contains(question->text()))
                questions << question->text();
            // The button for all is missing in a question about a single drawing. That one is
            // answered with Discard, and the next question then offers the wanted button.
            QAbstractButton* const all = question->button(wanted);
            (all ? all : question->button(QMessageBox::Discard))->click();
        });
        hand.start(20);
        type("closeall");
        key(Qt::Key_Return);
        EXPECT_TRUE(comesWhileTheCoreSleeps([this] { return program.host.windows().count() == 0; }));
        hand.stop();
        EXPECT_EQ(questions.size(), 2); // the first one may be about a single drawing
        int changed = 0;
        for (std::size_t i = 0; i < std::size(names); ++i)
            changed += std::filesystem::last_write_time(names[i]) != saved[i];
        // Of the four drawings the first is discarded by its own question. So SaveAll writes the
        // other three, and NoToAll none.
        EXPECT_EQ(changed, wanted == QMessageBox::SaveAll ? 3 : 0);
        SetUp();
    }
}

// The N before the second Enter came between both questions.
TEST_F(Window, SavesNoDrawingByAnEnterThatWasMeantForTheOneBefore)
{
    const TemporaryFolder folder;
    const Dialogs dialogs(program.window);
    setSysVarInt(L"FILEDIA", 0);
    const std::string drawings[] = {folder / "a.dwg", folder / "b.dwg"};
    std::vector<std::filesystem::file_time_type> saved;
    for (const std::string& drawing : drawings)
        saved.push_back(beginChangedDrawing(drawing));
    QString asked;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const question = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget());
        if (!question)
            return;
        // When the text differs from that of the look before, a new question has come, and it
        // first gets an Enter alone. This must not count as "save". At the next look the text is
        // the same, so n and Enter follow and the second drawing is thrown away too.
        const bool isSecond = !asked.isEmpty() && question->text() != asked;
        asked = question->text();
        if (!isSecond)
            QTest::keyClicks(question, "n");
        QTest::keyClick(question, Qt::Key_Return);
    });
    hand.start(20);
    type("closeall");
    key(Qt::Key_Return);
    EXPECT_TRUE(comesWhileTheCoreSleeps([this] { return program.host.windows().count() == 0; }));
    hand.stop();
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(std::filesystem::last_write_time(drawings[i]), saved[i]);
    setSysVarInt(L"FILEDIA", 1);
}

// A letter alone would press what the first one of a command typed ahead means.
TEST_F(Window, QuestionsAreAnsweredByLettersAndEnter)
{
    // Numbers of its own for the three answers, so that they can't be mixed up with the ready-made
    // ones of UiButton.
    enum { Saves = 1001, Discards, Continues };
    QString answer;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const box = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget());
        if (!box)
            return;
        QTest::keyClicks(box, answer);
        // Looked at between the letters and Enter: until Enter comes, the letters may at most
        // choose a button and must not press it.
        for (const QAbstractButton* const each : box->buttons())
            EXPECT_FALSE(each->isDown()) << "pressed by a letter alone";
        QTest::keyClick(box, Qt::Key_Return);
    });
    hand.start(20);
    // "d" and "discard" fit one button, and with "x\bd" the x is taken back first. "dist" stops
    // fitting "Discard" at its fourth letter, so it counts as a command typed ahead, and the first
    // button is taken.
    for (const auto& [typed, chosen] : {std::pair("", Saves),
                                        {"dist", Saves},
                                        {"d", Discards},
                                        {"discard", Discards},
                                        {"x\bd", Discards},
                                        {"dc", Continues}}) {
        UiQuestion question{};
        question.text = L"The text has changed.";
        question.buttons = {{Saves, L"Save changes", true},
                            {Discards, L"Discard changes", true},
                            {Continues, L"Continue editing", true}};
        answer = typed;
        // ask() is called from the test and not from the core. It returns when the box is closed,
        // and the timer presses the keys meanwhile.
        EXPECT_EQ(program.questions.ask(question), chosen) << typed;
    }
    program.window.activateWindow();
    QApplication::processEvents();
}

// What is typed on behind (load …) or (alert …) had refused the program, and put the message away.
TEST_F(Window, QuestionsAndMessagesStayUntilTheyAreRead)
{
    int turns = 0;
    QString typedOn;
    QTimer hand;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const box = dynamic_cast<QMessageBox*>(QApplication::activeModalWidget());
        if (!box)
            return;
        // The first look comes 20 ms after the box has opened, sooner than anybody could read it.
        // From then on the timer takes 1.2 seconds, so the next answer counts as one that was
        // given after reading.
        hand.setInterval(1200);
        QTest::keyClicks(box, ++turns == 1 ? typedOn : box->buttons().size() > 1 ? "y" : "");
        QTest::keyClick(box->focusWidget(), Qt::Key_Return);
    });
    const UiQuestion::Button yes{UiButton::Yes, L"Yes", true}, no{UiButton::No, L"No", true},
        ok{UiButton::Ok, L"OK", true};
    const struct {
        std::vector<UiQuestion::Button> buttons;
        const char* typedOn;
        // This is how many rounds of typing the box needs. "layer" and Enter at once must leave it
        // open, and the answer in the second round closes it. A plain y fits the question and is
        // accepted at once.
        int turns;
    } cases[] = {{{yes, no}, "layer", 2},
                 {{ok}, "layer", 2},
                 {{ok}, "o", 2},
                 {{yes, no}, "y", 1}}; // he knows the question
    for (const auto& [buttons, typed, expected] : cases) {
        turns = 0;
        typedOn = typed;
        hand.start(20);
        UiQuestion question{};
        question.text = L"Load it all the same?";
        question.buttons = buttons;
        // The answer for a box that is put away is the last button. For Yes and No that differs
        // from the first one, which is expected, so a question that was closed by the early keys
        // would be noticed.
        question.unanswered = buttons.back().id;
        EXPECT_EQ(program.questions.ask(question), buttons.front().id);
        EXPECT_EQ(turns, expected) << buttons.size() << typed;
    }
    program.window.activateWindow();
    QApplication::processEvents();
}

TEST_F(Window, WritesNoExchangeFileBehindAnEscapedQuestion)
{
    const TemporaryFolder folder;
    const Dialogs dialogs(program.window);
    const std::string file = folder / "part.dxf";
    QTimer hand;
    int questions = 0;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        QWidget* const dialog = QApplication::activeModalWidget();
        // The question is recognized before the dialog for the name, as both are dialogs. The name
        // is typed and confirmed, and the question that follows is refused with Escape.
        if (dynamic_cast<QMessageBox*>(dialog)) {
            ++questions;
            QTest::keyClick(dialog, Qt::Key_Escape);
        } else if (dialog) {
            dialog->findChild<QLineEdit*>()->setText(file.c_str());
            QTest::keyClick(dialog->findChild<QLineEdit*>(), Qt::Key_Return);
        }
    });
    // The line is picked before the command starts; the two last answers end the selecting.
    for (const char* const line : {"line", "0,0", "5,5", "", "select", "all", ""}) {
        type(line);
        key(Qt::Key_Return);
    }
    hand.start(1200); // the question has been read
    type("dxfout");
    key(Qt::Key_Return);
    hand.stop();
    EXPECT_EQ(questions, 1);
    EXPECT_FALSE(std::filesystem::exists(file));
    key(Qt::Key_Escape);
    program.window.activateWindow();
    QApplication::processEvents();
}

TEST(Tabs, TellDrawingsOfEqualNamesApart)
{
    // Equal names get the folder they lie in, while "hut" is alone and stays as it is. The last
    // plan has no folder at all, so nothing can be added to it.
    EXPECT_EQ(
        toldApart({"plan", "plan", "hut", "plan"}, {"/a/one/plan", "/a/two/plan", "/a/one/hut", "plan"}),
        QStringList({"plan – one", "plan – two", "hut", "plan"}));
    // Both of the first two lie in a folder x, which doesn't tell them apart, so the folder above
    // it is added. The third lies at the root and shows that.
    EXPECT_EQ(toldApart({"plan", "plan", "plan"}, {"/one/x/plan", "/two/x/plan", "/plan"}),
              QStringList({"plan – one/x", "plan – two/x", "plan – /"}));
}

TEST_F(Window, ShowsWhichVariablesAreWatched)
{
    const Dialogs dialogs(program.window);
    setSysVarInt(L"PICKADD", 1);
    QTimer hand;
    int times = 0;
    QObject::connect(&hand, &QTimer::timeout, [&] {
        auto* const dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
        // The work is done at the first look. Later ones only count, so the check for exactly one
        // at the end also shows that accepting closed the dialog at once.
        if (!dialog || ++times > 1)
            return;
        auto* const table = dialog->findChild<QTableWidget*>();
        // Finds the row by the name of the variable every time, since adding one may move the
        // rows. Column 1 holds the value that is wanted and column 2 the one that is set now.
        const auto cell = [&](const char* variable, int column) {
            return table->item(table->findItems(variable, Qt::MatchExactly).value(0)->row(), column);
        };
        EXPECT_EQ(cell("PICKADD", 2)->text(), "1");
        // A value that the variable can't take must be put back to the one before, here 2.
        cell("PICKADD", 1)->setText("many"); // it can't be
        EXPECT_EQ(cell("PICKADD", 1)->text(), "2");
        cell("PICKADD", 1)->setText("3");
        auto* const others = dialog->findChild<QComboBox*>();
        others->setCurrentText("PICKBOX");
        // PICKBOX joins the table first, and then all watched variables are set to what is wanted.
        // That brings PICKADD from 1 to 3, which the table shows and the variable still has after
        // the dialog.
        for (const char* const text : {"Add", "Reset all"})
            for (auto* const button : dialog->findChildren<QPushButton*>())
                if (button->text().remove('&') == text)
                    button->click();
        EXPECT_EQ(cell("PICKADD", 2)->text(), "3");
        EXPECT_EQ(table->findItems("PICKBOX", Qt::MatchExactly).size(), 1);
        dialog->accept();
    });
    hand.start(20);
    program.window.activateWindow(); // a dialog of the test before may still have the keys
    QApplication::processEvents();
    type("sysvarmonitor");
    key(Qt::Key_Return);
    ASSERT_EQ(times, 1);
    EXPECT_EQ(getSysVarInt(L"PICKADD"), 3);
    EXPECT_TRUE(ZrEdSysvarMonitorRegister::sysvarMonitor()->isSysvarMonitored(L"PICKBOX"));
    // The register outlives the drawing, so it is taken down here and later tests begin without
    // watched variables.
    ZrEdSysvarMonitorRegister::destroySysvarMonitor();
    program.window.activateWindow();
    QApplication::processEvents();
}

TEST_F(Window, ScrollsTheDrawingWhereTheUserWantsBars)
{
    // The bars are children of the widget around the canvas: the first one runs across, the second
    // one up and down.
    const auto bars = canvas().parentWidget()->findChildren<QScrollBar*>();
    const auto isShown = [](const QScrollBar* bar) { return bar->isVisible(); };
    EXPECT_TRUE(std::ranges::none_of(bars, isShown));
    const auto answer = [&](const char* text) {
        type(text);
        key(Qt::Key_Return);
    };
    answer("(setenv \"Scrollbars\" \"1\")");
    // The view is centred on 50,25 and the line goes from 0,0 to 100,50, so the middle of the view
    // is the middle of the drawing and the bar must stand at half its range.
    for (const char* const each : {"zoom", "c", "50,25", "10", "line", "0,0", "100,50", ""})
        answer(each);
    ASSERT_TRUE(std::ranges::all_of(bars, isShown));
    QScrollBar* const across = bars[0];
    ASSERT_EQ(across->orientation(), Qt::Horizontal);
    EXPECT_NEAR(across->value(), across->maximum() / 2., 2);

    const auto centre = [] { return GetCurVP()->to_pview().centre; };
    const ZrGePoint2d before = centre();
    // At the end of its range the right edge of the view reaches the end of the line: the centre
    // plus half the width must be 100. One step of the other bar moves the view down, so y becomes
    // smaller.
    across->setValue(across->maximum());
    bars[1]->triggerAction(QScrollBar::SliderSingleStepAdd);
    program.turn();
    EXPECT_NEAR(centre().x + GetCurVP()->scale().window.width() / 2, 100, 0.2);
    EXPECT_LT(centre().y, before.y) << "downwards";
    // Both bars were moved without a turn of the core between them, and one undo must take back
    // the two together.
    answer("u");
    EXPECT_NEAR(centre().x, before.x, 1e-6) << "in one step";
    answer("u"); // the line
    answer("u"); // and the view

    ZrApView& view = *program.host.windows().activeDocument()->view();
    const ZrGePoint2d held = centre();
    // Now the bar can still be moved but the view must not follow. The view object has to know the
    // new position all the same, so that a program can read it there and scroll by itself.
    view.setScrollingEnabled(false);
    across->setValue(across->maximum());
    program.turn();
    EXPECT_NEAR(centre().x, held.x, 1e-6) << "a program holds the view";
    EXPECT_EQ(view.horizontalScrollbar()->position, across->value()) << "the bar shows where it is";
    view.setScrollingEnabled(true);

    // The setting belongs to the program and not to the drawing, so it is switched off again
    // before the next test.
    answer("(setenv \"Scrollbars\" \"0\")");
    EXPECT_TRUE(std::ranges::none_of(bars, isShown));
    QApplication::processEvents();
    program.turn(); // the drawing takes the place of the bars
}
