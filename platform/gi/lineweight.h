// Widths of printed lines, in hundredths of a millimetre, and their numbers in lists and display words.
#pragma once

namespace ZrDb
{

enum LineWeight : short {
    kLnWt000 = 0,
    kLnWt005 = 5,
    kLnWt009 = 9,
    kLnWt013 = 13,
    kLnWt015 = 15,
    kLnWt018 = 18,
    kLnWt020 = 20,
    kLnWt025 = 25,
    kLnWt030 = 30,
    kLnWt035 = 35,
    kLnWt040 = 40,
    kLnWt050 = 50,
    kLnWt053 = 53,
    kLnWt060 = 60,
    kLnWt070 = 70,
    kLnWt080 = 80,
    kLnWt090 = 90,
    kLnWt100 = 100,
    kLnWt106 = 106,
    kLnWt120 = 120,
    kLnWt140 = 140,
    kLnWt158 = 158,
    kLnWt200 = 200,
    kLnWt211 = 211,
    kLnWtByLayer = -1,
    kLnWtByBlock = -2,
    kLnWtByLwDefault = -3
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
