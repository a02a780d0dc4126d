// Widths of printed lines, in hundredths of a millimetre, and their numbers in lists and display words.
#pragma once

namespace ZrDb
{

enum LineWeight : short {
    kWidth000 = 0,
    kWidth005 = 5,
    kWidth009 = 9,
    kWidth013 = 13,
    kWidth015 = 15,
    kWidth018 = 18,
    kWidth020 = 20,
    kWidth025 = 25,
    kWidth030 = 30,
    kWidth035 = 35,
    kWidth040 = 40,
    kWidth050 = 50,
    kWidth053 = 53,
    kWidth060 = 60,
    kWidth070 = 70,
    kWidth080 = 80,
    kWidth090 = 90,
    kWidth100 = 100,
    kWidth106 = 106,
    kWidth120 = 120,
    kWidth140 = 140,
    kWidth158 = 158,
    kWidth200 = 200,
    kWidth211 = 211,
    kWidthByLayer = -1,
    kWidthByBlock = -2,
    kDefaultWidth = -3,
    kWidthInPixels = -4 // of strokes over a drawing; no entity has it
};

} // namespace ZrDb

namespace ZrGiLineAttrUtils
{

// 1 to 24: the widths above in ascending order. 0: the default width, and all that is none of them.
unsigned zrgiLineWeightToIndex(ZrDb::LineWeight weight);
ZrDb::LineWeight zrgiIndexToLineWeight(unsigned index);

} // namespace ZrGiLineAttrUtils

unsigned zrgiLineWeightToIndex(ZrDb::LineWeight weight);
bool zrgiIsValidLineWeight(int weight);                 // also by layer, by block and default
ZrDb::LineWeight zrgiNearestLineWeight(int hundredths); // of those that can be printed
