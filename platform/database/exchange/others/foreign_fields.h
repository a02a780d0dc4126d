// Other programs keep each field as an object of its own, and in texts and cells only what it showed last.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "database/exchange/fields.h"

class ZrDbImpDatabase;

namespace zr
{

class ForeignFields
{
public:
    explicit ForeignFields(ZrDbImpDatabase& drawing) : m_drawing(drawing) {}

    void takeTable(const ObjectGroups& from, ZrDbObjectId table); // which of its cells have some
    void takeField(const ObjectGroups& from);                     // if it is one

    // When all objects are there, texts and cells take theirs. Where this program would show something else,
    // they stay as plain as they are. The fields of texts stay beside them, as others know them.
    void giveBack();

private:
    struct Field {
        ZrString code;
        std::vector<std::uint64_t> inside, objects; // which the code names by their place here
    };
    struct Cell {
        std::size_t place; // row by row
        std::uint64_t field;
    };

    ZrString typed(std::uint64_t field) const; // empty: it isn't whole
    ZrString typed(std::uint64_t field, std::size_t& room) const;
    void giveTo(ZrDbObjectId table, const std::vector<Cell>& cells);
    void giveToText(std::uint64_t handle);

    ZrDbImpDatabase& m_drawing;
    std::map<std::uint64_t, Field> m_fields; // by their handles
    std::vector<std::pair<ZrDbObjectId, std::vector<Cell>>> m_tables;
};

// What an exchange file of that release is better off without: fields of others whose texts or tables say
// something else by now, and this program's own where theirs go back.
std::set<const ZrDbStub*> outdatedFields(ZrDbImpDatabase& drawing, std::string_view release);

} // namespace zr
