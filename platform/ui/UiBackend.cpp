/*
 * Holds the one backend that shows questions and menus, and checks what it answers before callers
 * see it.
 */
#include "ui/UiBackend.h"

#include <algorithm>

#include "ui/QnHostMenu.h"

static UiBackend* shown = nullptr;

bool UiQuestion::offers(int button) const
{
    return std::any_of(buttons.begin(), buttons.end(),
                       [=](const Button& each) { return each.id == button && each.isEnabled; });
}

UiBackend* uiBackend()
{
    return shown;
}

void setUiBackend(UiBackend* backend)
{
    // Only the pointer is kept: the backend has to live until another or null is set.
    shown = backend;
}

int askUser(UiQuestion& question)
{
    const int answer = shown ? shown->ask(question) : question.unanswered;
    // Cancel counts even without such a button; a disabled or unknown one gives way to the
    // unanswered reply.
    return answer == UiButton::Cancel || question.offers(answer) ? answer : question.unanswered;
}

unsigned chooseFromMenu(const QnHostMenuContent& menu, int x, int y)
{
    const QnHostMenuItem* const chosen = menu.find(shown ? shown->choose(menu, x, y) : 0);
    return chosen && chosen->isEnabled() ? chosen->id() : 0;
}
