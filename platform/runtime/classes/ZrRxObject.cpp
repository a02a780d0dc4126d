/*
 * Gives objects their default behaviour: no clone, no copying, no order, equality by identity.
 * Questions of kind and extensions go through isA to the class that it names.
 */
#include "runtime/object_ends.h"
#include "runtime/ZrRxClass.h"

constinit static ZrRxClassPlace place{L"ZrRxObject", nullptr, nullptr};

namespace
{
void (*endNotice)(const ZrRxObject*) = nullptr;
} // namespace

void zr::setObjectEndNotice(void (*notice)(const ZrRxObject* object))
{
    endNotice = notice;
}

// By now the derived parts are gone, so the notice gets little more than an address: a virtual
// call from it ends at ZrRxObject.
ZrRxObject::~ZrRxObject()
{
    if (endNotice)
        endNotice(this);
}

ZrRxClass* ZrRxObject::desc()
{
    return rxInit();
}

ZrRxClass* ZrRxObject::rxInit()
{
    return place.init();
}

ZrRxClass* ZrRxObject::isA() const
{
    return desc();
}

ZrRxObject* ZrRxObject::clone() const
{
    return nullptr;
}

Zorv::ErrorStatus ZrRxObject::copyFrom(const ZrRxObject*)
{
    return Zorv::eNotApplicable;
}

bool ZrRxObject::isEqualTo(const ZrRxObject* other) const
{
    return this == other;
}

ZrRx::Ordering ZrRxObject::comparedTo(const ZrRxObject*) const
{
    return ZrRx::Ordering::None;
}

bool ZrRxObject::isKindOf(const ZrRxClass* aClass) const
{
    const ZrRxClass* actual = isA();
    return actual && actual->isDerivedFrom(aClass);
}

ZrRxObject* ZrRxObject::subQueryX(const ZrRxClass* protocolClass) const
{
    const ZrRxClass* actual = isA();
    return actual ? actual->queryX(protocolClass) : nullptr;
}
