/*
 * Finds members of classes by name, keeps their attributes, and sends reads and writes of
 * properties through overrules. ZrRxProperty::getValue and setValue start with the property's
 * first overrule; one that calls the base version passes the call on to the next, and behind the
 * last stands the property's own subGetValue or subSetValue. Attributes belong to their collection
 * and are deleted with it. Overrules are merely pointed to, so they have to be removed from a
 * member before they die.
 */
#include "runtime/ZrRxMember.h"

#include "runtime/classes/class_tree.h"
#include "runtime/classes/system.h"
#include "runtime/ZrRxResourceInstance.h"

ZR_RX_CLASS(ZrRxAttribute, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxUnitTypeAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxRefersToAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxDisplayAsAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxLocalizedNameAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxDescriptionAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxUiPlacementAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxCOMAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxFlagsAttribute, L"ZrRxAttribute", nullptr)
ZR_RX_CLASS(ZrRxMember, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxProperty, L"ZrRxMember", nullptr)
ZR_RX_CLASS(ZrRxMethod, L"ZrRxMember", nullptr)
ZR_RX_CLASS(ZrRxMemberOverrule, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxPropertyOverrule, L"ZrRxMemberOverrule", nullptr)

void zr::registerMemberClasses()
{
    // ZrRxAttribute, ZrRxMember and ZrRxMemberOverrule come before the classes derived from them.
    ZrRxAttribute::rxInit();
    ZrRxUnitTypeAttribute::rxInit();
    ZrRxRefersToAttribute::rxInit();
    ZrRxDisplayAsAttribute::rxInit();
    ZrRxLocalizedNameAttribute::rxInit();
    ZrRxDescriptionAttribute::rxInit();
    ZrRxUiPlacementAttribute::rxInit();
    ZrRxCOMAttribute::rxInit();
    ZrRxFlagsAttribute::rxInit();
    ZrRxMember::rxInit();
    ZrRxProperty::rxInit();
    ZrRxMethod::rxInit();
    ZrRxMemberOverrule::rxInit();
    ZrRxPropertyOverrule::rxInit();
}

ZrRxAttributeCollection::~ZrRxAttributeCollection()
{
    for (ZrRxAttribute* attribute : m_attributes)
        delete attribute;
}

void ZrRxAttributeCollection::add(ZrRxAttribute* attribute)
{
    // The same object again is turned away here; else the replacement below would delete it and
    // then store its address.
    if (!attribute || m_attributes.contains(attribute))
        return;
    remove(attribute->isA());
    m_attributes.append(attribute);
}

bool ZrRxAttributeCollection::remove(const ZrRxClass* attributeClass)
{
    ZrRxAttribute* found = get(attributeClass);
    // If nothing was found this looks for null, which isn't in the array, as add refuses it;
    // deleting null does nothing.
    m_attributes.removeFirst(found);
    delete found;
    return found != nullptr;
}

ZrRxAttribute* ZrRxAttributeCollection::get(const ZrRxClass* attributeClass) const
{
    // An attribute of a derived class matches too, and the first match wins.
    for (ZrRxAttribute* attribute : m_attributes)
        if (attribute->isKindOf(attributeClass))
            return attribute;
    return nullptr;
}

ZrRxMember::~ZrRxMember() = default;

ZrString ZrRxMember::subLocalName() const
{
    const auto* name = m_attributes.get<ZrRxLocalizedNameAttribute>();
    ZrString text;
    // The plain name serves when there is no such attribute, or no text for its message.
    return name && ZrRxResourceInstance::globalResource().tryLoadString(name->message, text) ? text : m_name;
}

void ZrRxMemberCollectionBuilder::add(ZrRxMember* member)
{
    member->m_owner = m_owner;
    m_members.append(member);
}

const ZrRxMemberQueryEngine* ZrRxMemberQueryEngine::theEngine()
{
    static constexpr ZrRxMemberQueryEngine engine;
    return &engine;
}

ZrRxMember* ZrRxMemberQueryEngine::find(const ZrRxObject* object, const wchar_t* name,
                                        const ZrRxMemberQueryContext* context) const
{
    return object ? find(object->isA(), name, context) : nullptr;
}

ZrRxMember* ZrRxMemberQueryEngine::find(const ZrRxClass* aClass, const wchar_t* name,
                                        const ZrRxMemberQueryContext*) const
{
    // Climbs from the class to its root, so a member hides one of the same name in an ancestor.
    // The context has no influence.
    for (; aClass; aClass = aClass->myParent())
        for (ZrRxMember* member : ZrRxClassTree::membersOf(aClass))
            if (ZrString(member->name()) == name)
                return member;
    return nullptr;
}

std::unique_ptr<ZrRxMemberIterator>
ZrRxMemberQueryEngine::newMemberIterator(const ZrRxObject* object, const ZrRxMemberQueryContext*) const
{
    ZrArray<const ZrRxClass*> line;
    for (const ZrRxClass* aClass = object ? object->isA() : nullptr; aClass; aClass = aClass->myParent())
        line.append(aClass);
    ZrArray<ZrRxMember*> members;
    // The line begins with the object's own class, so going backwards puts the members of
    // ancestors first. A null object gives an iterator over nothing.
    for (int i = line.length() - 1; i >= 0; --i)
        members.append(ZrRxClassTree::membersOf(line[i]));
    return std::make_unique<ZrRxMemberIterator>(members);
}

Zorv::ErrorStatus ZrRxMemberOverrule::addOverrule(ZrRxMember* member, ZrRxMemberOverrule* overrule,
                                                  bool addAtLast)
{
    if (!member || !overrule)
        return Zorv::eBadArgument;
    // Twice in the list, an overrule could send calls round for good: in X, Y, X the place of X is
    // found at 0 again, and Y follows once more.
    if (member->m_overrules.contains(overrule))
        return Zorv::eKeyExists;
    member->m_overrules.append(overrule);
    // The front is asked first. With A in the list, adding B gives B, A; with addAtLast it gives
    // A, B.
    if (!addAtLast) {
        member->m_overrules.removeLast();
        member->m_overrules.insertAt(0, overrule);
    }
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrRxMemberOverrule::removeOverrule(ZrRxMember* member, ZrRxMemberOverrule* overrule)
{
    // Neither object is deleted. A null member counts as not found.
    return member && member->m_overrules.removeFirst(overrule) ? Zorv::eOk : Zorv::eKeyNotFound;
}

void ZrRxMemberOverrule::removeOverrules(ZrArray<ZrRxMemberOverruleRecord>& records)
{
    // The status isn't looked at, so a pair that is already gone doesn't stop the others.
    for (const auto& [member, overrule] : records)
        removeOverrule(member, overrule);
    records.clear();
}

const ZrRxPropertyOverrule* ZrRxPropertyOverrule::next(const ZrRxProperty* property,
                                                       const ZrRxPropertyOverrule* after)
{
    const auto& all = property->m_overrules;
    // Without after the search starts at the front, or else just behind it: after at 1 means from
    // 2 on. Overrules of other kinds than properties are skipped.
    for (int i = after ? all.indexOf(const_cast<ZrRxPropertyOverrule*>(after)) + 1 : 0; i < all.length(); ++i)
        if (const auto* found = cast(all[i]))
            return found;
    return nullptr;
}

Zorv::ErrorStatus ZrRxPropertyOverrule::getValue(const ZrRxProperty* property, const ZrRxObject* object,
                                                 ZrRxValue& value) const
{
    // With overrules A and B, this version called from A finds B, and called from B finds none and
    // reads the property itself. An overrule that doesn't call it ends the chain there.
    const ZrRxPropertyOverrule* other = next(property, this);
    return other ? other->getValue(property, object, value) : property->subGetValue(object, value);
}

Zorv::ErrorStatus ZrRxPropertyOverrule::setValue(const ZrRxProperty* property, ZrRxObject* object,
                                                 const ZrRxValue& value) const
{
    // Writes take the same way, so an overrule can hold one back, or pass on another value.
    const ZrRxPropertyOverrule* other = next(property, this);
    return other ? other->setValue(property, object, value) : property->subSetValue(object, value);
}

Zorv::ErrorStatus ZrRxProperty::getValue(const ZrRxObject* object, ZrRxValue& value) const
{
    const ZrRxPropertyOverrule* first = ZrRxPropertyOverrule::next(this, nullptr);
    return first ? first->getValue(this, object, value) : subGetValue(object, value);
}

Zorv::ErrorStatus ZrRxProperty::setValue(ZrRxObject* object, const ZrRxValue& value) const
{
    const ZrRxPropertyOverrule* first = ZrRxPropertyOverrule::next(this, nullptr);
    return first ? first->setValue(this, object, value) : subSetValue(object, value);
}
