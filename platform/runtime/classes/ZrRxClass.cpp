/*
 * Answers questions about a class from its record, its row of ancestors and the extensions
 * attached to it. The class owns its record and deletes it, whereas the extension objects stay
 * their owners'. Questions about the parent rest on the row that the class tree keeps up to date.
 */
#include "runtime/ZrRxClass.h"

#include "runtime/classes/class_tree.h"

#include <algorithm>

constinit static ZrRxClassPlace place{L"ZrRxClass", L"ZrRxObject", nullptr};

ZrRxClass::ZrRxClass(ZrRxClassRecord* record) : m_record(record) {}

ZrRxClass::~ZrRxClass()
{
    delete m_record;
}

ZrRxClass* ZrRxClass::desc()
{
    return rxInit();
}

ZrRxClass* ZrRxClass::rxInit()
{
    return place.init();
}

ZrRxClass* ZrRxClass::isA() const
{
    return desc();
}

ZrRxClass* ZrRxClass::cast(const ZrRxObject* object)
{
    return const_cast<ZrRxClass*>(dynamic_cast<const ZrRxClass*>(object));
}

const wchar_t* ZrRxClass::name() const
{
    return m_record->name;
}

const wchar_t* ZrRxClass::dxfName() const
{
    return m_record->dxfName.empty() ? nullptr : m_record->dxfName.c_str();
}

const wchar_t* ZrRxClass::appName() const
{
    return m_record->appName.empty() ? nullptr : m_record->appName.c_str();
}

int ZrRxClass::proxyFlags() const
{
    return m_record->proxyFlags;
}

ZrRxClass* ZrRxClass::myParent() const
{
    // The row runs from the root to the class itself, so at depth 2 the parent is entry 1; a root
    // has depth 0.
    return m_depth > 0 ? const_cast<ZrRxClass*>(m_ancestors[m_depth - 1]) : nullptr;
}

ZrRxObject* ZrRxClass::create() const
{
    return m_record->creator ? m_record->creator() : nullptr;
}

// Hands back the replaced extension, which is not deleted here. With a null extension it only
// removes.
ZrRxObject* ZrRxClass::addX(const ZrRxClass* protocolClass, ZrRxObject* extension)
{
    ZrRxObject* replaced = delX(protocolClass);
    if (protocolClass && extension)
        m_record->extensions.push_back({protocolClass, extension});
    return replaced;
}

ZrRxObject* ZrRxClass::delX(const ZrRxClass* protocolClass)
{
    // Must be looked up before the entry goes, as it is the result.
    ZrRxObject* removed = getX(protocolClass);
    std::erase_if(m_record->extensions, [=](const auto& entry) { return entry.protocol == protocolClass; });
    return removed;
}

ZrRxObject* ZrRxClass::getX(const ZrRxClass* protocolClass) const
{
    for (const auto& [protocol, object] : m_record->extensions)
        if (protocol == protocolClass)
            return object;
    return nullptr;
}

ZrRxObject* ZrRxClass::queryX(const ZrRxClass* protocolClass) const
{
    // The nearest class wins, so an extension of a derived class hides its parent's.
    for (const ZrRxClass* aClass = this; aClass; aClass = aClass->myParent())
        if (ZrRxObject* found = aClass->getX(protocolClass))
            return found;
    return nullptr;
}

ZrRxAttributeCollection& ZrRxClass::attributes() const
{
    return m_record->attributes;
}
