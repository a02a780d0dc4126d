// Single symbols of references become the drawing's own.
#include <algorithm>

#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/clone/filers.h"
#include "database/clone/other_styles.h"
#include "database/external_references.h"
#include "database/meant_names.h"
#include "database/partial_opening.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/text/justification.h"
#include "database/xref/bound_looks.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbText.h"

namespace
{

// Blocks of the drawing that it refers to; what the program or other references made there doesn't count.
void addBlocks(const ZrString& reference, const ZrDbDatabase& drawing, const wchar_t* patterns,
               const ZrDbDatabase& host, ZrDbObjectIdArray& found)
{
    // The ids found belong to the reference's database, not to the host's, and SymbolBinder::bring
    // tells them apart by that. The patterns have to fit the name with its prefix, as "site|door".
    // What the host has under that name is left out here, as buildXdepList finds it in the host's
    // own table.
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (ZrDbSymbolTableIterator each(blocks, true); !each.done(); each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
        if (!block || block->isLayout() || block->isAnonymous() || block->isFromExternalReference() ||
            block->isDependent())
            continue;
        const ZrString name = reference + L"|" + block->getName();
        if (wcmatch(name, patterns, true) && !ZrDbSymbolUtilities::hasBlock(name, &host))
            found.append(each.getRecordId());
    }
}

// "site|door", which the drawing itself doesn't have yet.
bool isBlockOfReference(const ZrString& name, const ZrDbDatabase& host)
{
    const std::size_t bar = name.find(L'|');
    if (bar == ZrString::npos)
        return false;
    const ZrString reference = name.substr(0, bar);
    // Only loaded references count, as "door" is looked up in the reference's own database.
    return std::ranges::any_of(zr::referenceBlocks(host), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        return block && block->xrefDatabase() && block->getName().equalsNoCase(reference) &&
               ZrDbSymbolUtilities::hasBlock(name.substr(bar + 1), block->xrefDatabase());
    });
}

// What it refers to, and all that it owns.
void translate(ZrDbObjectId id, const ZrDbIdMapping& replaced)
{
    const zr::HardReferences references(id);
    for (ZrDbStub* const part : references.owned)
        translate(part, replaced);
    // The owned parts have been gone through by now, whatever the object itself refers to. It is
    // opened for writing only if one of its own pointers has to change.
    if (std::ranges::none_of(references.pointers,
                             [&](ZrDbStub* each) { return !replaced.find(each).isNull(); }))
        return;
    ZrDbObject* object = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return;
    auto* const text = ZrDbText::cast(object);
    // Asked for before the filer gives the text another style, as keepAligned needs the letters
    // with which it was aligned.
    const ZrFontDescription* const letters = text ? &text->fonts() : nullptr;
    // The object is passed through the filer into itself, and replaced ids are exchanged on the
    // way.
    if (object->assertWriteEnabled() == Zorv::eOk)
        zr::TranslatingFiler(replaced, *id.database()->imp(), false).pass(*object, *object);
    if (text)
        zr::keepAligned(*text, *letters);
    object->close();
}

// As styles of tables and notes are.
bool isInDictionary(ZrDbObjectId id)
{
    return static_cast<bool>(ZrDbObjectPointer<ZrDbDictionary>(static_cast<ZrDbStub*>(id)->owner));
}

// Works in two rounds. bring() gathers a symbol and the dependent records it needs, and clones it
// first if it is still in a reference's database. giveNames() comes once after all of them and
// renames or merges what was gathered; earlier it can't, since addNeedsOf() knows the records by
// isDependent(). With the layer "site|walls" comes its linetype "site|dashed": they become
// "site$0$walls" and "site$0$dashed", or "walls" and "dashed" when names are merged.
class SymbolBinder
{
public:
    SymbolBinder(ZrDbDatabase& host, bool mergesNames) : m_host(host), m_merges(mergesNames) {}

    Zorv::ErrorStatus bring(ZrDbObjectId symbol)
    {
        // It is in the drawing already, under its name with the bar, so only its needs have to be
        // found.
        if (symbol.database() == &m_host) {
            add(symbol);
            return Zorv::eOk;
        }
        ZrDbIdMapping map;
        map.setReferenceName(zrdbReferenceOf(symbol, &m_host));
        map.leaveUnseen();
        const zr::BringsOtherStyles keepingLooks(!m_merges);
        ZrDbObjectIdArray alone;
        alone.append(symbol);
        // Even when names are merged the block arrives as a dependent one, "site|door", so that
        // giveName() can treat it like the others.
        const Zorv::ErrorStatus status = symbol.database()->wblockCloneObjects(
            alone, m_host.tableId(SymbolKind::Block), map, ZrDb::kDrcDependent);
        if (status == Zorv::eOk)
            add(map.find(symbol));
        // Styles in dictionaries may have come along with the block. Their needs must get names,
        // too, and useOwnOnes() has to go through the styles themselves, as useInDrawing() doesn't
        // visit dictionaries.
        for (const ZrDbIdPair& pair : map.pairs()) {
            m_skipsProxies |= pair.isCloned && zr::holdsProxies(pair.key);
            if (pair.isCloned && isInDictionary(pair.value)) {
                addNeedsOf(pair.value);
                m_styles.push_back(pair.value);
            }
        }
        return status;
    }

    // What they need has come along by then.
    Zorv::ErrorStatus giveNames()
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        for (std::size_t i = 0; i < m_symbols.size() && status == Zorv::eOk; ++i)
            status = giveName(m_symbols[i]);
        // Only merging fills m_replaced. Records that are just renamed keep their ids, and nothing
        // that refers to them has to change.
        if (status == Zorv::eOk && !m_replaced.pairs().empty()) {
            zr::takeViewsOver(m_host, m_replaced);
            tellNamesHere();
            useOwnOnes();
        }
        return status;
    }

    bool skipsProxies() const { return m_skipsProxies; }

private:
    void add(ZrDbObjectId symbol)
    {
        if (std::ranges::find(m_symbols, symbol) != m_symbols.end())
            return;
        // Entered before its needs are followed, so records that need each other don't lead round
        // for ever.
        m_symbols.push_back(symbol);
        addNeedsOf(symbol);
        for (const ZrDbObjectId entity : zr::entitiesOf(symbol))
            addNeedsOf(entity);
    }

    // Goes down through all owned parts, but of the pointers only dependent symbols count. add()
    // follows these in turn, so the needs of needs come along.
    void addNeedsOf(ZrDbObjectId id)
    {
        const zr::HardReferences references(id);
        for (ZrDbStub* const part : references.owned)
            addNeedsOf(part);
        for (ZrDbStub* const needed : references.pointers)
            if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(needed);
                record && record->isDependent())
                add(needed);
    }

    Zorv::ErrorStatus giveName(ZrDbObjectId symbol)
    {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(symbol, ZrDb::kForWrite);
        const ZrDbObjectPointer<ZrDbSymbolTable> table(record ? record->ownerId() : ZrDbObjectId());
        if (!table)
            return record ? table.openStatus() : record.openStatus();
        if (!record->isDependent()) // a style for one kind of dimensions, which went with the one for all
            return Zorv::eOk;
        if (!m_merges)
            return zr::giveName(*record, zr::boundName(*table, record->getName()));
        const ZrString plain = record->getName().substr(record->getName().find(L'|') + 1);
        const ZrDbObjectId own = zr::ownRecordFor(*table, plain);
        if (own.isNull())
            return zr::giveName(*record, plain);
        // What refers to the erased record is changed later, in useOwnOnes(), which goes by the
        // ids kept here.
        m_replaced.assign({symbol, own, false, false});
        return record->erase();
    }

    void tellNamesHere() const
    {
        std::vector<ZrString> names;
        for (const ZrDbIdPair& pair : m_replaced.pairs())
            names.push_back(ZrDbSymbolUtilities::getSymbolName(pair.value));
        zr::tellNamesHere(names);
    }

    // In place of those that were merged into them.
    void useOwnOnes()
    {
        zr::useInDrawing(m_host, m_replaced);
        for (const ZrDbObjectId style : m_styles)
            translate(style, m_replaced);
        for (const auto& [block, reference] : m_host.imp()->references().all())
            if (reference.drawing)
                zr::forEachStandIn(*reference.drawing, [&](ZrDbStub& record, ZrDbStub& standIn) {
                    if (const ZrDbObjectId own = m_replaced.find(&standIn); !own.isNull())
                        record.owner = own;
                });
        zrdbRegenXrefs(&m_host);
    }

    ZrDbDatabase& m_host;
    const bool m_merges;
    bool m_skipsProxies = false;
    std::vector<ZrDbObjectId> m_symbols, m_styles; // those in dictionaries have no name that changes
    ZrDbIdMapping m_replaced;
};

} // namespace

void zr::useInDrawing(ZrDbDatabase& host, const ZrDbIdMapping& replaced)
{
    // Spares a walk through the whole drawing when nothing was replaced.
    if (replaced.pairs().empty())
        return;
    // These records refer to others themselves, as a layer does to its linetype.
    for (const SymbolKind kind : {SymbolKind::Layer, SymbolKind::Linetype, SymbolKind::DimStyle}) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(host.tableId(kind));
        for (int i = 0; table && i < table->recordCount(); ++i)
            translate(table->idAt(i), replaced);
    }
    const WholeDrawing whole(*host.imp());
    // Gathered first, so that the walk over the stubs has ended before translate() opens and
    // changes objects. Going by stubs reaches the entities of all blocks, not just those of the
    // layouts.
    ZrDbObjectIdArray entities; // somebody may have drawn on the reference's layers
    host.imp()->stubs().forEach([&](ZrDbStub& stub) {
        if (stub.flags & ZrDbStubFlag::Entity && !stub.isErased())
            entities.append(&stub);
    });
    for (const ZrDbObjectId entity : entities)
        translate(entity, replaced);
}

ZrDbObjectIdArray buildXdepList(const wchar_t* typed, SymbolKind kind, const ZrDbDatabase* host)
{
    ZrDbObjectIdArray found;
    if (!host)
        return found;
    const IsThere isOfHost = namedIn(host->tableId(kind));
    // A reference's block counts as present although the host's table may not have it.
    const ZrString patterns = meantNames(typed, [&](const ZrString& name) {
        return isOfHost(name) || (kind == SymbolKind::Block && isBlockOfReference(name, *host));
    });
    const ZrDbObjectPointer<ZrDbSymbolTable> table(host->tableId(kind));
    for (ZrDbSymbolTableIterator each(table, true); !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(each.getRecordId());
            record && record->isDependent() && wcmatch(record->getName(), patterns, true))
            found.append(each.getRecordId());
    // Layers and the like of a reference stand in the host's table, but its blocks are looked up
    // in its own database. For blocks the list may therefore hold ids of several databases.
    if (kind == SymbolKind::Block)
        for (const ZrDbObjectId id : zr::referenceBlocks(*host))
            if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block->xrefDatabase())
                addBlocks(block->getName(), *block->xrefDatabase(), patterns, *host, found);
    return found;
}

// A symbol of the host has the reference in its name, before the bar; one of another database is
// found by that database. Empty: it belongs to no reference.
ZrString zrdbReferenceOf(ZrDbObjectId symbol, const ZrDbDatabase* host)
{
    if (symbol.database() == host) {
        const ZrString name = ZrDbSymbolUtilities::getSymbolName(symbol);
        const std::size_t bar = name.find(L'|');
        return bar == ZrString::npos ? ZrString() : name.substr(0, bar);
    }
    for (const ZrDbObjectId id : zr::referenceBlocks(*host))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            block->xrefDatabase() && block->xrefDatabase() == symbol.database())
            return block->getName();
    return {};
}

// One binder serves all symbols, so what several of them need is gathered once. After a failure no
// further symbol is brought and no names are given, but `skipsProxies` is set all the same. `host`
// must not be null.
Zorv::ErrorStatus xbindGuts(const ZrDbObjectIdArray& symbols, ZrDbDatabase* host, bool mergesNames,
                            bool& skipsProxies)
{
    SymbolBinder binder(*host, mergesNames);
    Zorv::ErrorStatus status = Zorv::eOk;
    for (const ZrDbObjectId symbol : symbols)
        if (status == Zorv::eOk)
            status = binder.bring(symbol);
    skipsProxies = binder.skipsProxies();
    return status == Zorv::eOk ? binder.giveNames() : status;
}
