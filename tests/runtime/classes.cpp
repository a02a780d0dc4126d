#include "runtime/ZrRxClass.h"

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

ZR_RX_CLASS(Shape, L"ZrRxObject", nullptr)
ZR_RX_CLASS(Square, L"Shape", zrrxInstantiateClass<Square>)

} // namespace

TEST(Classes, FindTheirParentsInAnyOrder)
{
    Square::rxInit();
    const Square square;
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

    deleteZrRxClass(shape);
    EXPECT_FALSE(Shape::desc() || Shape::cast(&square));
    deleteZrRxClass(Square::desc());
}

TEST(Classes, ExtendWhatStandsBelowThem)
{
    ZrRxClass *shape = Shape::rxInit(), *square = Square::rxInit();
    const Square object;
    Shape ofAll, ofSquares;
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
