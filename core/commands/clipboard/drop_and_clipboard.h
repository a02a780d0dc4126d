// Clipboard, drag and drop, and embedded objects.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/forward.h"

struct CarriedObjects;

// Drawings travel as a file, and a record that names it.
class CZrClipBoard
{
public:
    enum class Keeps { Objects, Nothing };
    enum class Base { Corner, Asked };
    static bool Copy(Keeps keeps, Base base); // what the user selects. False: nothing went there

    static bool Paste(bool asBlock, bool keepCoordinates); // false: there was nothing, or the user cancelled
    static bool hasWhatPasteTakes(bool asBlock);

    // The drawing on the clipboard as one piece, for another run of this program; empty: none is there.
    static std::string pack();
    static bool unpack(std::string_view packed); // puts it there. False: it is no such piece
    // The same for what is dragged there. The file that comes is the caller's.
    static std::string pack(const CarriedObjects& objects);
    static std::optional<CarriedObjects> objectsIn(std::string_view packed);
};

// COPYCLIP, COPYBASE, CUTCLIP, CUTBASE, PASTECLIP, PASTEORIG and PASTEBLOCK
void copyClipCmd();
void copyBaseCmd();
void cutClipCmd();
void cutBaseCmd();
void pasteClipCmd();
void pasteOrigCmd();
void pasteBlockCmd();
