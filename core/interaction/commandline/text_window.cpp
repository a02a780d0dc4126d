/*
 * Turns the four calls for text or drawing into modes of the current manager's text window;
 * without a manager or a window they do nothing.
 */
#include "commandline/text_window.h"

#include "commandline/command_line.h"

static void showTextWindow(TextWindowMode::Mode mode)
{
    const ZrApCommandLineManager* const manager = ZrApCommandLineManager::current();
    if (auto* const window = manager ? manager->textWindow() : nullptr)
        window->show(mode);
}

void openTextWindow()
{
    showTextWindow(TextWindowMode::ShowForList);
}

void closeTextWindow()
{
    showTextWindow(TextWindowMode::HideForDrawing);
}

void showTextScreen()
{
    showTextWindow(TextWindowMode::Show);
}

void showDrawingScreen()
{
    showTextWindow(TextWindowMode::Hide);
}
