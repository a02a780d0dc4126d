// Pages of PDF files as pictures.
#pragma once

#include "imaging/image.h"

namespace zr
{

struct PagePart;

struct Page {
    Imvel::Image picture;         // ink alone, the paper is clear; empty: there is no such page
    double width = 0, height = 0; // in points of 1/72 inch
};
Page readPage(const wchar_t* path, int number);
Page readPageSize(const wchar_t* path, int number); // much quicker: no picture
// How large the units are in which it was drawn, in those points: sheets longer than 5 m need larger ones.
double unitOfPage(const wchar_t* path, int number);
Imvel::Image readPagePart(const wchar_t* path, int number, double widthOfPage, const PagePart& part);

} // namespace zr
