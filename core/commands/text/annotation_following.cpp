// Leaders follow their notes, and dimensions what they measure, at the end of each command: until then all of
// them may be on their way.
#include <algorithm>
#include <set>

#include "database/editor_hooks.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/registry.h"

namespace
{

class AnnotationFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId follower) { m_waiting.insert(follower); }

    void commandEnded(const wchar_t* name) override
    {
        constexpr const wchar_t* bringingBack[] = {L"U", L"UNDO", L"REDO", L"MREDO"}; // all of them
        const std::set<ZrDbObjectId> followers = std::exchange(m_waiting, {});
        if (std::ranges::any_of(bringingBack,
                                [&](const wchar_t* each) { return ZrString(name).equalsNoCase(each); }))
            return;
        for (const ZrDbObjectId follower : followers)
            zrdbFollow(follower);
        m_waiting.clear(); // what they have caused themselves
    }
    void commandCancelled(const wchar_t* name) override { commandEnded(name); }
    void commandFailed(const wchar_t* name) override { commandEnded(name); }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        std::erase_if(m_waiting, [=](ZrDbObjectId follower) { return follower.database() == database; });
    }

private:
    std::set<ZrDbObjectId> m_waiting;
};

AnnotationFollower& follower()
{
    static AnnotationFollower one;
    return one;
}

} // namespace

void startAnnotationFollowing()
{
    zrdbEditorHooks().mustFollow = [](ZrDbObjectId id) { follower().add(id); };
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&follower());
}

void stopAnnotationFollowing()
{
    zrdbEditorHooks().mustFollow = nullptr;
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&follower());
}
