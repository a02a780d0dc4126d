// What nothing in the drawing needs any more.
#include <unordered_map>

#include "database/clone/filers.h"
#include "database/exchange/others/originals.h"
#include "database/header_methods.h"
#include "database/known_by_name.h"
#include "database/open_objects.h"
#include "database/partial_opening.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"

namespace
{

// Which of the candidates are needed. A table or dictionary that holds it doesn't count.
class Needs
{
public:
    // Candidates start as not needed; whatever is found to point to one marks it, and no mark is
    // taken back.
    Needs(ZrDbImpDatabase& database, const ZrDbObjectIdArray& candidates)
    {
        for (const ZrDbObjectId id : candidates)
            m_needed.emplace(id, false);
        // Candidates are looked through as well: if an unneeded A points to B, B counts as needed
        // until A has been erased and purge runs again.
        database.stubs().forEach([this](ZrDbStub& stub) {
            if (!ZrDbObjectId(&stub).isEffectivelyErased())
                look(stub);
        });
        for (const ZrHdrMethod& variable : *zrdbName2HdrMethod())
            if (variable.kind == ZrHdrMethod::kSymbol)
                add(std::get<ZrDbObjectId>(variable.get(database.header())));
        for (const zr::NamedBySetting& each : zr::namedBySettings(*database.database()))
            add(each.record);
        // These are kept even if nothing points to them.
        for (const ZrDbObjectId id :
             {database.modelSpace, database.paperSpace, database.layerZero, database.linetypeByLayer,
              database.linetypeByBlock, database.linetypeContinuous})
            add(id);
    }

    bool isNeeded(ZrDbObjectId id) const { return m_needed.at(id); }

private:
    void look(ZrDbStub& stub)
    {
        const ZrDbObject* const object = stub.slowObject();
        if (!object)
            return;
        zr::HardReferences references;
        // The object is written to a filer that collects its references, so no code for single
        // classes is needed. A pointer to itself doesn't make it needed.
        object->dwgOut(&references);
        for (ZrDbStub* pointer : references.pointers)
            if (pointer != &stub)
                add(pointer);
        // What entities own are parts of them.
        if (stub.flags & ZrDbStubFlag::Entity)
            for (ZrDbStub* owned : references.owned)
                add(owned);
        for (const ZrDbObjectId named : zr::symbolsOfOriginal(*object))
            add(named);
    }
    void add(ZrDbObjectId id)
    {
        // Ids that aren't candidates are ignored, so the map keeps just those that at() may be
        // asked for.
        if (const auto found = m_needed.find(id); found != m_needed.end())
            found->second = true;
    }

    std::unordered_map<ZrDbObjectId, bool> m_needed;
};

} // namespace

// Erases nothing itself: it cuts ids down to those that may be erased, in their order and without
// those already erased. All ids are checked first, so an error leaves the array as it was.
Zorv::ErrorStatus ZrDbDatabase::purge(ZrDbObjectIdArray& ids)
{
    for (const ZrDbObjectId id : ids)
        if (id.isNull() || id.database() != this)
            return id.isNull() ? Zorv::eNullId : Zorv::eOtherDatabase;
    // Has to come before Needs, which can only count references of objects it can reach.
    const zr::WholeDrawing whole(*m_imp);
    const Needs needs(*m_imp, ids);
    ZrDbObjectIdArray free;
    for (const ZrDbObjectId id : ids)
        if (!id.isErased() && !needs.isNeeded(id))
            free.append(id);
    ids = free;
    return Zorv::eOk;
}
