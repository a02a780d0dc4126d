/*
 * Registers classes by name and links them to their parents, in whatever order they come. Adding a
 * class enters it in the system's dictionary, computes its row of ancestors and takes in orphans
 * that waited for it; removing one turns its children into orphans again. Counts of overrules move
 * along with the links. A ZrRxClassPlace registers its class at the first init, and is emptied
 * through the record when that class goes.
 */
#include "runtime/classes/class_tree.h"

#include "runtime/abort.h"
#include "runtime/classes/system.h"
#include "runtime/hooks.h"
#include "runtime/ZrRxMember.h"

#include <algorithm>

ZrRxClassTree& ZrRxClassTree::get()
{
    static auto& tree = *new ZrRxClassTree; // outlives all static objects that may still ask
    return tree;
}

ZrRxClass* ZrRxClassTree::find(const wchar_t* name) const
{
    // The cast is unchecked, so nothing but classes may be put in this dictionary.
    return static_cast<ZrRxClass*>(ZrRxSystem::get().classes.at(name));
}

ZrRxClassRecord::~ZrRxClassRecord()
{
    for (ZrRxMember* member : memberList)
        delete member;
}

ZrRxClassRecord* ZrRxClassTree::newRecord(const wchar_t* name, const wchar_t* parent,
                                          ZrRxMemberBuilder members, void* userData)
{
    auto* record = new ZrRxClassRecord;
    record->name = name;
    record->parentName = parent;
    record->members = members;
    record->userData = userData;
    return record;
}

// Runs the builder at the first request and returns the same list from then on; the record owns
// the members.
const ZrArray<ZrRxMember*>& ZrRxClassTree::membersOf(const ZrRxClass* aClass)
{
    ZrRxClassRecord& record = *aClass->m_record;
    if (!record.hasMembers) {
        record.hasMembers = true; // also for a builder that asks for members itself
        ZrRxMemberCollectionBuilder builder(const_cast<ZrRxClass*>(aClass), record.memberList);
        if (record.members)
            record.members(builder, record.userData);
    }
    return record.memberList;
}

void ZrRxClassTree::add(ZrRxClass* added)
{
    const ZrRxClassRecord* record = added->m_record;
    ZrRxSystem::get().classes.atPut(record->name, added);
    ZrRxClass* parent = find(record->parentName);
    renewRow(added, parent);
    if (parent)
        parent->m_record->children.push_back(added);
    else if (!record->parentName.empty())
        m_orphans.push_back(added);
    // Comes last: the orphans' rows are copied from the row that this class has just got.
    adopt(added);
}

void ZrRxClassTree::adopt(ZrRxClass* parent)
{
    const auto isOther = [parent](const ZrRxClass* orphan) {
        return orphan->m_record->parentName != parent->m_record->name;
    };
    // Children of this parent move to the end, and both groups keep their order, so one erase
    // drops them.
    const auto first = std::stable_partition(m_orphans.begin(), m_orphans.end(), isOther);
    for (auto child = first; child != m_orphans.end(); ++child) {
        parent->m_record->children.push_back(*child);
        renewRow(*child, parent);
        // Overrules counted for the child while it was an orphan did not reach the classes above;
        // now they do.
        countOverrules(parent, (*child)->m_overrules);
    }
    m_orphans.erase(first, m_orphans.end());
}

// Registered overrules count for all kinds that they belong to.
void ZrRxClassTree::countOverrules(ZrRxClass* kind, int change)
{
    for (; kind; kind = kind->myParent())
        kind->m_overrules += change;
}

// The row of a class is its parent's row plus itself: below a root R, class C gets {R, C} and
// depth 1. The data pointer is taken after push_back, which may move the storage, and the children
// follow because their rows start with this one.
void ZrRxClassTree::renewRow(ZrRxClass* aClass, const ZrRxClass* parent)
{
    auto& row = aClass->m_record->ancestors;
    row = parent ? parent->m_record->ancestors : std::vector<const ZrRxClass*>();
    row.push_back(aClass);
    aClass->m_ancestors = row.data();
    aClass->m_depth = static_cast<int>(row.size()) - 1;
    for (ZrRxClass* child : aClass->m_record->children)
        renewRow(child, aClass);
}

void ZrRxClassTree::remove(ZrRxClass* aClass)
{
    ZrRxClassRecord& record = *aClass->m_record;
    // The C++ class then registers anew at its next init instead of using a deleted pointer.
    if (record.place && *record.place == aClass)
        *record.place = nullptr;
    ZrRxDictionary& classes = ZrRxSystem::get().classes;
    // Another class may have taken the name since; that one stays.
    if (classes.at(record.name) == aClass)
        classes.remove(record.name);
    if (ZrRxClass* parent = aClass->myParent())
        std::erase(parent->m_record->children, aClass);
    std::erase(m_orphans, aClass);
    for (ZrRxClass* child : record.children) {
        // If the child counts 2, the classes above the removed one lose 2, until adopt adds them
        // above the child again.
        countOverrules(aClass->myParent(), -child->m_overrules);
        renewRow(child, nullptr);
        m_orphans.push_back(child);
    }
    delete aClass;
}

ZrRxClass* newZrRxClass(const wchar_t* name, const wchar_t* parent, int proxyFlags, ZrRxCreator creator,
                        const wchar_t* dxfName, const wchar_t* appName, int version, int maintenanceVersion,
                        ZrRxClassCallback callback, ZrRxMemberBuilder members, void* userData)
{
    ZrRxClassRecord* record = ZrRxClassTree::newRecord(name, parent, members, userData);
    record->dxfName = dxfName;
    record->appName = appName;
    record->proxyFlags = proxyFlags;
    record->version = version;
    record->maintenanceVersion = maintenanceVersion;
    record->creator = creator;
    record->callback = callback;
    ZrRxClass* added = ZrRxClassTree::newClass(record);
    ZrRxClassTree::get().add(added);
    return added;
}

void deleteZrRxClass(ZrRxClass* aClass)
{
    // Without the hook no class counts as in use. One that drawings use stays, and the caller
    // isn't told.
    const auto isInDrawings = zrrxHooks().isInDrawings;
    if (aClass && !(isInDrawings && isInDrawings(aClass)))
        ZrRxClassTree::get().remove(aClass);
}

ZrRxClass* zrrxFindZrRxClass(const wchar_t* name)
{
    return ZrRxClassTree::get().find(name);
}

void zrrxBuildClassHierarchy() {} // classes are linked as they come

ZrRxObject* zrrxCreate(const wchar_t* className)
{
    const ZrRxClass* found = zrrxFindZrRxClass(className);
    return found ? found->create() : nullptr;
}

ZrRxClass* ZrRxClassPlace::find()
{
    if (ZrRxClass* found = zrrxFindZrRxClass(m_name)) {
        m_class = found;
        ZrRxClassTree::keptAt(found, &m_class);
    }
    return m_class;
}

ZrRxClass* ZrRxClassPlace::init()
{
    // A remembered class must be the one registered under the name; a different one ends the
    // program. If none is registered, a new one is made below.
    if (m_class) {
        ZrRxClass* registered = zrrxFindZrRxClass(m_name);
        if (registered && registered != m_class)
            zrrx_abort(L"Class mismatch");
        if (registered)
            return m_class;
    }
    m_class = newZrRxClass(m_name, m_parent, m_proxyFlags, m_creator, m_dxfName, m_appName, 0, 0, nullptr,
                           m_members);
    ZrRxClassTree::keptAt(m_class, &m_class);
    return m_class;
}
