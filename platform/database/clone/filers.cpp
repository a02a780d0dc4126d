/*
 * Lets an object write itself into a filer, either to gather its hard references or to give a copy
 * its contents with the ids changed.
 */
#include "database/clone/filers.h"

#include "database/open_objects.h"
#include "database/ZrDbImpDatabase.h"

namespace zr
{

HardReferences::HardReferences(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbObject> object(id); object)
        object->dwgOut(this);
}

bool TranslatingFiler::pass(const ZrDbObject& from, ZrDbObject& to)
{
    beginWriting();
    from.dwgOut(this);
    rewind();
    to.dwgIn(this);
    return filerStatus() == Zorv::eOk;
}

void TranslatingFiler::writeId(ZrDbObjectId id)
{
    ZrDbObjectId value = m_map.find(id);
    // Unmapped ids stay only if they already lie in the destination; others become null.
    if (value.isNull() && !id.isNull() && static_cast<ZrDbStub*>(id)->database() == &m_destination)
        value = id;
    ZrDbDwgUndoFiler::writeId(value);
}

void TranslatingFiler::writeOwned(ZrDbObjectId id)
{
    // An owned id without a copy becomes null even within one drawing, or two objects would own
    // it.
    if (m_ofOriginal)
        ZrDbDwgUndoFiler::writeId(m_map.find(id));
    else
        writeId(id);
}

} // namespace zr
