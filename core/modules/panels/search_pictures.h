// What searches show of the things that they find: blocks, and dimension styles on a sample.
#pragma once

#include "imaging/image.h"
#include "runtime/status.h"

class ZrDbBlockTableRecord;
class ZrDbDimStyleTableRecord;

// eBadArgument: there is none; eNoExtents: nothing of it is seen.
Zorv::ErrorStatus getBlockTableRecordThumbnail(const ZrDbBlockTableRecord* block, Imvel::Image& picture);
Zorv::ErrorStatus getDimStyleThumbnail(const ZrDbDimStyleTableRecord* style, Imvel::Image& picture);
