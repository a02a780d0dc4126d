// What new hatches are like: the system variables that begin with HP and GF, as one record.
#pragma once

#include "database/hatch_patterns.h"
#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbHatch;

// Of the hatch that others take after, at scale 1 and angle 0: they may be stretched or mirrored, and their
// file may be missing.
struct OwnLines {
    ZrString name; // of their pattern
    int kind = 0;  // PatternKind
    ZrDbHatchLines lines;
    ZrString variable; // HPNAME while they hold: it takes no name without a file

    bool operator==(const OwnLines&) const = default;
};

struct fbhpdata { // the pattern
    ZrString name;
    int kind = 0;                             // PatternKind
    double scale = 1, angle = 0, spacing = 1; // the angle from the user's X axis
    bool isDouble = false;
    int islandStyle = 0;                                // ZrDbHatch::HatchStyle
    ZrCmColor color{ZrCmEntityColor(ZrCm::kNone)};      // none: the current one
    ZrCmColor background{ZrCmEntityColor(ZrCm::kNone)}; // none: what lies behind shows

    OwnLines own;

    bool hasOwnLines() const { return !own.lines.empty() && own.name.equalsNoCase(name); }
    int kindOfName() const; // PatternKind
    bool operator==(const fbhpdata&) const = default;
};

struct fbgpdata { // colours that pass into each other
    ZrString name;
    double angle = 0;
    ZrCmColor color1, color2;
    bool isCentered = true;
    bool hasOneColor = false; // the second one follows the first
    double luminance = 1;     // then: 0 black to 1 white

    bool operator==(const fbgpdata&) const = default;
};

struct fb0data {
    fbhpdata pattern;
    fbgpdata gradient;
    bool isGradient = false;
    bool associative = true;
    bool retainBoundaries = false;
    bool isAnnotative = false;        // as large on the sheet at every scale
    std::vector<ZrDbObjectId> scales; // further ones, of the hatch that it takes after
    int drawOrder = 0;
    short originMode = 0;     // 0: the point; else a corner of the hatch, or its middle: HPORIGINMODE
    ZrGePoint3d origin;       // in the world: faces that are pointed at lay down the user's system
    bool keepsOrigin = false; // for later hatches, too
    int transparency = 0;     // as int_to_trans takes it
    ZrDbObjectId layer;       // null: the current one

    bool operator==(const fb0data&) const = default;
    void setLayerByName(const ZrString& name, bool create); // none, or ".": the current one
    ZrString getLayerName() const;
    ZrDbObjectId getLayerId() const;
};

class ZrBoundaryHatchCmd
{
public:
    static void getHatchInfoFromSysvar(fb0data& settings); // what can't be read stays
    static void getColorsFromSysvar(fbhpdata& pattern);
    static void setHatchInfoToSysvar(const fb0data& settings, bool keepsOrigin);
    // All but the loops; the origin by the loops that it has.
    static void setHatchProperties(ZrDbHatch& hatch, const fb0data& settings);
    static void setHatchOriginPoint(ZrDbHatch& hatch, const fb0data& settings);
    static ZrGePoint3d originOfUser(); // HPORIGIN, in the world
};

fb0data settingsOf(ZrDbObjectId hatch);                         // what isn't its own is as for new ones
bool takeOwnLines(ZrDbHatch& hatch, const fbhpdata& pattern);   // false: the pattern has none
void willBeMirrored(ZrDbHatch& hatch, const ZrString& pattern); // when it gets the pattern

double modelUnitsOnPaper(); // of one, in the window on the sheet that the user works in; else 1
void zredGetHatchInfoFromSysvar(ZrDbHatch* hatch); // open for writing
bool setHpLastPatternSysvar(const ZrString& name); // false: it isn't of the file for all

// 0 to 90 percent clear, 91 by block, 92 by layer, 93 as new objects are.
ZrCmTransparency int_to_trans(int code);
int trans_to_int(const ZrCmTransparency& transparency);
ZrString transparencyText(int code);                    // as HPTRANSPARENCY has it
bool transparencyCode(const ZrString& text, int& code); // false: it means none, and the code stays
struct TransparencyChoice {
    ZrString text;
    int code;
};
std::vector<TransparencyChoice> transparencyChoices(); // for lists

ZrCmColor secondColorOf(const fbgpdata& gradient); // that follows the first one

// The second colour of a gradient with one colour, as text. False: it has two.
bool tryCalculateGradientColor2(ZrString& text);
