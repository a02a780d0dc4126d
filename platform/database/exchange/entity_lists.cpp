/*
 * Gives the fields of an object as a list of typed values, by the same functions that write
 * exchange files. The object is written into memory as binary groups, these are read back, and the
 * list is built from them. References are looked up by handle in the object's own drawing.
 */
#include "database/entity_lists.h"

#include "database/classic_lists.h"
#include "database/exchange/fields.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/ZrRxClass.h"

namespace
{

class SameDrawing : public zr::ObjectFinder
{
public:
    explicit SameDrawing(const ZrDbDatabase* drawing) : m_drawing(drawing) {}
    // An object outside of a drawing finds nothing, so its references become null.
    ZrDbStub* byHandle(std::uint64_t handle) override
    {
        return m_drawing ? m_drawing->imp()->find(handle) : nullptr;
    }
    ZrDbStub* byName(SymbolKind, const ZrString&) override { return nullptr; } // lists have the names

private:
    const ZrDbDatabase* const m_drawing;
};

} // namespace

void FreeList::operator()(resbuf* list) const
{
    zrutRelRb(list);
}

ZrString zrdbTypeName(const ZrDbObject& object)
{
    // The type in exchange files comes first, then the class's own DXF name, and its plain name
    // when it has none.
    const ZrRxClass* const aClass = object.isA();
    if (const zr::ExchangeClass* const known = zr::findExchangeClass(aClass))
        return zr::decoded(known->type);
    return aClass->dxfName() ? aClass->dxfName() : aClass->name();
}

ValueList zrdbFieldList(const ZrDbObject& object)
{
    const zr::ExchangeClass* const known = zr::findExchangeClass(object.isA());
    if (!known)
        return {};
    constexpr bool binary = true;
    constexpr int exact = 16;
    zr::GroupWriter out(binary, exact);
    zr::FieldWriter writer(out);
    // A list is to show fields with their usual values, too, which files leave out.
    writer.writesUsualValues = true;
    known->write(writer, object);

    zr::ObjectGroups groups;
    // This must agree with the writer: appendBytes would otherwise take raw bytes for hexadecimal
    // digits.
    groups.isBinary = binary;
    zr::GroupReader reader(out.written());
    for (zr::Group group; reader.next(group);)
        groups.groups.push_back(group);
    SameDrawing finder(object.database());
    // All groups are passed, with the type. fields() would be empty here, since findParts() hasn't
    // set its bounds.
    return ValueList(zr::readList(groups, groups.groups, finder));
}
