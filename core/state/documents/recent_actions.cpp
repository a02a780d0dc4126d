// What users do with recent documents.
#include <algorithm>

#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "documents/message_names.h"
#include "documents/private/recent_notices.h"
#include "runtime/fold.h"

namespace
{
struct Action {
    ZrString name;
    unsigned message; // its label; 0: a host has added it
    ZrString label;
    bool (*isPossible)(const ZrApRecentDocument& document);
};

bool always(const ZrApRecentDocument&)
{
    return true;
}

// A set of sheets is worked on, and what lies on the net is fetched anew.
bool canBeReadOnly(const ZrApRecentDocument& document)
{
    return document.path().starts_with(L"/") && !zr::fold(document.path()).ends_with(L".dst");
}

std::vector<Action>& actions()
{
    static std::vector<Action> all = {{L"ZORV.Open", Message::OpenRecent, {}, always},
                                      {L"ZORV.OpenReadOnly", Message::OpenRecentReadOnly, {}, canBeReadOnly},
                                      {L"ZORV.Remove", Message::RemoveRecent, {}, always}};
    return all;
}

ZrApRecentDocumentAction::Execution execution;
bool isExecuting = false;

const Action* find(const wchar_t* name)
{
    const auto found = std::ranges::find(actions(), ZrString(name), &Action::name);
    return found == actions().end() ? nullptr : &*found;
}

bool isPossible(const Action& action, ZrApRecentDocument& document)
{
    return document.execute(true, action.name).value_or(action.isPossible && action.isPossible(document));
}
} // namespace

void ZrApRecentDocumentAction::setExecution(Execution hosts)
{
    execution = std::move(hosts);
}

bool ZrApRecentDocumentAction::CanExecute(const wchar_t* name, const wchar_t* path)
{
    const Action* const action = find(name);
    ZrApRecentDocument* const document = ZrApRecentDocument::fromPath(path);
    return !isExecuting && action && document && isPossible(*action, *document);
}

bool ZrApRecentDocumentAction::Execute(const wchar_t* name, const wchar_t* path)
{
    if (!CanExecute(name, path))
        return false;
    const ZrString action = name;
    ZrApRecentDocument& document = *ZrApRecentDocument::fromPath(path);
    const RecentNotices::Suspend listenersHearOfItAfterwards;
    const ZrScopeGuard alone([] { isExecuting = true; }, [] { isExecuting = false; });
    if (const std::optional<bool> answer = document.execute(false, action))
        return *answer;
    if (action == L"ZORV.Remove") {
        ZrApRecentDocument::remove(path);
        return true;
    }
    return execution && execution(action, document);
}

bool ZrApRecentDocumentAction::Add(const wchar_t* name, const wchar_t* label)
{
    if (isExecuting || ZrString(name).empty() || find(name))
        return false;
    actions().push_back({name, 0, label, nullptr});
    return true;
}

bool ZrApRecentDocumentAction::Remove(const wchar_t* name)
{
    const ZrString wanted = name;
    return !isExecuting && std::erase_if(actions(), [&](const Action& each) {
                               return each.message == 0 && each.name == wanted;
                           }) > 0;
}

void ZrApRecentDocumentAction::Iterate(
    const std::function<bool(const ZrString& action, const ZrString& label)>& callback)
{
    for (const Action& each : std::vector(actions()))
        if (!callback(each.name, each.message ? rcCoreMsg(each.message) : each.label))
            return;
}
