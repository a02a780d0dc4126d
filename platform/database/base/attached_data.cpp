// What programs attach to objects: extended data and the extension dictionary.
#include <algorithm>

#include "database/base/changes.h"
#include "database/base/layers_of_programs.h"
#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbObjectReactor.h"
#include "geometry/matrices.h"

namespace
{

constexpr short programName = 1001;

// Extended data names objects by their handles: what a damaged file has there is no address.
class ExtendedDataFiler : public ZrDbDwgUndoFiler
{
public:
    ExtendedDataFiler() : ZrDbDwgUndoFiler(kCopy) {}

protected:
    ZrDbObjectId readId() override { return ZrDbDwgUndoFiler::readId(), ZrDbObjectId(); }
};

ValueList unpack(const std::vector<unsigned char>& bytes)
{
    if (bytes.empty())
        return nullptr;
    ExtendedDataFiler filer;
    filer.beginReading(bytes.data(), bytes.size());
    return ValueList(zr::readList(filer));
}

bool names(const resbuf* item, const ZrString& program)
{
    return item->restype == programName && program.equalsNoCase(item->value.stringValue);
}

// Cuts the program's part out of the list; null when it has none.
ValueList takePart(ValueList& list, const ZrString& program)
{
    resbuf* whole = list.release();
    resbuf** start = &whole;
    while (*start && !names(*start, program))
        start = &(*start)->next;
    resbuf* const part = *start;
    resbuf** end = part ? &part->next : start;
    while (*end && (*end)->restype != programName)
        end = &(*end)->next;
    if (part) {
        resbuf* const rest = *end;
        *end = nullptr;
        *start = rest;
    }
    list.reset(whole);
    return ValueList(part);
}

void append(ValueList& list, ValueList part)
{
    resbuf* whole = list.release();
    resbuf** end = &whole;
    while (*end)
        end = &(*end)->next;
    *end = part.release();
    list.reset(whole);
}

bool isRegistered(const ZrDbDatabase* database, const wchar_t* program)
{
    if (!database)
        return true; // checked when somebody reads it
    const ZrDbObjectPointer<ZrDbRegAppTable> programs(database->tableId(SymbolKind::Application));
    return programs && programs->has(program);
}

} // namespace

int zrdbExtendedDataSize(const resbuf* list)
{
    return list ? static_cast<int>(zr::packedList(list).size()) : 0;
}

ValueList zrdbDataOfPrograms(const ZrDbObject& object)
{
    ValueList list(object.xData());
    if (list)
        takePart(list, zr::originalProgram);
    return list;
}

resbuf* ZrDbObject::xData(const wchar_t* application) const
{
    ValueList list = m_imp->extras() ? unpack(m_imp->extras()->xdata) : nullptr;
    if (!application || !*application || !list)
        return list.release();
    return takePart(list, application).release();
}

Zorv::ErrorStatus ZrDbObject::setXData(const resbuf* list)
{
    if (!list || list->restype != programName)
        return Zorv::eBadArgument;
    ValueList all = m_imp->extras() ? unpack(m_imp->extras()->xdata) : nullptr;
    ValueList given(zrutCopyRb(list));
    takePart(given, zr::originalProgram); // another object's, which left it its data
    while (given) {
        const ZrString program = given->value.stringValue;
        if (!isRegistered(database(), program))
            return Zorv::eKeyNotFound;
        ValueList part = takePart(given, program);
        takePart(all, program);
        if (part->next)
            append(all, std::move(part));
    }
    ValueList original = takePart(all, zr::originalProgram);
    std::vector<unsigned char> bytes = zr::packedList(all.get());
    if (bytes.size() > mostExtendedData)
        return Zorv::eObjectTooLarge;
    if (original) {
        append(all, std::move(original));
        bytes = zr::packedList(all.get());
    }
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    m_imp->needExtras().xdata = std::move(bytes);
    m_imp->updateStubFlags();
    zr::tellListeners(this, [this](ZrDbObjectReactor& r) { r.modifiedXData(this); });
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbObject::copyXData(const ZrDbObject* from)
{
    if (!from)
        return Zorv::eNullObject;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const ZrDbImpObject::Extras* const theirs = from->m_imp->extras();
    m_imp->needExtras().xdata = theirs ? theirs->xdata : std::vector<unsigned char>();
    m_imp->updateStubFlags();
    return Zorv::eOk;
}

void zr::transformXData(ZrDbImpObject& object, const ZrGeMatrix3d& matrix)
{
    enum : short { Position = 1011, Displacement = 1012, Direction = 1013, Distance = 1041, Factor = 1042 };
    if (!object.extras() || object.extras()->xdata.empty())
        return;
    const ValueList list = unpack(object.extras()->xdata);
    for (resbuf* item = list.get(); item; item = item->next) {
        double* const place = item->value.pointValue;
        const auto read = [&] { return ZrGePoint3d(place[0], place[1], place[2]); };
        const auto write = [&](const ZrGePoint3d& point) { std::copy_n(point.data(), 3, place); };
        switch (item->restype) {
        case Position: write(matrix * read()); break;
        case Displacement: write(ZrGePoint3d() + matrix * read().asVector()); break;
        case Direction:
            if (const ZrGeVector3d turned = matrix * read().asVector(); !turned.isZeroLength())
                write(ZrGePoint3d() + turned.normal() * read().asVector().length());
            break;
        case Distance:
        case Factor: item->value.realValue *= matrix.scale(); break;
        default: break;
        }
    }
    object.needExtras().xdata = packedList(list.get());
}

static bool renameLayers(resbuf* list, const zr::NewLayerName& rename)
{
    constexpr short layer = 1003;
    bool hasChanged = false;
    for (resbuf* item = list; item; item = item->next) {
        ZrString name = item->restype == layer ? item->value.stringValue : L"";
        if (name.empty() || !rename(name))
            continue;
        zrutDelString(item->value.stringValue);
        item->value.stringValue = strsave(name);
        hasChanged = true;
    }
    return hasChanged;
}

void zr::renameLayersOfPrograms(ZrDbDatabase& drawing, const NewLayerName& rename)
{
    ZrDbObjectIdArray owners; // also of erased ones, which may come back
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        if (stub.has(ZrDbStubFlag::HasXData))
            owners.append(&stub);
    });
    for (const ZrDbObjectId id : owners) {
        ZrDbObjectPointer<ZrDbObject> seen(id, ZrDb::kForRead, true);
        const ValueList list(seen ? seen->xData() : nullptr);
        seen.close();
        ZrDbObject* owner = nullptr;
        if (!renameLayers(list.get(), rename) ||
            zrdbForceOpenObjectOnLockedLayer(owner, id, true) != Zorv::eOk)
            continue;
        if (owner->assertWriteEnabled(true, false) == Zorv::eOk)
            owner->imp()->needExtras().xdata = packedList(list.get());
        owner->close();
    }
}

ZrDbObjectId ZrDbObject::extensionDictionary() const
{
    const ZrDbObjectId id = m_imp->extras() ? m_imp->extras()->extensionDictionary : ZrDbObjectId();
    return id.isErased() ? ZrDbObjectId() : id;
}

Zorv::ErrorStatus ZrDbObject::createExtensionDictionary()
{
    ZrDbImpDatabase* const database = m_imp->database();
    if (!database)
        return Zorv::eNotInDb;
    if (!extensionDictionary().isNull())
        return Zorv::eKeyExists;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    auto* const dictionary = new ZrDbDictionary;
    if (const Zorv::ErrorStatus status = database->add(dictionary, objectId()); status != Zorv::eOk) {
        delete dictionary;
        return status;
    }
    m_imp->needExtras().extensionDictionary = dictionary->objectId();
    return dictionary->close();
}

Zorv::ErrorStatus zrdbAttach(ZrDbObject* object, const wchar_t* key, ZrDbObject* attached)
{
    if (object->extensionDictionary().isNull())
        if (const Zorv::ErrorStatus status = object->createExtensionDictionary(); status != Zorv::eOk)
            return status;
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(object->extensionDictionary(), ZrDb::kForWrite);
    ZrDbObjectId id;
    return dictionary ? dictionary->setAt(key, attached, id) : dictionary.openStatus();
}

ZrDbObjectId zrdbAttached(const ZrDbObject* object, const wchar_t* key)
{
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(object->extensionDictionary());
    ZrDbObjectId id;
    return dictionary && dictionary->getAt(key, id) == Zorv::eOk && !id.isErased() ? id : ZrDbObjectId();
}

Zorv::ErrorStatus ZrDbObject::releaseExtensionDictionary()
{
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(extensionDictionary(), ZrDb::kForWrite);
    if (!dictionary)
        return dictionary.openStatus();
    if (dictionary->numEntries() > 0)
        return Zorv::eInUse;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    m_imp->needExtras().extensionDictionary = {};
    return dictionary->erase();
}
