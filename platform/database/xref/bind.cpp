// A reference becomes a block of the drawing, which needs the file no more.
#include <algorithm>
#include <utility>

#include "database/blocks/block_contents.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/clone/definitions.h"
#include "database/clone/other_styles.h"
#include "database/dimensions/own_values.h"
#include "database/external_references.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/xref/bound_looks.h"
#include "database/xref/loader.h"
#include "database/ZrDbDictionary.h"

namespace
{

// "site|walls" becomes "walls". Where the drawing has that already, its own one counts.
void mergeNames(ZrDbDatabase& host, const ZrString& reference, ZrDbDatabase& from, ZrDbIdMapping& map)
{
    // Dependent records whose plain name the drawing has, each with the drawing's own one. The
    // others are renamed in place and keep their ids, so what refers to them needs no change.
    ZrDbIdMapping replaced;
    std::vector<ZrString> names;
    zr::forEachDependentRecord(host, reference,
                               [&](const ZrDbSymbolTable& table, ZrDbSymbolTableRecord& record) {
                                   const ZrString name = record.getName().substr(reference.size() + 1);
                                   const ZrDbObjectId own = zr::ownRecordFor(table, name);
                                   if (own.isNull()) {
                                       zr::giveName(record, name);
                                       return;
                                   }
                                   replaced.assign({record.objectId(), own, false, false});
                                   names.push_back(ZrDbSymbolUtilities::getSymbolName(own));
                               });
    zr::takeViewsOver(host, replaced);
    zr::tellNamesHere(names);
    zr::useInDrawing(host, replaced);
    // Stubs of the reference's drawing that lead to replaced records go into the caller's map. The
    // cloning that follows gets this map, and so its clones refer to the drawing's own records.
    from.imp()->stubs().forEach([&](ZrDbStub& stub) {
        if (const ZrDbObjectId own = replaced.find(stub.actual()); !own.isNull())
            map.assign({&stub, own, false, false});
    });
    // Comes last, when the drawing already refers to its own ones.
    for (const ZrDbIdPair& each : replaced.pairs())
        if (const ZrDbObjectPointer<ZrDbObject> record(each.key, ZrDb::kForWrite); record)
            record->erase();
}

// Looked at before anything is bound. The user hears which one it is.
bool isWholeLoaded(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block || !block->xrefDatabase()) {
        zr::reportReference(ZrString::format(zr::databaseText(Message::ReferenceNotLoaded),
                                             block ? block->getName() : ZrString()));
        return false;
    }
    // all_of stops at the first one that isn't loaded, so the user gets one message. Inner
    // references that aren't marked as nested don't count, as zrdbBindXref leaves them alone.
    const ZrDbObjectIdArray inner = zr::innerReferences(id);
    return std::ranges::all_of(inner, [](ZrDbObjectId each) {
        return !ZrDbObjectPointer<ZrDbBlockTableRecord>(each)->isNestedReference() || isWholeLoaded(each);
    });
}

} // namespace

// "site|walls" becomes "site$0$walls", or "site$1$walls" if that is taken. It serves tables and
// dictionaries alike, as has() is all it asks of them.
template <class Names> static ZrString freeBoundName(const Names& names, const ZrString& name)
{
    const std::size_t bar = name.find(L'|');
    ZrString free;
    for (int number = 0; free.empty() || names.has(free); ++number)
        free = ZrString::format(L"%s$%d$%s", ZrString(name.substr(0, bar)), number,
                                ZrString(name.substr(bar + 1)));
    return free;
}

void zr::giveOwnName(const ZrDbSymbolTable& table, ZrDbSymbolTableRecord& record)
{
    if (styleForAllKinds(table, record.getName()).isNull()) // else it goes with that one
        giveName(record, boundName(table, record.getName()));
}

ZrString zr::boundName(const ZrDbSymbolTable& table, const ZrString& name)
{
    return freeBoundName(table, name);
}
ZrString zr::boundName(const ZrDbDictionary& styles, const ZrString& name)
{
    return freeBoundName(styles, name);
}

// Holds for the life of a BringsOtherStyles object. Each one puts back the value it found, so they
// may be nested.
static bool bringsOtherStyles = false;

zr::BringsOtherStyles::BringsOtherStyles(bool brings) : m_before(std::exchange(bringsOtherStyles, brings)) {}
zr::BringsOtherStyles::~BringsOtherStyles()
{
    bringsOtherStyles = m_before;
}
bool zr::BringsOtherStyles::isOn()
{
    return bringsOtherStyles;
}

// The exact name goes first; only if the table lacks it does a style for all kinds of dimensions
// count. Null: there is neither.
ZrDbObjectId zr::ownRecordFor(const ZrDbSymbolTable& table, const ZrString& name)
{
    ZrDbObjectId own;
    return table.getAt(name, own) == Zorv::eOk ? own : styleForAllKinds(table, name);
}

// Works from the inside out: nested references are bound first, then the reference's model space
// is cloned into the block that stood for it. The block keeps its id, so its inserts remain as
// they are. If the reference or a nested one isn't loaded, nothing has changed yet when eNotBound
// is returned.
Zorv::ErrorStatus zrdbBindXref(ZrDbObjectId id, bool mergesNames)
{
    ZrString name;
    ZrDbDatabase* drawing = nullptr;
    {
        // Closed again at the end of these braces, as the block is opened for writing further
        // down.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        if (!block)
            return block.openStatus();
        drawing = block->xrefDatabase();
        name = block->getName();
    }
    if (!isWholeLoaded(id))
        return Zorv::eNotBound;
    ZrDbDatabase& host = *id.database();
    const zr::ToldTogether told;
    const ZrDbObjectIdArray inner = zr::innerReferences(id);
    // A reference nested in two others is bound once: binding takes its nested mark away, and this
    // test then passes it over.
    for (const ZrDbObjectId each : inner)
        if (ZrDbObjectPointer<ZrDbBlockTableRecord>(each)->isNestedReference())
            if (const Zorv::ErrorStatus status = zrdbBindXref(each, mergesNames); status != Zorv::eOk)
                return status;

    ZrDbIdMapping map;
    map.setReferenceName(name);
    map.leaveUnseen();
    const zr::BringsOtherStyles keepingLooks(!mergesNames);
    // Has to come before the cloning, which finds the replaced records in the map.
    if (mergesNames)
        mergeNames(host, name, *drawing, map);
    const Zorv::ErrorStatus status =
        drawing->wblockCloneObjects(zr::entitiesAsDrawn(drawing->modelSpaceId()), id, map,
                                    mergesNames ? ZrDb::kDrcKeep : ZrDb::kDrcDependent);
    if (status != Zorv::eOk)
        return status;
    zr::takeDefinition(drawing->modelSpaceId(), id, map, zr::Rules::Strict);
    // The records are found by their prefix "site|", so they keep it until the cloning is done.
    if (!mergesNames)
        zr::forEachDependentRecord(host, name, zr::giveOwnName);
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
        if (!block)
            return block.openStatus();
        block->setPathName(L"");
        block->setIsNestedReference(false);
        block->setIsFromOverlayReference(false);
        block->queueBlkRefsForRegen();
    }
    // Behind the braces, so that the block is closed by now.
    zrdbRegenXrefs(&host);
    return Zorv::eOk;
}
