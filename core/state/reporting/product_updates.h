// Updates of this program that were installed: the settings of the machine hold a key for each, below
// ProductInfo, with its number in SPNum ("2.1") and its build in BuildVer.
#pragma once

#include "runtime/ZrString.h"

struct ZrProductInfo {
    ZrString name, build;
    int updateNumber = 0; // 0: none was installed
};
ZrProductInfo getProductInfo(); // of the newest one
