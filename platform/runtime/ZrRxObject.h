// The base of all classes that the program knows by name. An object is a vtable and nothing else; the
// description of its class is in ZrRxClass.h.
#pragma once

#include "runtime/status.h"

class ZrRxClass;
class ZrRxClassPlace;

namespace ZrRx
{

enum class Ordering { Less = -1, Equal = 0, Greater = 1, None = 2 };

} // namespace ZrRx

class ZrRxObject
{
public:
    virtual ~ZrRxObject();

    static ZrRxClass* desc();
    static ZrRxClass* rxInit();
    static ZrRxObject* cast(const ZrRxObject* object) { return const_cast<ZrRxObject*>(object); }

    virtual ZrRxClass* isA() const;
    virtual ZrRxObject* clone() const; // null: can't be copied
    virtual Zorv::ErrorStatus copyFrom(const ZrRxObject* other);
    virtual bool isEqualTo(const ZrRxObject* other) const; // the same object, unless a class knows better
    virtual ZrRx::Ordering comparedTo(const ZrRxObject* other) const;

    bool isKindOf(const ZrRxClass* aClass) const;
    // What extends this object for a protocol, or null.
    ZrRxObject* queryX(const ZrRxClass* protocolClass) const { return subQueryX(protocolClass); }

protected:
    ZrRxObject() = default;
    ZrRxObject(const ZrRxObject&) = default;
    ZrRxObject& operator=(const ZrRxObject&) = default;

    virtual ZrRxObject* subQueryX(const ZrRxClass* protocolClass) const;
};

// First thing in the class; the members after it are private until said otherwise.
//   desc    the description of the class
//   cast    the object, or null when it is of another class
//   rxInit  registers the class; its owner calls it
#define ZR_RX_MEMBERS(ClassName)                                                                             \
public:                                                                                                      \
    static ZrRxClass* desc();                                                                                \
    static ZrRxClass* rxInit();                                                                              \
    static ClassName* cast(const ZrRxObject* object);                                                        \
    ZrRxClass* isA() const override;                                                                         \
                                                                                                             \
    static ZrRxClassPlace rxPlace;                                                                           \
                                                                                                             \
private:
