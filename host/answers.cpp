#include "host/answers.h"

#include "host/command_lines.h"
#include "ui/QnHostMenu.h"

#include <algorithm>
#include <cwchar>

namespace
{

std::wstring buttonsOf(const UiQuestion& question)
{
    std::wstring list;
    for (const auto& button : question.buttons)
        if (button.isEnabled)
            list += (list.empty() ? L"" : L", ") + std::to_wstring(button.id) + L" " + button.text.c_str();
    return list;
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

int Answers::ask(UiQuestion& question)
{
    const std::wstring id = question.id.c_str();
    for (const auto& part : {question.title, question.text, question.details})
        if (!part.empty())
            m_lines.print(L"[" + id + L"] " + part.c_str());
    const auto given = takeAnswer(id);
    int button = question.unanswered;
    if (given) {
        if (given->ticksBox)
            question.tickBox(true);
        button = given->button;
    } else if (question.buttons.size() > 1 && person)
        button = askPerson(question);
    if (question.buttons.size() > 1)
        m_lines.print(L"[" + id + L"] " + buttonsOf(question) + L": " + std::to_wstring(button));
    return button;
}

int Answers::askPerson(const UiQuestion& question) const
{
    for (;;) {
        const std::wstring typed = person(buttonsOf(question) + L": ");
        if (typed.empty())
            return question.unanswered;
        const int button = static_cast<int>(std::wcstol(typed.c_str(), nullptr, 10));
        if (question.offers(button))
            return button;
    }
}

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
