/*
 * Drives the whole program from a test by letting the test and the core take turns, the core on a
 * stack of its own. A user's action goes into the host's driver, then turn() runs the core until
 * it wants more input, so the next line of the test sees a settled state. One core serves all
 * tests of the program: it starts at first use and ends in a global teardown. SetUp() and
 * TearDown() therefore put drawings, expected answers and settings in order around each test.
 */
#include "support/Drafting.h"

#include "host/application.h"
#include "host/drawing_window.h"
#include "host/face.h"
#include "support/core_stack.h"
#include "support/program_settings.h"

#include "application/ZrApApp.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "display/display_services.h"
#include "pal/messages.h"
#include "registry/command_registry.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/system_variables.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <unistd.h>
#include <utility>

namespace
{

constexpr int mostEscapes = 20; // deeper than commands can nest

// The core of this test program, on its own stack.
class RunningCore
{
public:
    static RunningCore& get()
    {
        // Made at the first call, and the constructor already takes the first turn. Code that runs
        // during that turn must use this and not get(), which would enter the unfinished
        // initialisation again.
        static RunningCore core;
        return core;
    }

    // Until the core waits for input that nobody has typed yet.
    void turn()
    {
        // A function run by inCommand() is already on the core's stack. If it called type(), the
        // core would have to wait for itself.
        if (m_stack.isInside())
            throw std::logic_error("this call would wait for input: use inCommand");
        // When live() has returned there is nothing left to resume, which is right only after
        // end() has asked for it.
        if (!m_stack.resume() && !m_isEnding)
            throw std::runtime_error("the core has ended");
    }

    void end()
    {
        // Set before the core resumes: nextInput reads it as soon as its wait is over and answers
        // Turn::End, which lets run() return and live() stop the host.
        m_isEnding = true;
        m_stack.resume();
    }

    struct Person final : Face {
        bool seesPictures() const override { return true; }
    } person; // else no picture is painted until somebody asks for it
    // Person is declared above, as the host is built with it.
    HostApplication host{{}, person};
    std::string said;

private:
    RunningCore() : m_stack([this] { live(); })
    {
        // The process number keeps test programs that run at the same time out of each other's
        // files.
        m_folder = std::filesystem::temp_directory_path() / ("zorv-test-" + std::to_string(getpid()));
        std::filesystem::remove_all(m_folder); // of a test that was killed and had the same number
        for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"})
            setenv(variable, (m_folder / variable).c_str(), 1);
        setenv("FORCECLOSE_LINESMOOTH", "1", 1); // tests count pixels
        setenv("LC_ALL", "en_US.UTF-8", 1);      // and inches
        // Both handlers must be in place before the first turn(), which starts the host: its first
        // lines are kept, and its first wish for input comes back to the test.
        host.lines().onLine = [this](std::wstring_view line, auto) { said += zr::toUtf8(line) + "\n"; };
        host.nextInput = [this] {
            // Runs on the core's stack and hands control back to the test until the next turn().
            m_stack.wait();
            return m_isEnding ? Turn::End : Turn::Fed;
        };
        turn();
        ZrRxVariablesDictionary::setInt16(L"UCS2DDISPLAYSETTING", 0); // only the drawing is in pictures
    }
    ~RunningCore() { std::filesystem::remove_all(m_folder); }

    void live()
    {
        if (!host.start()) {
            host.stop();
            return;
        }
        host.openFirst();
        host.run();
        host.stop();
    }

    std::filesystem::path m_folder;
    bool m_isEnding = false;
    // Declared last and so destroyed first, while the host and the flag that live() uses still
    // exist.
    CoreStack m_stack;
};

bool hasStarted = false;

class EndOfCore final : public testing::Environment
{
    void TearDown() override
    {
        // Without this test, a program whose tests never open a drawing would start a core here
        // just to end it.
        if (hasStarted)
            RunningCore::get().end();
    }
};

[[maybe_unused]] const auto* const endOfCore = testing::AddGlobalTestEnvironment(new EndOfCore);

std::function<void()> commandToRun;

void runTestCommand()
{
    // Emptied before it runs, so a repeated command finds nothing to do.
    const auto function = std::exchange(commandToRun, {});
    if (function)
        function();
}

constexpr const wchar_t* testCommand = L"TESTCOMMAND";

} // namespace

HostApplication& Drafting::host() const
{
    return RunningCore::get().host;
}

// Tests run in any order: none may live on the settings of another.
static const ProgramSettings& usualSettings()
{
    // Made once, by the first SetUp() and before a test body can change a setting; each TearDown()
    // goes back to it.
    static const ProgramSettings settings;
    return settings;
}

void Drafting::SetUp()
{
    if (!std::exchange(hasStarted, true)) {
        newDrawing();
        // close() takes the drawing in front, so the first one must be brought there.
        activate(1);
        close(); // the program's first drawing, which would go when a test opens another
    }
    newDrawing(); // so one stays when a test closes its own
    usualSettings();
    // Drops the lines printed so far, so a test reads only its own.
    said();
}

void Drafting::expect(const wchar_t* id, int button, bool ticksBox)
{
    host().answers().add(id, button, ticksBox);
}

void Drafting::TearDown()
{
    EXPECT_TRUE(host().answers().empty()) << "a question that was expected did not come";
    // Cleared even after a failure, so that neither the closing below nor the next test takes an
    // answer left over.
    host().answers().clear();
    cancel();
    while (documentCount() > 1)
        close();
    usualSettings().restore();
}

void Drafting::type(std::string_view text)
{
    host().driver().type(zr::fromUtf8(text).c_str());
    RunningCore::get().turn();
}

void Drafting::key(int virtualKey, int modifiers)
{
    host().driver().key(virtualKey, modifiers);
    RunningCore::get().turn();
}

void Drafting::cancel()
{
    // The bound keeps a command that ignores Escape from holding up the tests for ever. With no
    // document open, all twenty are sent.
    for (int i = 0; i < mostEscapes && !(document() && document()->isQuiescent()); ++i)
        key(zr::Key::Escape);
}

void Drafting::move(Pixel p)
{
    host().driver().move(p);
    RunningCore::get().turn();
}

void Drafting::click(Pixel p, MouseButton button)
{
    host().driver().click(p, button);
    RunningCore::get().turn();
}

void Drafting::doubleClick(Pixel p)
{
    host().driver().doubleClick(p);
    RunningCore::get().turn();
}

void Drafting::drag(Pixel from, Pixel to, MouseButton button)
{
    host().driver().drag(from, to, button);
    RunningCore::get().turn();
}

void Drafting::press(Pixel p, MouseButton button)
{
    host().driver().press(p, button);
    RunningCore::get().turn();
}

void Drafting::lift(Pixel p, MouseButton button)
{
    host().driver().lift(p, button);
    RunningCore::get().turn();
}

void Drafting::wheel(Pixel p, int notches)
{
    host().driver().wheel(p, notches);
    RunningCore::get().turn();
}

void Drafting::wait(int milliseconds)
{
    host().driver().wait(milliseconds);
    RunningCore::get().turn();
}

std::string Drafting::said()
{
    return std::exchange(RunningCore::get().said, {});
}
bool Drafting::hasSaid(std::string_view text)
{
    return said().find(text) != std::string::npos;
}
std::string Drafting::prompt() const
{
    return zr::toUtf8(host().lines().currentLine());
}

ZrApDocument* Drafting::document() const
{
    return host().windows().activeDocument();
}
ZrDbDatabase* Drafting::database() const
{
    return document() ? document()->database() : nullptr;
}
int Drafting::documentCount() const
{
    return zrDocManagerPtr()->documentCount();
}

void Drafting::inApplication(std::function<void()> function)
{
    host().driver().then([function = std::move(function)] {
        // The callback is a lambda without captures, so the function waits in a static, which is
        // still there if the call comes after this step has returned.
        static std::function<void()> waiting;
        waiting = function;
        ZrApDocManager::beginExecuteInApplicationContext([](void*) { std::exchange(waiting, {})(); },
                                                         nullptr);
    });
    RunningCore::get().turn();
}

void Drafting::newDrawing()
{
    inApplication([] { zrDocManagerPtr()->appContextNewDocument(nullptr); });
}

void Drafting::activate(int number)
{
    host().driver().then([this, number] { host().windows().activate(number); });
    RunningCore::get().turn();
}

void Drafting::close()
{
    inApplication([this] { ZrApDocManager::appContextCloseDocument(document()); });
}

void Drafting::addSheetViewport()
{
    inCommand([&] {
        auto* const viewport = new ZrDbViewport;
        // 4 wide and 3 high around 3,2.5 gives x from 1 to 5 and y from 1 to 4. With 30 units in a
        // height of 3 the scale is 1:10, so 40 units fit across.
        viewport->setCenterPoint({3, 2.5, 0});
        viewport->setWidth(4);
        viewport->setHeight(3);
        viewport->setViewHeight(30);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(database()->paperSpaceId(), ZrDb::kForWrite);
        ASSERT_EQ(sheet->appendZrDbEntity(viewport), Zorv::eOk);
        // Once appended, the viewport belongs to the database: it is closed, not deleted.
        viewport->close();
    });
}

void Drafting::inCommand(std::function<void()> function)
{
    auto* registry = commandRegistry();
    if (!registry->lookupGlobalCmd(testCommand))
        registry->addCommand(L"TESTS", testCommand, testCommand, 0, runTestCommand);
    // Must be set before the typing, which runs it at once. If the function waits for input,
    // type() returns while it is still running, so what it captures by reference must live until
    // it has ended.
    commandToRun = std::move(function);
    type("TESTCOMMAND\n");
}

Imvel::Image Drafting::painted()
{
    constexpr int aMoment = 300;
    wait(aMoment);
    // Nothing here asks for an update, unlike in shownPixel(), so a change that the program failed
    // to paint stays missing.
    return host().windows().window(host().windows().count()).picture();
}

Imvel::Image Drafting::picture()
{
    return host().windows().picture();
}

// The window in front, with all that has changed.
static const DrawingWindow& shownWindow(const DocumentWindows& windows)
{
    zredUpdateDisplay();
    int number = 1;
    // Relies on an open drawing: the search has no other end than finding the active window.
    while (windows.window(number).handle() != windows.activeWindow())
        ++number;
    return windows.window(number);
}

std::uint32_t Drafting::shownPixel(int column, int row)
{
    const DrawingWindow& window = shownWindow(host().windows());
    if (column < 0 || column >= window.width() || row < 0 || row >= window.height())
        return shownPixel(0, 0); // beside it there is as little as in its corner
    // The rows are stored from the top, so row 0 in a window 600 high is read from stored row 599.
    const std::uint32_t pixel = window.pixels()[(window.height() - 1 - row) * window.width() + column];
    // Swaps the outer two colour bytes and drops the highest: 0x00FF8000 becomes 0x000080FF.
    return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
}

int Drafting::pictureHeight()
{
    return shownWindow(host().windows()).height();
}

template <> int Drafting::variable<int>(const wchar_t* name) const
{
    return getSysVarInt(name);
}
template <> double Drafting::variable<double>(const wchar_t* name) const
{
    return getSysVarReal(name);
}

template <> std::string Drafting::variable<std::string>(const wchar_t* name) const
{
    return zr::toUtf8(getSysVarString(name));
}

void Drafting::set(const wchar_t* name, double value)
{
    const bool isWhole = value == static_cast<int>(value);
    // A whole number is tried as an integer first and as a real if that is refused: 2 may go
    // either way, 0.5 only as a real. The value must fit an int, since it is cast in any case.
    EXPECT_TRUE(isWhole ? setSysVarInt(name, static_cast<int>(value)) || setSysVarReal(name, value)
                        : setSysVarReal(name, value));
}
