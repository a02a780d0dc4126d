#include "database/filer/objects_within.h"

#include <vector>

#include "database/hatch/curve_filing.h"
#include "database/ZrDbDwgFiler.h"

void zr::dropWithin(ZrDbDwgFiler& filer)
{
    filer.readText(); // its class
    for (std::size_t left = countIn(filer, 2); left > 0; --left) {
        filer.readText(); // versions of its fields
        filer.readInt();
    }
    std::vector<unsigned char> fields(countIn(filer, 1));
    filer.readBytes(fields.data(), fields.size());
    for (std::size_t left = countIn(filer, 1); left > 0; --left)
        filer.readHardPointerId();
}
