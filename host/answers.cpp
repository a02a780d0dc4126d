/*
 * Answers the program's questions without a window and prints them with what was chosen. A
 * question looks first for a prepared answer with its identifier, then asks the person at the
 * terminal if there is one, and otherwise falls back on the question's own default. Prepared
 * answers wait in one queue that questions and menus share, and each is used up once.
 * QuestionsInWindows picks between this and real windows at every call.
 */
#include "host/answers.h"

#include "application/script_host.h"
#include "documents/DocumentActivity.h"
#include "host/command_lines.h"
#include "ui/QnHostMenu.h"

#include <algorithm>
#include <cwchar>

namespace
{

// For the printed line, such as "1 Yes, 2 No". Disabled buttons are left out, as in choicesOf.
std::wstring buttonsOf(const UiQuestion& question)
{
    std::wstring list;
    for (const auto& button : question.buttons)
        if (button.isEnabled)
            list += (list.empty() ? L"" : L", ") + std::to_wstring(button.id) + L" " + button.text.c_str();
    return list;
}

using Choices = std::vector<std::pair<int, ZrString>>;

Choices choicesOf(const UiQuestion& question)
{
    Choices choices;
    for (const auto& button : question.buttons)
        if (button.isEnabled)
            choices.emplace_back(button.id, button.text);
    return choices;
}

// "[Cancel/Recover]: "
std::wstring wordsOf(const Choices& choices)
{
    std::wstring words;
    for (const auto& [id, text] : choices)
        words += (words.empty() ? L"[" : L"/") + std::wstring(text.c_str());
    return words + L"]: ";
}

// By its number, or by as many of its letters as no other one begins with. 0: none.
int chosenBy(const std::wstring& typed, const Choices& choices)
{
    // Text without a leading number gives 0 and goes on to the letters. The number isn't compared
    // with the choices here; askPerson does that with offers().
    if (const int number = static_cast<int>(std::wcstol(typed.c_str(), nullptr, 10)); number)
        return number;
    int found = 0;
    // Case doesn't matter. With Cancel and Close, "c" fits both and gives 0, while "ca" finds
    // Cancel. Empty text would fit every choice, so askPerson deals with it before.
    for (const auto& [id, text] : choices) {
        if (wcsncasecmp(text.c_str(), typed.c_str(), typed.size()) != 0)
            continue;
        if (found)
            return 0;
        found = id;
    }
    return found;
}

// "1 Closed [x], 2 Reverse, More (3 Split)"; what can't be chosen stands without a number.
std::wstring itemsOf(const QnHostMenuContent& menu)
{
    std::wstring list;
    for (const QnHostMenuItem& item : menu.items) {
        if (item.isSeparator())
            continue;
        list += list.empty() ? L"" : L", ";
        if (item.isEnabled() && item.id())
            list += std::to_wstring(item.id()) + L" ";
        list += item.text().c_str();
        list += item.isChecked() ? L" [x]" : L"";
        if (item.subMenu())
            list += L" (" + itemsOf(*item.subMenu()) + L")";
    }
    return list;
}

} // namespace

void Answers::add(const std::wstring& id, int button, bool ticksBox)
{
    m_answers.push_back({id, button, ticksBox});
}

// Takes out the oldest answer with this identifier. Several for the same question are thus used in
// the order they were added, and those for other questions keep waiting.
std::optional<Answers::Answer> Answers::takeAnswer(const std::wstring& id)
{
    const auto given =
        std::find_if(m_answers.begin(), m_answers.end(), [&](const Answer& each) { return each.id == id; });
    if (given == m_answers.end())
        return std::nullopt;
    const Answer answer = *given;
    m_answers.erase(given);
    return answer;
}

// The order is: a prepared answer, the person, the default in question.unanswered. The person is
// asked just when there is more than one button to choose from.
int Answers::ask(UiQuestion& question)
{
    const std::wstring id = question.id.c_str();
    const std::wstring before = person ? L"" : L"[" + id + L"] "; // scripts answer by it
    for (const auto& part : {question.title, question.text, question.details})
        if (!part.empty())
            m_lines.print(before + part.c_str());
    const auto given = takeAnswer(id);
    int button = question.unanswered;
    if (given) {
        if (given->ticksBox)
            question.tickBox(true);
        button = given->button;
    } else if (question.buttons.size() > 1 && person)
        return askPerson(question);
    // A mere message with one button gets no line with an answer.
    if (question.buttons.size() > 1)
        m_lines.print(before + buttonsOf(question) + L": " + std::to_wstring(button));
    return button;
}

// Asks again until the reply names a button that the question offers; an empty reply ends it with
// the default. The prompt is printed together with the reply, so the output shows both.
int Answers::askPerson(const UiQuestion& question) const
{
    const Choices choices = choicesOf(question);
    for (;;) {
        const std::wstring typed = person(wordsOf(choices));
        m_lines.print(wordsOf(choices) + typed);
        if (typed.empty())
            return question.unanswered;
        const int button = chosenBy(typed, choices);
        if (question.offers(button))
            return button;
    }
}

// Prepared answers aren't used for secrets. Without a way to ask in secret this counts as a
// mistake and nothing comes back. What was typed is never printed here.
std::optional<ZrString> Answers::askSecret(const ZrString& prompt)
{
    if (!personInSecret) {
        m_lines.print(std::wstring(prompt.c_str()) + L"only at a terminal or in a window");
        noteMistake();
    }
    const auto typed = personInSecret ? personInSecret(prompt.c_str()) : std::nullopt;
    return typed ? std::optional(ZrString(*typed)) : std::nullopt;
}

// Looks for a prepared answer to "menu" anywhere in the queue and leaves it there for choose. A
// person at the terminal alone doesn't make this true.
bool Answers::showsMenus() const
{
    return std::ranges::any_of(m_answers, [](const Answer& each) { return each.id == L"menu"; });
}

// Gives the number of the chosen item, or 0 for none. Text that isn't a number reads as 0, and a
// negative number becomes 0 too. The position plays no part, as nothing is shown at the pointer.
unsigned Answers::choose(const QnHostMenuContent& menu, int, int)
{
    const std::wstring items = L"[menu] " + itemsOf(menu) + L": ";
    int chosen = 0;
    if (const auto given = takeAnswer(L"menu"))
        chosen = given->button;
    else if (person)
        chosen = static_cast<int>(std::wcstol(person(items).c_str(), nullptr, 10));
    m_lines.print(items + std::to_wstring(chosen));
    return chosen > 0 ? static_cast<unsigned>(chosen) : 0;
}

// Looked up at each call, since a script may start or end between two questions.
UiBackend& QuestionsInWindows::now() const
{
    return activity().scriptAnswers ? m_printed : m_windows;
}
