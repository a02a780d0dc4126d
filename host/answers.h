// What the program hears when it asks in a window: the answers that a script or a test has put here, else
// what the person at the terminal says, else the careful one. Each question is printed with its answer.
#pragma once

#include "ui/UiBackend.h"

#include <deque>
#include <functional>
#include <optional>
#include <string>

class CommandLines;

class Answers final : public UiBackend
{
public:
    explicit Answers(CommandLines& lines) : m_lines(lines) {}

    // For the next question with that identifier.
    void add(const std::wstring& id, int button, bool ticksBox = false);
    bool empty() const { return m_answers.empty(); }
    void clear() { m_answers.clear(); }

    std::function<std::wstring(const std::wstring& prompt)> person; // what is typed; may be empty
    // The same, but nobody sees what is typed. Nothing after Escape.
    std::function<std::optional<std::wstring>(const std::wstring& prompt)> personInSecret;

    int ask(UiQuestion& question) override;
    std::optional<ZrString> askSecret(const ZrString& prompt) override;
    bool showsMenus() const override;                                      // when the next one has its answer
    unsigned choose(const QnHostMenuContent& menu, int x, int y) override; // answers to "menu"

private:
    struct Answer {
        std::wstring id;
        int button;
        bool ticksBox;
    };
    std::optional<Answer> takeAnswer(const std::wstring& id);
    int askPerson(const UiQuestion& question) const;

    CommandLines& m_lines;
    std::deque<Answer> m_answers;
};

// Questions in windows, as long as somebody looks on. What is asked while a script types is printed, and gets
// the careful answer.
class QuestionsInWindows final : public UiBackend
{
public:
    QuestionsInWindows(UiBackend& windows, Answers& printed) : m_windows(windows), m_printed(printed) {}

    int ask(UiQuestion& question) override { return now().ask(question); }
    std::optional<ZrString> askSecret(const ZrString& prompt) override { return now().askSecret(prompt); }
    bool showsMenus() const override { return now().showsMenus(); }
    unsigned choose(const QnHostMenuContent& menu, int x, int y) override { return now().choose(menu, x, y); }
    void* pictureOf(const wchar_t* command, unsigned size) override
    {
        return m_windows.pictureOf(command, size);
    }
    bool tell(const wchar_t* command, ZrCommandToolTipInfo& tip) override
    {
        return m_windows.tell(command, tip);
    }

private:
    UiBackend& now() const;

    UiBackend& m_windows;
    Answers& m_printed;
};
