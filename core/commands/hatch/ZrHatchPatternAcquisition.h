// Which pattern a hatch gets. Names are typed as follows: "ANSI31", "_USER" for even lines, "SOLID", or the
// name of a pattern that stands in a file of its own. A letter for islands may follow: "ANSI31,O".
#pragma once

#include "database/ZrDbHatch.h"
#include "hatch/hatch_settings.h"
#include "runtime/ZrString.h"

namespace PatternKind
{
inline constexpr int Invalid = -1;
inline constexpr int Predefined = 0; // of the file for all
inline constexpr int UserDefined = 1;
inline constexpr int Custom = 2; // of its own file
inline constexpr int Solid = 3;

ZrDbHatch::HatchPatternType typeOf(int kind); // that hatches keep
} // namespace PatternKind

class ZrHatchPatternAcquisition
{
public:
    enum class Answer { None, Taken, Listed }; // cancelled, or wrong in a script; only looked at the patterns

    // Asks for pattern, colour or gradient, and all that belongs to it. What is taken holds for later ones,
    // too.
    Answer hatch1(fb0data& settings);
    // What the user has answered himself, and not left as it was. The shape is a gradient's name, angle and
    // centre.
    enum Given {
        Name = 1,
        Scale = 2,
        Angle = 4,
        Double = 8,
        GradientShape = 16,
        GradientColors = 32
    }; // bits
    int given() const { return m_given; }

    static bool keepsHatch(const ZrString& pattern); // false: "*" before the name, its lines alone are wanted
    static int valid_hpname(const ZrString& name);   // PatternKind
    static int
    parse_hstyle(const ZrString& name); // ZrDbHatch::HatchStyle; HPISLANDDETECTION without a letter
    // HPNAME, if no file has it any more, becomes the first pattern of lines that there is.
    static void VerifyAndUpdateHatchPatternName();

private:
    bool askPattern(fbhpdata& pattern);
    bool note(int given); // unless the last answer was Enter; always true

    int m_given = 0;
};

const wchar_t* usualPatternName(bool isMetric);
