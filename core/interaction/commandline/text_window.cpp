#include "commandline/text_window.h"

#include "commandline/command_line.h"

static void showTextWindow(bool shown)
{
    constexpr int hide = 0, show = 5; // as ShowWindow has them
    const ZrApCommandLineManager* const manager = ZrApCommandLineManager::current();
    if (auto* const window = manager ? manager->textWindow() : nullptr)
        window->show(shown ? show : hide);
}

void openTextWindow()
{
    showTextWindow(true);
}

void closeTextWindow()
{
    showTextWindow(false);
}
