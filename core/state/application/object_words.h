#pragma once

#include "runtime/ZrString.h"

class ZrRxClass;

ZrString wordFor(const ZrRxClass& kind); // of an object, for people: "Polyline"
