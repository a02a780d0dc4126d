/*
 * Describes a field of a class by a property object and reads, writes and overrules it through
 * that object. The class is registered with a function that adds its properties, and the query
 * engine then finds them by name. Values travel as ZrRxValue, which remembers its type, and a
 * property accepts just the type it was made for. Overrules stand between getValue and the
 * property's own subGetValue.
 */
#include "runtime/registry.h"
#include "runtime/ZrRxDictionary.h"
#include "runtime/ZrRxMember.h"

namespace
{

enum class Side { Left, Right };

class Door : public ZrRxObject
{
    ZR_RX_MEMBERS(Door)

public:
    double width = 0.9;
    bool isLocked = false;
};

class WidthProperty : public ZrRxProperty
{
public:
    WidthProperty() : ZrRxProperty(L"Width", ZrRxValueType::Desc<double>::value())
    {
        attributes().add(new ZrRxUnitTypeAttribute(ZrRxUnitTypeAttribute::Distance));
    }

protected:
    Zorv::ErrorStatus subGetValue(const ZrRxObject* object, ZrRxValue& value) const override
    {
        // The cast gives null for a null object as well as for one of another class, so both end
        // in eNotThatClass.
        const Door* door = Door::cast(object);
        if (!door)
            return Zorv::eNotThatClass;
        value = door->width;
        return Zorv::eOk;
    }
    Zorv::ErrorStatus subSetValue(ZrRxObject* object, const ZrRxValue& value) const override
    {
        // get() doesn't convert: a value that holds the int 1 gives null here and is refused,
        // while 1.0 is taken.
        const double* width = value.get<double>();
        if (!width)
            return Zorv::eBadArgument;
        Door::cast(object)->width = *width;
        return Zorv::eOk;
    }
};

// Handed to the class macro below, so that Door has its property as soon as it is registered.
void doorMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    builder.add(new WidthProperty);
}

ZR_RX_CLASS(Door, L"ZrRxObject", nullptr, 0, nullptr, nullptr, doorMembers)

struct Doubled : ZrRxPropertyOverrule {
    Zorv::ErrorStatus getValue(const ZrRxProperty* property, const ZrRxObject* object,
                               ZrRxValue& value) const override
    {
        // The base passes the question on to the next overrule or at last to the property.
        // Doubling after that lets two overrules multiply: 1.0 becomes 2.0 and then 4.0.
        const Zorv::ErrorStatus status = ZrRxPropertyOverrule::getValue(property, object, value);
        if (const double* width = value.get<double>())
            value = *width * 2;
        return status;
    }
};

} // namespace

// Must stand before the first ZrRxValue made from a Side, as C++ allows no specialization of a
// member that is already in use.
template <> ZrRxValueType* ZrRxValueType::Desc<Side>::make()
{
    auto* type = new ZrRxEnumType<Side>(L"Side");
    type->append(L"Left", Side::Left);
    type->append(L"Right", Side::Right);
    return type;
}

TEST(Members, ValuesKnowTheirType)
{
    const ZrRxValue text(ZrString(L"abc"));
    ZrRxValue copy(text);
    EXPECT_EQ(copy, text);
    EXPECT_EQ(copy.toString(), L"abc");
    EXPECT_FALSE(copy.get<double>());
    // Assigning changes the type together with the value, so the copy is a number from here on.
    copy = 2.5;
    EXPECT_TRUE(copy == ZrRxValue(2.5) && copy != text && copy != ZrRxValue(2) && copy.toString() == L"2.5");
    EXPECT_TRUE(ZrRxValue().isEmpty() && ZrRxValue::varies() != ZrRxValue());

    const ZrRxValue side(Side::Right);
    ASSERT_TRUE(side.type().enumeration());
    // Items are numbered in the order they were appended, so Right is 1. The value itself prints
    // as its number and not as its name.
    EXPECT_EQ(side.type().enumeration()->getAt(1).localName(), L"Right");
    EXPECT_EQ(side.toString(), L"1");
    EXPECT_TRUE(zrrxFindZrRxClass(L"Side"));
}

TEST(Members, AreFoundReadAndOverruled)
{
    Door::rxInit();
    Door door;
    const auto* engine = ZrRxMemberQueryEngine::theEngine();
    auto* width = ZrRxProperty::cast(engine->find(&door, L"Width"));
    // Width is the only property, so the iterator must begin with the very object that find()
    // returned.
    ASSERT_TRUE(width && !engine->find(&door, L"Height") &&
                engine->newMemberIterator(&door)->current() == width);
    EXPECT_EQ(width->attributes().get<ZrRxUnitTypeAttribute>()->unit, ZrRxUnitTypeAttribute::Distance);

    ZrRxValue value;
    EXPECT_EQ(width->setValue(&door, 1.0), Zorv::eOk);
    EXPECT_EQ(width->setValue(&door, 1), Zorv::eBadArgument);
    Doubled first, second;
    ZrRxMemberOverrule::addOverrule(width, &first);
    ZrRxMemberOverrule::addOverrule(width, &second);
    EXPECT_TRUE(width->getValue(&door, value) == Zorv::eOk && value == ZrRxValue(4.0));
    ZrArray<ZrRxMemberOverruleRecord> records{{width, &first}, {width, &second}};
    // Takes both away in one call, before the locals end, and the stored width shows again as 1.0.
    ZrRxMemberOverrule::removeOverrules(records);
    EXPECT_TRUE(width->getValue(&door, value) == Zorv::eOk && value == ZrRxValue(1.0));
    EXPECT_EQ(width->getValue(nullptr, value), Zorv::eNotThatClass);
    deleteZrRxClass(Door::desc());
}
