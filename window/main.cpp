// zorv-window: the drawing program in a window.
#include "application/host_hooks.h"
#include "host/arguments.h"
#include "hostui/startup_ui.h"
#include "variables/system_variables.h"
#include "variables/variable_monitor.h"
#include "window/Dialogs.h"
#include "window/EventLoop.h"
#include "window/HatchDialog.h"
#include "window/MainWindow.h"
#include "window/Questions.h"
#include "window/SystemClipboard.h"
#include "window/TextDialogs.h"

#include <QApplication>
#include <QIcon>
#include <QScreen>

#include <clocale>
#include <csignal>
#include <cstdlib>
#include <iostream>

namespace
{

bool isRunning = false;

// The toolkit ends the program when the desktop goes away. That is no end of the user's: what he has drawn is
// saved as after a hang-up of a terminal.
void saveAtSuddenEnd()
{
    if (isRunning)
        std::raise(SIGHUP);
}

void welcome()
{
    SetStatusBarMessage(L"Type a command, such as LINE, or click the right button in the drawing.");
}

} // namespace

int main(int count, char** values)
{
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "xcb"); // desktops without it offer it all the same
    QApplication application(count, values);
    QApplication::setWindowIcon(QIcon(":/zorv.png"));
    QApplication::setDesktopFileName("zorv");
    std::setlocale(LC_NUMERIC, "C"); // a decimal comma would make two numbers of "0.5"
    auto arguments = readArguments(count, values);
    if (!arguments)
        return ExitCode::NotUnderstood;

    MainWindow window;
    window.resize(QSize(arguments->options.width, arguments->options.height)
                      .boundedTo(window.screen()->availableSize()));
    window.show();
    QApplication::processEvents(); // drawings get the size that the window really has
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
        setSysVarInt(L"IPEMODE", 1); // he sees texts while he writes them
        ZrEdSysvarMonitorRegister::constructSysvarMonitor();
        const Dialogs dialogs(window);
        const HatchDialogs hatches(window);
        const TextDialogs texts(window);
        const SystemClipboard clipboard;
        window.serve(host);
        if (zredIsFirstRun())
            zredRegisterStartupUiCallback(welcome, 0, 0);
        std::atexit(saveAtSuddenEnd);
        isRunning = true;
        host.openFirst();
        host.run();
        isRunning = false;
        code = ExitCode::Done;
    } else {
        std::cerr << "zorv-window: the program could not start\n";
    }
    window.hide();
    host.stop();
    return code;
}
