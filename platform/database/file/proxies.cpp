#include "database/ZrDbProxyObject.h"

#include <vector>

#include "database/ZrDbDwgFiler.h"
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
