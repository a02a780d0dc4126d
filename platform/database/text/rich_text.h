// Text with formats (RTF), as other programs write and read it.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/ZrString.h"

namespace zr
{

struct RichText {
    enum Script { Level, Raised, Lowered };
    struct Look {
        int font = 0, halfPoints = 24, colour = 0; // numbers of the text's fonts and colours
        bool isBold = false, isItalic = false, isUnderlined = false, isStruckThrough = false;
        Script script = Level;

        bool operator==(const Look&) const = default;
    };
    struct Run {
        Look look;
        std::wstring letters; // paragraphs end with \n
    };
    struct Colour {
        int red = 0, green = 0, blue = 0;
        bool isUsual = true; // black on white: it says nothing
    };

    std::vector<Run> runs;
    std::map<int, ZrString> fonts;
    std::vector<Colour> colours;

    static bool isIn(std::string_view bytes) { return bytes.starts_with("{\\rtf"); }
    static RichText read(std::string_view bytes);
    std::string bytes() const;
    Look usualLook() const; // the font and the size of most letters
};

} // namespace zr
