// What happens around the change of an object: its old state is kept, listeners and display are told.
#pragma once

#include <cstdint>
#include <vector>

#include "database/undo/object_records.h"
#include "database/ZrDbImpObject.h"

class ZrDbObjectOpener
{
public:
    explicit ZrDbObjectOpener(ZrDbObject* object) : m_object(object), m_imp(*object->imp()) {}

    Zorv::ErrorStatus open(ZrDb::OpenMode mode, bool evenIfLocked);
    Zorv::ErrorStatus close();
    Zorv::ErrorStatus upgrade();
    Zorv::ErrorStatus downgrade();
    Zorv::ErrorStatus cancel();

    void keepOldState(zr::Kept what); // for undo, or until the close; once in each open
    void beginChange();
    void endChange(); // the object is no longer open for writing then

    // A new object of a drawing: open for writing, and without an old state.
    void markNew(ZrDbStub* stub);

    void erase(bool erasing);
    void hide(bool hiding); // its creation is undone or redone

    static void tellFollowers(const ZrDbObject* object);

private:
    bool onLockedLayer() const;
    Zorv::ErrorStatus restore();
    void tellModified();
    void tellOfBlock();

    ZrDbObject* m_object;
    ZrDbImpObject& m_imp;
};

namespace zr
{

// What follows the object, such as hatches and dimensions: it shows something else, though it hasn't changed
// itself.
void tellFollowers(ZrDbObjectId object);

// Objects are only drawn anew as long as it lives, and none of them has anything new to follow.
class FollowersRest
{
public:
    FollowersRest() { ++m_count; }
    ~FollowersRest() { --m_count; }
    FollowersRest(const FollowersRest&) = delete;
    FollowersRest& operator=(const FollowersRest&) = delete;

    static bool isOn() { return m_count > 0; }

private:
    static int m_count;
};

[[gnu::tls_model("initial-exec")]] extern constinit thread_local int openObjects; // see openCount
extern constinit std::uint64_t
    changesSoFar; // of objects, in all drawings: who has looked since needn't again

// Tells the object's own listeners: notice(listener). They may come and go meanwhile.
template <class Notice> void tellListeners(const ZrDbObject* object, const Notice& notice)
{
    const ZrDbImpObject::Extras* extras = object->imp()->extras();
    if (!extras || extras->listeners.empty())
        return;
    const std::vector<ZrDbObjectReactor*> listeners = extras->listeners;
    for (ZrDbObjectReactor* listener : listeners) {
        extras = object->imp()->extras();
        if (!extras)
            return;
        for (ZrDbObjectReactor* still : extras->listeners)
            if (still == listener) {
                notice(*listener);
                break;
            }
    }
}

} // namespace zr
