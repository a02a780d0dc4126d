// zorv-window: the drawing program in a window.
#include "application/host_hooks.h"
#include "application/prompt_hooks.h"
#include "documents/low_memory.h"
#include "files/open_questions.h"
#include "host/arguments.h"
#include "hostui/startup_ui.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"
#include "variables/variable_monitor.h"
#include "window/Dialogs.h"
#include "window/EventLoop.h"
#include "window/HatchDialog.h"
#include "window/MainWindow.h"
#include "window/Questions.h"
#include "window/SystemClipboard.h"
#include "window/TextDialogs.h"
#include "window/WindowStyle.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QIcon>
#include <QScreen>

#include <clocale>
#include <cstdlib>
#include <iostream>
#include <new>

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
// As it was left the last time, as far as this screen has room for it and its frame.
namespace WindowSize
{
constexpr const wchar_t *section = L"Window", *width = L"Width", *height = L"Height", *fills = L"Fills";

void restore(MainWindow& window, const Arguments& arguments)
{
    constexpr QSize frame(8, 40);
    QSize size(arguments.options.width, arguments.options.height);
    bool fillsScreen = false;
    if (!arguments.hasSize) {
        const Settings::Container kept = Settings::read().roaming(section);
        size = {static_cast<int>(kept.getUInt32(width, size.width())),
                static_cast<int>(kept.getUInt32(height, size.height()))};
        fillsScreen = kept.getUInt32(fills, 0);
    }
    window.resize(size.boundedTo(window.screen()->availableSize() - frame));
    if (fillsScreen)
        window.setWindowState(Qt::WindowMaximized);
}

// The desktop fills the screen a moment after the window has come. A drawing that is opened before shows its
// last view too small.
void await(const MainWindow& window)
{
    constexpr int most = 500, step = 10; // milliseconds
    QElapsedTimer timer;
    timer.start();
    do
        QApplication::processEvents(QEventLoop::AllEvents, step);
    while (window.isMaximized() && window.width() < window.screen()->availableSize().width() &&
           timer.elapsed() < most);
}

void keep(const MainWindow& window)
{
    Settings::Container kept = Settings::write().roaming(section);
    const QSize size = window.isMaximized() ? window.normalGeometry().size() : window.size();
    kept.setUInt32(width, size.width());
    kept.setUInt32(height, size.height());
    kept.setUInt32(fills, window.isMaximized());
}
} // namespace WindowSize

// Dark desktops leave what stands in empty fields black.
void showPlaceholders()
{
    constexpr double strength = 0.5;
    QPalette palette;
    QColor pale = palette.color(QPalette::Text);
    pale.setAlphaF(strength);
    palette.setColor(QPalette::PlaceholderText, pale);
    QApplication::setPalette(palette);
}

// What a click or a repaint needs more memory for than there is ends, and the program goes on.
class Application : public QApplication
{
public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override
    {
        bool isTaken = false;
        runWithinMemory([&] { isTaken = QApplication::notify(receiver, event); });
        return isTaken;
    }
};

// The toolkit never asks whether it got the memory that it wanted.
void lookForMemory()
{
    constexpr std::size_t enough = std::size_t{192} << 20;
    void* volatile room = ::operator new(enough);
    ::operator delete(room);
}

void welcome()
{
    SetStatusBarMessage(L"Choose from the menus, or press F1 to find a command.");
}

} // namespace

int main(int count, char** values)
{
    if (hasExplained(count, values))
        return ExitCode::Done;
    HostApplication::watchStart();
    lookForMemory();
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "xcb"); // desktops without it offer it all the same
    const Application application(count, values);
    QApplication::setStyle(new WindowStyle);
    showPlaceholders();
    QApplication::setWindowIcon(QIcon(":/zorv.png"));
    QApplication::setDesktopFileName("zorv");
    std::setlocale(LC_NUMERIC, "C"); // a decimal comma would make two numbers of "0.5"
    auto arguments = readArguments(count, values);
    if (!arguments)
        return ExitCode::NotUnderstood;

    MainWindow window;
    WindowSize::restore(window, *arguments);
    window.show();
    WindowSize::await(window); // drawings get the size that it really has
    arguments->options.width = window.canvasSize().width();
    arguments->options.height = window.canvasSize().height();
    arguments->options.clockStands = false;
    arguments->options.screen = window.screenNow();
    Questions questions(window);
    arguments->options.questions = &questions;

    EventLoop loop;
    loop.onLongWork = [&] { window.showWork(); };
    HostApplication host(std::move(arguments->options), window);
    int code = ExitCode::StartFailed;
    if (host.start()) {
        setSysVarInt(L"IPEMODE", 1);          // he sees texts while he writes them
        zredSetDbModIgnoreMask(DbMod::Views); // who only looks around isn't asked whether to save that
        ZrEdSysvarMonitorRegister::constructSysvarMonitor();
        const Dialogs dialogs(window);
        const HatchDialogs hatches(window);
        const TextDialogs texts(window);
        const SystemClipboard clipboard;
        window.serve(host);
        if (zredIsFirstRun())
            zredRegisterStartupUiCallback(welcome, 0, 0);
        zredRegisterStartupUiCallback(EdInit::offerKeptUnnamed, 0, 0);
        host.openFirst();
        for (const std::string& drawing : arguments->missing)
            host.driver().then(
                [drawing] { alertOrPrompt(L"There is no drawing " + zr::fromUtf8(drawing) + L"."); });
        host.run();
        WindowSize::keep(window);
        code = ExitCode::Done;
    } else {
        std::cerr << "zorv-window: the program could not start\n";
    }
    window.hide();
    host.stop();
    return code;
}
