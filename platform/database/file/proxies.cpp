#include "database/ZrDbProxyObject.h"

#include <vector>

#include "database/base/stub_store.h"
#include "database/file/source.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"

ZR_RX_CLASS(ZrDbProxyObject, L"ZrDbObject", zrrxInstantiateClass<ZrDbProxyObject>)
ZR_RX_CLASS(ZrDbProxyEntity, L"ZrDbEntity", zrrxInstantiateClass<ZrDbProxyEntity>)

namespace
{

// The rest of the record, from where the known classes stop.
template <class Base> class Data : public Base
{
public:
    std::vector<unsigned char> bytes;

    void write(ZrDbDwgFiler& filer) const { filer.writeBytes(bytes.data(), bytes.size()); }
    void read(ZrDbDwgFiler& filer)
    {
        bytes.resize(filer.bytesLeft());
        filer.readBytes(bytes.data(), bytes.size());
    }
};
using ObjectData = Data<ZrDbImpObject>;
using EntityData = Data<ZrDbImpEntity>;

} // namespace

ZrDbProxyObject::ZrDbProxyObject() : ZrDbObject(new ObjectData) {}

void ZrDbProxyObject::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    static_cast<const ObjectData*>(imp())->write(*filer);
}

Zorv::ErrorStatus ZrDbProxyObject::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    static_cast<ObjectData*>(imp())->read(*filer);
    return filer->filerStatus();
}

ZrDbProxyEntity::ZrDbProxyEntity() : ZrDbEntity(new EntityData) {}

void ZrDbProxyEntity::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    static_cast<const EntityData*>(imp())->write(*filer);
}

Zorv::ErrorStatus ZrDbProxyEntity::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    static_cast<EntityData*>(imp())->read(*filer);
    return filer->filerStatus();
}

ZrDbZombieArray zrdbUnknownObjects(const ZrDbDatabase* drawing)
{
    ZrDbImpDatabase& database = *drawing->imp();
    const std::vector<zr::FileClass>& inFile = database.source().classes;
    std::vector<int> counts(inFile.size());
    const auto isUnknown = [&](std::size_t number) { return !inFile[number].name.empty(); };
    bool isAnyUnknown = false;
    for (std::size_t number = 1; number < inFile.size(); ++number)
        isAnyUnknown |= isUnknown(number);
    if (isAnyUnknown)
        database.stubs().forEach([&](const ZrDbStub& stub) {
            if (stub.classIndex < counts.size() && !stub.isErased())
                ++counts[stub.classIndex];
        });
    ZrDbZombieArray found;
    for (std::size_t number = 1; number < inFile.size(); ++number)
        if (isUnknown(number) && counts[number])
            found.push_back({inFile[number].name, counts[number]});
    return found;
}
