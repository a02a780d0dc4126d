// Entities that are picked together. Groups stand in the group dictionary; those without a name have one that
// begins with a star.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class ZrDbDictionary;

class ZrDbGroup : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbGroup)

public:
    static constexpr std::size_t longestDescription = 512;

    ZrDbGroup();
    explicit ZrDbGroup(const wchar_t* description, bool selectable = true);

    ZrString getName() const; // its key; empty outside of the dictionary
    bool isAnonymous() const;
    const ZrString& description() const;
    Zorv::ErrorStatus setDescription(const wchar_t* text);
    bool isSelectable() const; // picking one member picks all
    Zorv::ErrorStatus setSelectable(bool selectable);

    // Members in their order; erased ones don't count. They hear of the group, so it must be in a drawing.
    int numEntities() const;
    int allEntityIds(ZrDbObjectIdArray& ids) const; // how many
    bool has(ZrDbObjectId entity) const;
    Zorv::ErrorStatus append(ZrDbObjectId entity);                 // eAlreadyInDb: it is a member
    Zorv::ErrorStatus append(const ZrDbObjectIdArray& entities);   // members stay
    Zorv::ErrorStatus remove(ZrDbObjectId entity);                 // eKeyNotFound
    Zorv::ErrorStatus remove(const ZrDbObjectIdArray& entities);   // those that are members
    Zorv::ErrorStatus setOrder(const ZrDbObjectIdArray& entities); // the same members; eBadArgument: others

    Zorv::ErrorStatus erase(bool erasing = true) override; // members forget it
};

// The groups of an entity. Cheap for those without any: every pick asks.
bool entityToGroups(const ZrDbEntity* entity, ZrDbObjectIdArray& groups, bool selectableOnly);
// What was cut off an object, or joins several, is moved and picked with them: it comes into all groups that
// they have in common, also when they are open or erased by now.
void zrdbJoinGroups(const ZrDbObjectIdArray& added, const ZrDbObjectIdArray& of);
struct Succession {
    ZrDbObjectIdArray from, heirs;
};
void zrdbJoinGroups(const std::vector<Succession>& all); // the quick way for many
void cleanItOfAllGroups(ZrDbObject* entity);             // open for writing
// A new group without a name for each whose members were all copied.
Zorv::ErrorStatus group_copy(const ZrDbIdMapping& map);
ZrString zrdbNameForUnnamed(const ZrDbDictionary& groups); // a free one
// Into the group dictionary; without a name (null) under a free one. It stays open for writing.
Zorv::ErrorStatus zrdbAddGroup(ZrDbDatabase* database, ZrDbGroup* group, const wchar_t* name = nullptr);
