#include "host/answers.h"

#include "host/command_lines.h"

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

} // namespace

void Answers::add(const std::wstring& id, int button, bool ticksBox)
{
    m_answers.push_back({id, button, ticksBox});
}

int Answers::ask(UiQuestion& question)
{
    const std::wstring id = question.id.c_str();
    for (const auto& part : {question.title, question.text, question.details})
        if (!part.empty())
            m_lines.print(L"[" + id + L"] " + part.c_str());
    const auto given =
        std::find_if(m_answers.begin(), m_answers.end(), [&](const Answer& each) { return each.id == id; });
    int button = question.unanswered;
    if (given != m_answers.end()) {
        if (given->ticksBox)
            question.tickBox(true);
        button = given->button;
        m_answers.erase(given);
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
