// Solids, surfaces and regions as text, for files that hold nothing else.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "modeler/shaped_entity.h"

namespace zr
{

// In this program's own words, which keep all exactly as it is.
std::string shapesAsText(const std::vector<const ZrDbShapedEntity*>& objects);
// In those of other modelers (.sat), who scale by the unit, in millimeters. Empty: it can't be done.
// Colours are written as in the other text, which the program wrote that will read this one.
std::string shapesAsExchangeText(const std::vector<const ZrDbShapedEntity*>& objects, double unit = 1,
                                 std::string_view coloursAsIn = {});

struct ShapesOfText {
    enum Fault {
        None,
        OtherFormat, // it is no such text, or a later program wrote it
        Damaged,     // in `line`
        NoBody       // the object that ends in `line` can't exist
    };
    Fault fault = None;
    int line = 0;
    std::vector<std::unique_ptr<ZrDbShapedEntity>> objects{}; // all, or after a fault none
    double unit = 1; // in which they count, in millimeters; 1 is also written by those who don't know
};
ShapesOfText shapesFromText(std::string_view text); // either

} // namespace zr
