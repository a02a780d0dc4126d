/*
 * Builds small class trees at run time and checks casts, extensions and overrules on them. Class
 * descriptors belong to the whole process, so each test registers what it needs with rxInit and
 * deletes it at the end, and the next one can begin with classes that don't exist yet.
 */
#include "runtime/extensions.h"
#include "runtime/ZrRxOverrule.h"

namespace
{

class Shape : public ZrRxObject
{
    ZR_RX_MEMBERS(Shape)
};

class Square : public Shape
{
    ZR_RX_MEMBERS(Square)
};

// A kind of overrule: what a shape is called.
class NameOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(NameOverrule)

public:
    explicit NameOverrule(const wchar_t* prefix = L"") : prefix(prefix) {}
    bool isApplicable(const ZrRxObject*) const override { return applies; }
    // Puts its prefix before the answer of the next overrule, or before the plain name where the
    // line ends and next() gives nothing to cast.
    virtual ZrString name() { return prefix + (cast(next()) ? cast(next())->name() : ZrString(L"shape")); }

    // The way in for callers: the first applicable overrule answers and asks the others in turn,
    // while the line lives until the whole name is put together.
    static ZrString nameOf(const Shape& shape)
    {
        const ZrRxOverruleLine line(&shape, desc());
        return cast(line.first()) ? cast(line.first())->name() : ZrString(L"shape");
    }

    ZrString prefix;
    bool applies = true;
};

// Parents are given as texts, so a class can be registered before its parent. Where the function
// that makes objects is null, as with Shape, zrrxCreate gives null.
ZR_RX_CLASS(NameOverrule, L"ZrRxOverrule", nullptr)
ZR_RX_CLASS(Shape, L"ZrRxObject", nullptr)
ZR_RX_CLASS(Square, L"Shape", zrrxInstantiateClass<Square>)

} // namespace

TEST(Classes, FindTheirParentsInAnyOrder)
{
    Square::rxInit();
    const Square square;
    // The parent isn't registered yet, so the cast fails although Square derives from Shape in
    // C++. Once Shape is there, the link is made without registering Square again.
    EXPECT_FALSE(Shape::cast(&square));
    EXPECT_TRUE(Square::cast(&square));
    ZrRxClass* shape = Shape::rxInit();
    EXPECT_EQ(Shape::cast(&square), &square);
    EXPECT_EQ(Square::desc()->myParent(), shape);
    EXPECT_FALSE(shape->isDerivedFrom(Square::desc()));
    EXPECT_TRUE(zrrxIsKindOf<ZrRxObject>(&square) && !zrrxIsKindOf<Shape>(nullptr));

    const std::unique_ptr<ZrRxObject> made(zrrxCreate(L"Square"));
    EXPECT_TRUE(Square::cast(made.get()));
    EXPECT_FALSE(zrrxCreate(L"Shape") || zrrxCreate(L"Circle"));

    // The parent may go first: the child stays registered but no longer counts as a shape.
    deleteZrRxClass(shape);
    EXPECT_FALSE(Shape::desc() || Shape::cast(&square));
    deleteZrRxClass(Square::desc());
}

TEST(Classes, ExtendWhatStandsBelowThem)
{
    ZrRxClass *shape = Shape::rxInit(), *square = Square::rxInit();
    const Square object;
    Shape ofAll, ofSquares;
    // addX gives back the extension that stood there before, here none. The search begins at the
    // object's own class, so ofSquares hides ofAll until delX takes it away.
    EXPECT_EQ(shape->addX(shape, &ofAll), nullptr);
    EXPECT_EQ(object.queryX(shape), &ofAll);
    EXPECT_EQ(square->addX(shape, &ofSquares), nullptr);
    EXPECT_EQ(object.queryX(shape), &ofSquares);
    EXPECT_EQ(square->delX(shape), &ofSquares);
    EXPECT_EQ(shape->delX(shape), &ofAll);
    EXPECT_EQ(object.queryX(shape), nullptr);
    deleteZrRxClass(shape);
    deleteZrRxClass(square);
}

TEST(Classes, OverrulesPassOnToTheNextAndThenToTheClass)
{
    ZrRxClass *shape = Shape::rxInit(), *square = Square::rxInit(), *kind = NameOverrule::rxInit();
    const Square object;
    EXPECT_FALSE(ZrRxOverrule::hasOverrule(&object, ZrRxOverrule::desc()));
    NameOverrule big(L"big "), red(L"red "), old(L"old ");
    ZrRxOverrule::addOverrule(shape, &big);
    ZrRxOverrule::addOverrule(shape, &red);
    // New overrules go to the front, so red comes before big, but true puts old at the end.
    ZrRxOverrule::addOverrule(shape, &old, true);
    EXPECT_EQ(NameOverrule::nameOf(object), L"red big old shape");
    EXPECT_TRUE(ZrRxOverrule::hasOverrule(&object, ZrRxOverrule::desc()));
    // Applicability is asked at each call, so no overrule has to be removed for this.
    big.applies = false;
    EXPECT_EQ(NameOverrule::nameOf(object), L"red old shape");
    EXPECT_EQ(ZrRxOverrule::addOverrule(shape, &red), Zorv::eKeyExists);
    // They are locals, so they must leave the class before the test ends.
    for (NameOverrule* each : {&big, &red, &old})
        EXPECT_EQ(ZrRxOverrule::removeOverrule(shape, each), Zorv::eOk);
    EXPECT_FALSE(ZrRxOverrule::hasOverrule(&object, kind));
    EXPECT_EQ(ZrRxOverrule::removeOverrule(shape, &red), Zorv::eKeyNotFound);
    deleteZrRxClass(shape);
    deleteZrRxClass(square);
    deleteZrRxClass(kind);
}

TEST(Classes, ExtensionsComeAndGoWithTheirModule)
{
    // Takes the desc functions and not their results, since neither class is registered at this
    // point.
    zrrxQueuePEForInit(L"shapes", NameOverrule::desc, zrrxInstantiateClass<Shape>, Square::desc);
    ZrRxClass *square = Square::rxInit(), *protocol = NameOverrule::rxInit();
    zrrxInitPEsForModule(L"others");
    EXPECT_FALSE(square->getX(protocol));
    // Module names match whatever their case, and the extensions of other modules stay out.
    zrrxInitPEsForModule(L"Shapes");
    EXPECT_TRUE(square->getX(protocol));
    zrrxTermPEsForModule(L"shapes");
    EXPECT_FALSE(square->getX(protocol));
    deleteZrRxClass(square);
    deleteZrRxClass(protocol);
}
