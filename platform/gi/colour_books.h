// Books of named colours: palette files ("*.gpl") as painting programs write and share them.
#pragma once

#include <optional>
#include <vector>

#include "gi/colour.h"

struct ColourBook {
    ZrString name;                  // what the file says, else the file's own
    std::vector<ZrCmColor> colours; // that know their names

    const ZrCmColor* find(const ZrString& colour) const; // case doesn't matter. Null: there is none
};

// Of all folders, which stand between semicolons; of books with one name the first. Files that are no
// palettes are left out.
std::vector<ColourBook> readColourBooks(const ZrString& folders);
const ColourBook* findColourBook(const std::vector<ColourBook>& books, const ZrString& name);
