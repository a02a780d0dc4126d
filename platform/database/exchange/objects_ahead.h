// Workers read the next thousands of objects of an exchange file side by side, each a piece of it, and make
// the plain entities among them.
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "database/exchange/fields.h"
#include "database/exchange/others/own_groups.h"
#include "database/ZrDbEntity.h"

class ZrDbImpDatabase;

namespace zr
{

// The groups up to the next object, whose type is in `next` then. False: there is none, or the file is
// damaged.
bool readGroups(GroupReader& in, Group& next, std::vector<Group>& groups);
void completeObject(ObjectGroups& object, OwnGroups own); // when all its groups are there

struct ObjectAhead {
    std::size_t at = 0; // where its groups begin in the file, behind its type
    std::unique_ptr<ZrDbEntity> entity;
    std::uint64_t handle = 0;
    ZrDbStub* space = nullptr;            // that the entity names; null: none, or it isn't there
    bool isOnSheet = false;               // then
    std::unique_ptr<ObjectGroups> groups; // where no entity was made; null when they have been taken
    Group next;                           // the type of the next object
    std::size_t nextAt = 0;
};

class ObjectsAhead
{
public:
    ObjectsAhead(ZrDbImpDatabase& drawing, OwnGroups own) : m_drawing(drawing), m_own(own) {}

    // The object whose type, `type`, the reader has just passed. Null: it has to be read in order. `like`: an
    // object of that file; `isForeign`: some of them may have to be kept as they came.
    ObjectAhead* find(const GroupReader& in, const Group& type, const ObjectGroups& like, bool isForeign);
    void forget() { m_begin = m_end = 0; } // the file means something else from here on

private:
    void read(const GroupReader& in, const Group& type, const ObjectGroups& like, bool isForeign);

    ZrDbImpDatabase& m_drawing;
    const OwnGroups m_own;
    std::vector<std::vector<ObjectAhead>> m_pieces;
    std::deque<GroupReader> m_readers;     // they own names that groups refer to
    std::size_t m_begin = 0, m_end = 0;    // what the pieces cover
    std::size_t m_piece = 0, m_object = 0; // the next one
};

} // namespace zr
