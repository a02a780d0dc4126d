// Objects and settings of other programs that mean nothing here, such as a place on the earth or the number
// of an order: lists of their groups stand for them in the drawing, and they go back as they came.
#pragma once

#include <set>
#include <vector>

#include "database/exchange/fields.h"
#include "database/group_lists.h"

class ZrDbImpDatabase;
class ZrDbXrecord;

namespace zr
{

class ForeignObjects
{
public:
    explicit ForeignObjects(ZrDbImpDatabase& drawing) : m_drawing(drawing) {}

    // What stands for it, the caller's. Null: nobody would miss it.
    static ZrDbXrecord* make(const ObjectGroups& from, ObjectFinder& finder);
    void add(ZrDbStub* made) { m_objects.push_back(made); }
    void addVariable(const ObjectGroups& variable); // the head's, with its name; also that of the version
    void addClass(const ObjectGroups& aClass);      // of the file's list
    // When the whole file is in: what nobody owns goes, and settings that such objects hold are taken.
    void finish(ObjectFinder& finder);

private:
    std::set<ZrDbStub*> owned() const;
    void keep(const wchar_t* key, const ObjectGroups& groups, ObjectFinder& finder);

    ZrDbImpDatabase& m_drawing;
    std::vector<ZrDbStub*> m_objects;
    ObjectGroups m_variables, m_classes;
};

ZrString foreignTypeOf(const ZrDbXrecord& record);                  // empty: it is a list of this program
void writeForeignObject(FieldWriter& f, const ZrDbXrecord& record); // all behind its head
ValueList fieldsOfForeign(const ZrDbXrecord& record);               // the same as a list
void writeForeignFields(GroupWriter& out, const resbuf* list);
std::optional<ProgramNames>
namesOfSender(const ZrDbImpDatabase& drawing);                       // nothing: this program, or unknown
void keepSender(const ZrDbImpDatabase& from, ZrDbImpDatabase& part); // who gets a part reads it as the whole
void writeForeignVariables(GroupWriter& out, const ZrDbImpDatabase& drawing);

// Programs look up in a file's list of classes which module an object belongs to.
struct ForeignClass {
    ZrString type, name, module;
    int abilities = 0; // what may be done with its objects where the module is missing
    bool isProxy = false, isEntity = false;
};
std::vector<ForeignClass> classesOfSender(const ZrDbImpDatabase& drawing);

} // namespace zr
