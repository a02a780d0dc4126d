#include "modules/commands/ZrESWObjectReactor.h"

#include <algorithm>
#include <set>
#include <utility>

#include "base/listeners.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbObjectReactor.h"
#include "documents/current_document.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "throat/application_services.h"
#include "throat/command_state.h"

namespace
{
// Nothing runs, and whoever hears of the change may work on the drawing.
bool isCalm()
{
    const ZrApDocManager* const documents = zrDocManagerPtr();
    const ZrApDocument* const document = documents ? documents->curDocument() : nullptr;
    if (!document)
        return true;
    const int lock = document->lockMode(true);
    const bool isFree = lock == ZrAp::kNone || lock & ZrAp::kNotLocked ||
                        (lock & ZrAp::kProtectedAutoWrite) == ZrAp::kProtectedAutoWrite;
    return document->isQuiescent() && isFree && !zredCommandActive();
}
} // namespace

class ZrImpESWObjectReactor : public ZrDbObjectReactor
{
public:
    ZrImpESWObjectReactor(ZrESWObjectReactor& owner, int notice) : m_owner(owner), m_notice(notice) {}
    ~ZrImpESWObjectReactor() override { setEnabled(false); }

    bool isDirty() const { return m_isDirty; }
    bool isEnabled() const { return m_isEnabled; }

    Zorv::ErrorStatus setEnabled(bool enabled)
    {
        listenToDocuments(enabled);
        setWaiting(enabled && m_isDirty);
        if (!enabled)
            forget();
        return enabled && !m_isDirty ? watchAnew() : Zorv::eOk;
    }

    Zorv::ErrorStatus setDirty(bool dirty)
    {
        m_isDirty = dirty;
        if (m_isTelling)
            return Zorv::eOk;
        setWaiting(dirty);
        if (!dirty) {
            listenToDocuments(true);
            watchAnew();
        }
        return Zorv::eOk;
    }

    void openedForModify(const ZrDbObject* object) override { noteChange(object); }
    void creationUndone(const ZrDbObject* object) override { noteChange(object); }
    void creationRedone(const ZrDbObject* object) override { noteChange(object); }
    void modifyUndone(const ZrDbObject* object) override
    {
        m_undone = object; // it may hear next that it is erased
        noteChange(object);
    }
    void erased(const ZrDbObject* object, bool isErased) override
    {
        const bool isUndone = std::exchange(m_undone, nullptr) == object;
        if (m_notice & ZrESWObjectReactor::AtOnceWhenErased && isErased && !isUndone && m_isDirty)
            tell();
    }
    void goodbye(const ZrDbObject* object) override
    {
        m_watched.erase(object->objectId());
        if (m_changed.erase(object->objectId()))
            m_changed.insert(ZrDbObjectId());
    }

private:
    struct Documents : ZrApDocManagerReactor {
        explicit Documents(ZrImpESWObjectReactor& watch) : m_watch(watch) {}
        void documentBecameCurrent(ZrApDocument*) override { m_watch.setDirty(true); }
        void documentDestroyed(const wchar_t*) override
        {
            if (zrDocManagerPtr()->documentCount() <= 1) // nobody else takes its turn
                m_watch.setDirty(true);
        }
        ZrImpESWObjectReactor& m_watch;
    };

    void listenToDocuments(bool listens)
    {
        ZrApDocManager* const documents = zrDocManagerPtr();
        if (documents && listens != m_isEnabled)
            listens ? documents->addReactor(&m_documents) : documents->removeReactor(&m_documents);
        m_isEnabled = listens && documents;
    }

    // One function of the program's idle time serves all.
    static ListenerList<ZrImpESWObjectReactor*>& waiting()
    {
        static ListenerList<ZrImpESWObjectReactor*> list;
        return list;
    }
    static void tellWhoWaits()
    {
        waiting().notify([](ZrImpESWObjectReactor* watch) {
            if (isCalm())
                watch->tell();
        });
    }
    void setWaiting(bool waits)
    {
        const bool waited = !waiting().isEmpty();
        waits ? waiting().add(this) : waiting().remove(this);
        const bool wait = !waiting().isEmpty();
        if (wait != waited)
            wait ? zredRegisterOnIdleWinMsg(tellWhoWaits) : zredRemoveOnIdleWinMsg(tellWhoWaits);
    }

    void noteChange(const ZrDbObject* object)
    {
        if (!m_isEnabled || m_isTelling)
            return;
        m_changed.insert(object->objectId());
        setDirty(true);
        if (m_notice == ZrESWObjectReactor::AtOnce)
            tell();
    }

    void tell()
    {
        if (m_isTelling || !m_isDirty)
            return;
        m_isTelling = true;
        m_isDirty = false;
        ZrArray<ZrDbObjectId> changed;
        for (const ZrDbObjectId id : std::exchange(m_changed, {}))
            changed.append(id);
        m_owner.objectsChanged(changed);
        m_isTelling = false;
        setDirty(m_isDirty); // the owner may want to hear again
    }

    // Watches the objects that the owner names now, in the current drawing.
    Zorv::ErrorStatus watchAnew()
    {
        ZrDbDatabase* const database = drawingOfCurrentDocument();
        ZrArray<ZrDbObjectId> wanted;
        if (database)
            m_owner.getObjectIds(wanted, database);
        forget();
        for (const ZrDbObjectId id : wanted)
            if (ZrDbObject::addReactor(id, this) == Zorv::eOk)
                m_watched.insert(id);
        return database ? Zorv::eOk : Zorv::eNoDatabase;
    }

    void forget()
    {
        for (const ZrDbObjectId id : std::exchange(m_watched, {}))
            ZrDbObject::removeReactor(id, this);
    }

    ZrESWObjectReactor& m_owner;
    const int m_notice;
    Documents m_documents{*this};
    std::set<ZrDbObjectId> m_watched, m_changed;
    const ZrDbObject* m_undone = nullptr;
    bool m_isEnabled = false, m_isDirty = false, m_isTelling = false;
};

ZrESWObjectReactor::ZrESWObjectReactor(int notice)
    : m_imp(std::make_unique<ZrImpESWObjectReactor>(*this, notice))
{
}
ZrESWObjectReactor::~ZrESWObjectReactor() = default;

void ZrESWObjectReactor::init()
{
    m_imp->setDirty(false);
}
Zorv::ErrorStatus ZrESWObjectReactor::setEnabled(bool enabled)
{
    return m_imp->setEnabled(enabled);
}
bool ZrESWObjectReactor::enabled() const
{
    return m_imp->isEnabled();
}
bool ZrESWObjectReactor::isDirty() const
{
    return m_imp->isDirty();
}
Zorv::ErrorStatus ZrESWObjectReactor::setDirty(bool dirty)
{
    return m_imp->setDirty(dirty);
}

Zorv::ErrorStatus ZrESWDictionaryReactor::getObjectIds(ZrArray<ZrDbObjectId>& ids, ZrDbDatabase* database)
{
    ids.clear();
    if (!database)
        return Zorv::eNoDatabase;
    const ZrDbObjectId id = dictionaryId(database);
    if (id.isNull())
        return Zorv::eNullId;
    ids.append(id);
    if (const ZrDbObjectPointer<ZrDbDictionary> dictionary(id); dictionary)
        for (ZrDbDictionaryIterator each(dictionary.operator->()); !each.done(); each.next())
            ids.append(each.objectId());
    return Zorv::eOk;
}
