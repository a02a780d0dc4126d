/*
 * Remembers for each document which block of another drawing was last told under a name, so that a
 * list which gives only the name can still be led back to that block. note fills the map when an
 * object is told, and blockMeantBy looks a list up in it, first by the object the list names and
 * then by the block name. isOtherHere sets that answer against the block of the same name in the
 * current drawing. A name that was never noted gives a null id.
 */
#include "scripting/private/told_blocks.h"

#include "application/ZrDocGlobals.h"
#include "database/clone/differences.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "documents/ZrApDocManager.h"
#include "scripting/private/list_checks.h"
#include "scripting/private/named_objects.h"

namespace
{
// Anything but a block reference gives a null id, which the callers take for "no block".
ZrDbObjectId blockOf(ZrDbObjectId symbol)
{
    const bool isSymbol =
        symbol.objectClass() && symbol.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    const ZrDbObjectPointer<ZrDbBlockReference> reference(isSymbol ? symbol : ZrDbObjectId());
    return reference ? reference->blockTableRecord() : ZrDbObjectId();
}

// Keys are in upper case, so "Door" and "DOOR" share one entry. note and blockMeantBy must both go
// through here.
ZrString keyOf(const ZrString& name)
{
    return ZrString(name).makeUpper();
}
} // namespace

ToldBlocks& ToldBlocks::ofDocument()
{
    return GetDocGlobals()->part<ToldBlocks>();
}

void ToldBlocks::note(ZrDbObjectId object)
{
    const ZrDbObjectId block = blockOf(object);
    if (block.isNull())
        return;
    const ZrString name = keyOf(ZrDbSymbolUtilities::getSymbolName(block));
    // The last one told decides: a block of this drawing under the same name takes the foreign one
    // out again.
    if (!isOfOtherDrawing(block))
        m_ofReferences.erase(name);
    else if (zrDocManagerPtr()->document(block.database()) == zrDocManagerPtr()->document(curDwg))
        m_ofReferences[name] = block; // others may be closed before it is asked for
}

// Programs leave the name of the object away, and also what belongs to its drawing.
ZrDbObjectId ToldBlocks::blockMeantBy(const resbuf* list) const
{
    constexpr int subclass = 100; // in lists that were told
    if (const ZrDbObjectId told = toldObject(list); isOfOtherDrawing(told))
        return blockOf(told);
    // A list without group 100 is not looked up, even if its name is in the map.
    const resbuf* const name = itemOf(list, 2);
    const auto found = name && itemOf(list, subclass) ? m_ofReferences.find(keyOf(name->value.stringValue))
                                                      : m_ofReferences.end();
    return found == m_ofReferences.end() ? ZrDbObjectId() : found->second;
}

bool ToldBlocks::isOtherHere(const resbuf* list) const
{
    const resbuf *const type = itemOf(list, 0), *const name = itemOf(list, 2);
    // If the current drawing has no block of that name, there is nothing to confuse it with, and
    // the answer is false.
    ZrDbObjectId ours;
    if (!name || !ZrString(type->value.stringValue).equalsNoCase(L"INSERT") ||
        ZrDbSymbolUtilities::getBlockId(ours, name->value.stringValue, curDwg) != Zorv::eOk)
        return false;
    const ZrDbObjectId theirs = blockMeantBy(list);
    return !theirs.isNull() && !zr::showsTheSame(theirs, ours);
}
