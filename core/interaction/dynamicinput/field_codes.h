// What is asked for, and what the boxes at the pointer hold.
#pragma once

namespace ZrDynInput
{
enum DynInputType { // a box
    Label = 0,
    Value = 1,       // follows the pointer
    Edit = 2,        // the user types here
    Constrained = 3, // he has left it: the pointer keeps to it
    Keyword = 4
};

enum DiFieldType { // what its text has to be
    NoNumber = 0,
    X = 1,
    Y = 2,
    Z = 3,
    Distance = 4,
    Orientation = 5,
    Angle = 6,
    ShortInteger = 7,
    Real = 8,
    Text = 9,
    LongInteger = 10
};

enum DiValueType { // the request
    PointValue = 0,
    FactorValue = 1,
    DistanceValue = 2,
    OrientationValue = 3,
    AngleValue = 4,
    IntegerValue = 6,
    SelectionValue = 7,
    RealValue = 8,
    OnlyKeywords = 9,
    TextValue = 10,
    ColourValue = 11,
    NoValue = 12,
    LongIntegerValue = 14
};

enum DiCoordModifier { NoModifier = 0, Relative = 1, Absolute = 2, World = 3 }; // "@", "#", "*"
} // namespace ZrDynInput
