// What the program knows about a class: its name, its parents, how to make an object, what extends it.
#pragma once

#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class ZrRxAttributeCollection;
class ZrRxMemberCollectionBuilder;
struct ZrRxClassRecord;

using ZrRxCreator = ZrRxObject* (*)();
using ZrRxMemberBuilder = void (*)(ZrRxMemberCollectionBuilder&, void* userData);
using ZrRxClassCallback = void (*)(ZrRxClass*, void* userData);

class ZrRxClass : public ZrRxObject
{
public:
    ~ZrRxClass() override;

    static ZrRxClass* desc();
    static ZrRxClass* rxInit();
    static ZrRxClass* cast(const ZrRxObject* object);
    ZrRxClass* isA() const override;

    const wchar_t* name() const;
    const wchar_t* dxfName() const; // null without one
    const wchar_t* appName() const; // null without one
    int proxyFlags() const;
    ZrRxClass* myParent() const; // null also while the parent isn't there yet

    // The class itself counts. One comparison: display and selection ask for each entity.
    bool isDerivedFrom(const ZrRxClass* other) const noexcept
    {
        return other && other->m_depth <= m_depth && m_ancestors[other->m_depth] == other;
    }

    ZrRxObject* create() const; // the caller's; null when its objects aren't made by name

    // Protocol extensions: what objects of this class and below answer for a protocol.
    ZrRxObject* addX(const ZrRxClass* protocolClass, ZrRxObject* extension); // answers the one it replaces
    ZrRxObject* delX(const ZrRxClass* protocolClass);                        // answers the removed one
    ZrRxObject* getX(const ZrRxClass* protocolClass) const;                  // this class alone
    ZrRxObject* queryX(const ZrRxClass* protocolClass) const;                // this class and its parents

    ZrRxAttributeCollection& attributes() const;

protected:
    explicit ZrRxClass(ZrRxClassRecord* record); // takes it over

private:
    friend class ZrRxClassTree;
    friend class ZrRxOverrule;
    friend class ZrRxOverruleIterator;

    int m_overrules = 0; // registered ones of this kind
    int m_depth = 0;
    const ZrRxClass* const* m_ancestors = nullptr; // from the root down to this class
    ZrRxClassRecord* m_record;
};

// Registers a class under its name, and links it to its parent as soon as that is there.
ZrRxClass* newZrRxClass(const wchar_t* name, const wchar_t* parent, int proxyFlags = 0,
                        ZrRxCreator creator = nullptr, const wchar_t* dxfName = nullptr,
                        const wchar_t* appName = nullptr, int version = 0, int maintenanceVersion = 0,
                        ZrRxClassCallback callback = nullptr, ZrRxMemberBuilder members = nullptr,
                        void* userData = nullptr);
// Frees it with its extensions' places. Whoever kept it through the macros below has null afterwards.
void deleteZrRxClass(ZrRxClass* aClass);           // it stays while open drawings have objects of it
ZrRxClass* zrrxFindZrRxClass(const wchar_t* name); // null when unknown
void zrrxBuildClassHierarchy();                    // links what could not be linked yet; cheap to repeat

template <class T> ZrRxObject* zrrxInstantiateClass()
{
    return new T;
}
template <class T> bool zrrxIsKindOf(const ZrRxObject* object)
{
    return object && T::cast(object);
}
ZrRxObject* zrrxCreate(const wchar_t* className); // the caller's; null when unknown or not made by name

// Where a C++ class keeps its description: found by name once.
class ZrRxClassPlace
{
public:
    constexpr ZrRxClassPlace(const wchar_t* name, const wchar_t* parent, ZrRxCreator creator,
                             int proxyFlags = 0, const wchar_t* dxfName = nullptr,
                             const wchar_t* appName = nullptr, ZrRxMemberBuilder members = nullptr)
        : m_name(name), m_parent(parent), m_creator(creator), m_proxyFlags(proxyFlags), m_dxfName(dxfName),
          m_appName(appName), m_members(members)
    {
    }

    ZrRxClass* get() { return m_class ? m_class : find(); }
    ZrRxClass* init(); // creates it; another class of that name ends the program
    bool covers(const ZrRxObject* object)
    {
        const ZrRxClass* actual = object ? object->isA() : nullptr;
        return actual && actual->isDerivedFrom(get());
    }
    ZrRxClass** address() { return &m_class; }

private:
    ZrRxClass* find();

    ZrRxClass* m_class = nullptr;
    const wchar_t *m_name, *m_parent;
    ZrRxCreator m_creator;
    int m_proxyFlags;
    const wchar_t *m_dxfName, *m_appName;
    ZrRxMemberBuilder m_members;
};

// In the source. Parent's name, creator or nullptr; then, if needed, proxy flags, names in exchange files and
// of the application, and the builder of its members.
#define ZR_RX_CLASS(ClassName, parent, ...) ZR_RX_NAMED_CLASS(ClassName, L"" #ClassName, parent, __VA_ARGS__)

// The same for a class whose name for the program is not its own.
#define ZR_RX_NAMED_CLASS(ClassName, name, parent, ...)                                                      \
    constinit ZrRxClassPlace ClassName::rxPlace{name, parent, __VA_ARGS__};                                  \
    ZrRxClass* ClassName::desc()                                                                             \
    {                                                                                                        \
        return rxPlace.get();                                                                                \
    }                                                                                                        \
    ZrRxClass* ClassName::rxInit()                                                                           \
    {                                                                                                        \
        return rxPlace.init();                                                                               \
    }                                                                                                        \
    ZrRxClass* ClassName::isA() const                                                                        \
    {                                                                                                        \
        return rxPlace.get();                                                                                \
    }                                                                                                        \
    ClassName* ClassName::cast(const ZrRxObject* object)                                                     \
    {                                                                                                        \
        return rxPlace.covers(object) ? static_cast<ClassName*>(const_cast<ZrRxObject*>(object)) : nullptr;  \
    }

// The same, and registered with all others of the core when the program starts.
#define ZR_RX_QUEUED_CLASS(ClassName, parent, ...)                                                           \
    ZR_RX_CLASS(ClassName, parent, __VA_ARGS__)                                                              \
    [[maybe_unused]] static const int ZR_RX_JOIN(zrrxQueued, __COUNTER__) =                                  \
        zrrxQueueClassForInitialization(ClassName::rxPlace.address(), [] { ClassName::rxInit(); });

#define ZR_RX_JOIN(a, b) ZR_RX_JOIN_NOW(a, b)
#define ZR_RX_JOIN_NOW(a, b) a##b

// The core's queue of classes that static initialisers fill.
int zrrxQueueClassForInitialization(ZrRxClass** place, void (*init)());
