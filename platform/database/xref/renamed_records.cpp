#include "database/xref/renamed_records.h"

#include <algorithm>
#include <set>

#include "database/base/layers_of_programs.h"
#include "database/clone/cloner.h"
#include "database/clone/layer_looks.h"
#include "database/exchange_files.h"
#include "database/external_references.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/xref/loader.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"

namespace zr
{
namespace
{

struct NewName {
    ZrDbObjectId record;
    ZrString before, now;
};
using NewNames = std::vector<NewName>;

ZrString nameOf(ZrDbObjectId reference)
{
    return ZrDbObjectPointer<ZrDbBlockTableRecord>(reference)->getName();
}

// Read from the stub, so the object needn't be opened. The id must not be null.
std::uint64_t handleOf(ZrDbObjectId id)
{
    return static_cast<ZrDbStub*>(id)->handle;
}

// Null: nothing has that name.
ZrDbObjectId holderOf(const NewName& name)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(static_cast<ZrDbStub*>(name.record)->owner);
    ZrDbObjectId holder;
    if (table)
        table->getAt(name.now, holder);
    return holder;
}

// A name that another one keeps isn't free.
void leaveOutTaken(NewNames& names)
{
    const auto isMoving = [&](ZrDbObjectId record) {
        return std::ranges::find(names, record, &NewName::record) != names.end();
    };
    // One pass isn't enough: a record that loses its new name stays where it is, and so blocks
    // whoever wanted its old one. If A wants the name of B, and B that of X, which doesn't move, B
    // is dropped first and then A.
    while (std::erase_if(names, [&](const NewName& each) {
        const ZrDbObjectId holder = holderOf(each);
        return !holder.isNull() && !isMoving(holder);
    }))
        ;
}

// Variants of a plan that were both worked on have given the same handle to others, but know theirs by name.
bool keepsName(const ZrDbSymbolTableRecord& original, const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(original.ownerId());
    // Looks in the table that the original lies in, without the prefix: for "site|walls" it asks
    // for "walls".
    return table && table->has(name.substr(name.find(L'|') + 1));
}

NewNames newNames(const ZrDbDatabase& host, const ZrDbDatabase& referenced, const ZrString& reference,
                  const ShownRecords& before, bool isOtherFile)
{
    NewNames names;
    forEachDependentRecord(host, reference, [&](const ZrDbSymbolTable&, const ZrDbSymbolTableRecord& record) {
        const auto known = before.originals.find(handleOf(record.objectId()));
        if (known == before.originals.end())
            return;
        ZrDbObjectId id;
        referenced.getZrDbObjectId(id, false, ZrDbHandle(known->second));
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> original(id);
        const ZrString now = original ? reference + L"|" + original->getName() : ZrString();
        if (original && record.getName() != now && !(isOtherFile && keepsName(*original, record.getName())))
            names.push_back({record.objectId(), record.getName(), now});
    });
    leaveOutTaken(names);
    return names;
}

Zorv::ErrorStatus rename(ZrDbObjectId record, const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> open(record, ZrDb::kForWrite);
    return open ? giveName(*open, name) : open.openStatus();
}

// Some may have exchanged their names, or passed them on.
void renameAll(NewNames names)
{
    while (!names.empty()) {
        const auto isDone = [](const NewName& each) {
            // Only a taken name is tried again. Any other failure counts as done, or a record that
            // can't be opened would keep the loop going forever.
            return rename(each.record, each.now) != Zorv::eKeyExists;
        };
        if (std::erase_if(names, isDone) == 0) {
            // A whole round without progress means a circle. If A and B exchange names, A gets a
            // free name for now, B can then take the old one of A, and A takes that of B in the
            // round after. This works because leaveOutTaken kept only names whose holders move as
            // well.
            const ZrDbObjectId first = names.front().record;
            const ZrDbObjectPointer<ZrDbSymbolTable> table(static_cast<ZrDbStub*>(first)->owner);
            rename(first, freeName(*table, names.front().now));
        }
    }
}

ZrString listed(const std::vector<ZrString>& layers)
{
    ZrString names;
    for (const ZrString& each : readable(layers))
        names += (names.empty() ? L"" : L", ") + each.substr(each.find(L'|') + 1);
    return names;
}

// In another file they may as well be others.
void tellHiddenUnderNewNames(const ZrString& reference, const NewNames& names)
{
    std::vector<ZrString> hidden;
    for (const NewName& each : names)
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(each.record);
            record && isHiddenLayer(*record))
            hidden.push_back(each.now);
    if (!hidden.empty())
        reportReference(
            ZrString::format(databaseText(Message::ReferenceLayersStayHidden), reference, listed(hidden)));
}

// Nobody knows what became of them.
void tellHiddenThatGo(const ZrDbDatabase& host, const ZrString& reference, const ZrDbIdMapping& loaded)
{
    std::set<ZrDbObjectId> present;
    std::vector<ZrString> come, gone;
    for (const ZrDbIdPair& pair : loaded.pairs()) {
        // Whatever the mapping leads to still has an original; dependent records outside it have
        // lost theirs.
        present.insert(pair.value);
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(pair.value);
        if (layer && pair.isCloned)
            come.push_back(layer->getName());
    }
    forEachDependentRecord(host, reference, [&](const ZrDbSymbolTable&, const ZrDbSymbolTableRecord& record) {
        if (!present.contains(record.objectId()) && isHiddenLayer(record))
            gone.push_back(record.getName());
    });
    // Told only if both happened: a hidden layer may then be back, visible, under a name that
    // nobody hid.
    if (!come.empty() && !gone.empty())
        reportReference(ZrString::format(databaseText(Message::ReferenceLayersGone), reference, listed(gone),
                                         listed(come)));
}

} // namespace

bool isHiddenLayer(const ZrDbSymbolTableRecord& record)
{
    const auto* const layer = ZrDbLayerTableRecord::cast(&record);
    // Viewports are fetched for layers only; for linetypes and styles the answer is no.
    const ZrDbObjectIdArray viewports = layer ? record.database()->getViewportArray() : ZrDbObjectIdArray();
    return layer &&
           (layer->isOff() || layer->isFrozen() || std::ranges::any_of(viewports, [&](ZrDbObjectId id) {
                const ZrDbObjectPointer<ZrDbViewport> viewport(id);
                return viewport && viewport->isLayerFrozenInViewport(layer->objectId());
            }));
}

void followNewNames(ZrDbDatabase& host, const ZrDbDatabase& referenced, ZrDbObjectId reference)
{
    const ShownRecords& before = host.imp()->references().shownRecords[handleOf(reference)];
    const ZrString drawing = zrdbOriginOfFile(referenced);
    const bool hasHandles = referenced.originalFileVersion() != zrdbRelease12; // of layers
    // Handles say something only within one drawing. At the first load nothing was kept, so the
    // origins differ and this ends here.
    if (drawing.empty() || before.drawing != drawing || !hasHandles)
        return;
    const bool isOtherFile = zrdbIsFromOtherFile(referenced);
    const NewNames names = newNames(host, referenced, nameOf(reference), before, isOtherFile);
    if (names.empty())
        return;
    if (isOtherFile)
        tellHiddenUnderNewNames(nameOf(reference), names);
    renameAll(names);
    // These settings hold layers by name, so renaming the records doesn't reach them. renameAll
    // worked on a copy, so the list still has all pairs of old and new names.
    renameLayersOfPrograms(host, [&](ZrString& layer) {
        const auto renamed =
            std::ranges::find_if(names, [&](const NewName& each) { return each.before.equalsNoCase(layer); });
        if (renamed == names.end())
            return false;
        layer = renamed->now;
        return true;
    });
}

void keepShownRecords(const ZrDbDatabase& host, const ZrDbDatabase& referenced, ZrDbObjectId reference,
                      const ZrDbIdMapping& loaded)
{
    ShownRecords& shown = host.imp()->references().shownRecords[handleOf(reference)];
    const ZrString drawing = zrdbOriginOfFile(referenced);
    // Has to be compared before shown is overwritten below.
    const bool isOther = shown.drawing != drawing;
    std::set<std::uint64_t>& replaced = host.imp()->references().replaced;
    replaced.erase(handleOf(reference));
    // Marked if the drawing has no origin to compare, or if records of another one were shown here
    // before. A first load with an origin marks nothing.
    if (drawing.empty() || // names may be given anew each time
        (isOther && !shown.originals.empty()))
        replaced.insert(handleOf(reference));
    if (isOther || referenced.getFingerprintGuid().empty())
        tellHiddenThatGo(host, nameOf(reference), loaded);
    shown = {.drawing = drawing, .originals = {}};
    // Keyed by the host's handle, the way newNames looks it up. Pairs without a source, and
    // objects that aren't symbol records, are of no use there.
    for (const ZrDbIdPair& pair : loaded.pairs())
        if (!pair.key.isNull() && ZrDbObjectPointer<ZrDbSymbolTableRecord>(pair.value))
            shown.originals[handleOf(pair.value)] = handleOf(pair.key);
}

} // namespace zr
