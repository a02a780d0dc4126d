// Questions of the core as boxes and menus of the toolkit. The core waits inside its question meanwhile.
#pragma once

#include "ui/UiBackend.h"

#include <functional>

class MainWindow;

class Questions final : public UiBackend
{
public:
    explicit Questions(MainWindow& window) : m_window(window) {}

    int ask(UiQuestion& question) override;
    std::optional<ZrString> askSecret(const ZrString& prompt) override;
    bool showsMenus() const override { return true; }
    unsigned choose(const QnHostMenuContent& menu, int x, int y) override;

private:
    MainWindow& m_window;
};
