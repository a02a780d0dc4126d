// What the core asks for in dialogs of their own kind. A kind that isn't here keeps its form on the command
// line.
#pragma once

#include <functional>
#include <memory>
#include <vector>

class IZrApHostDialog;
class MainWindow;

class Dialogs
{
public:
    explicit Dialogs(MainWindow& window);
    ~Dialogs();
    Dialogs(const Dialogs&) = delete;
    Dialogs& operator=(const Dialogs&) = delete;

private:
    // `ask` answers a return code of ZrApHostDialogParams.
    template <class Kind, class Question> void serve(int (*ask)(Question& question, MainWindow& window));

    MainWindow& m_window;
    std::vector<std::function<void()>> m_undo; // takes them off again
};
