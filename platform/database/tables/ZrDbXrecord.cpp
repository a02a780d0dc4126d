/*
 * Keeps a chain of resbuf values that belongs to the record: callers give and get copies, and the
 * old chain is released when a new one replaces it or the record goes.
 */
#include "database/ZrDbXrecord.h"

#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbXrecord, L"ZrDbObject", zrrxInstantiateClass<ZrDbXrecord>, 0, L"XRECORD")

namespace
{

class Data : public ZrDbImpObject
{
public:
    ~Data() override { zrutRelRb(list); }

    resbuf* list = nullptr;
};

Data& data(const ZrDbXrecord* record)
{
    return static_cast<Data&>(*record->imp());
}

} // namespace

ZrDbXrecord::ZrDbXrecord() : ZrDbObject(new Data) {}

// The copy belongs to the caller, who has to release it.
resbuf* ZrDbXrecord::rbChain() const
{
    return zrutCopyRb(data(this).list);
}

Zorv::ErrorStatus ZrDbXrecord::setFromRbChain(const resbuf* list)
{
    if (const Zorv::ErrorStatus status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    resbuf* const copy = zrutCopyRb(list); // first: it may be the present one
    zrutRelRb(data(this).list);
    data(this).list = copy;
    return Zorv::eOk;
}

void ZrDbXrecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    zr::writeList(*filer, data(this).list);
}

Zorv::ErrorStatus ZrDbXrecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    // A record may be read into again, so the chain it holds has to go first.
    zrutRelRb(data(this).list);
    // Kept whatever the outcome; a failure shows in the filer's status.
    data(this).list = zr::readList(*filer);
    return filer->filerStatus();
}
