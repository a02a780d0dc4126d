// Text and shapes for callers that work with the current style and the current transform, as commands and the
// drawing of the screen do. Main thread only.
#pragma once

#include "database/ZrFontDescription.h"
#include "geometry/classic_vectors.h"
#include "runtime/forward.h"
#include "runtime/ZrStringArray.h"

class ZrGiWorldDraw;

// The style that getts loaded last. Belongs to the current document.
struct TextStyleRecord {
    static constexpr int ShapeFile = 1, Vertical = 4, Reference = 16; // flags
    static constexpr int Backward = 2, UpsideDown = 4;                // generation

    int index = -1;
    int flags = 0;
    ZrString name;
    ZrString font, bigFont, typeface; // a typeface: outlines, not the font file
    bool bold = false, italic = false;
    int charset = 1, pitch = 0, family = 0;
    double height = 0; // 0: each text has its own
    double widthFactor = 1, obliquing = 0;
    int generation = 0;
    double lastHeight = 0;
};
extern TextStyleRecord ts_rec;

// Loads a style of the drawing by its number, and its fonts into the document's font description. Above 0:
// done.
int getts(int index, ZrDbDatabase* database);
int gettsi(ZrDbObjectId style);
// Looks for a font, not 0: it is there and now the current one. Kinds: 0 a typeface, or an alternate font;
// 1 text font, 2 shapes, 4 big font; 8 more for a trial.
int shpload(const wchar_t* file, int kind, ZrDbDatabase* database, bool asks, const wchar_t* styleName,
            const wchar_t* typeface, bool bold, bool italic, int charset, int pitch, int family);
int ldfile(const wchar_t* file, int kind, ZrDbDatabase* database, ZrFontDescription* found); // only looks
// What the user's list of fonts (FONTMAP) puts in the place of one: a line "name;other" for each. Null:
// nothing.
const wchar_t* mapFontName(const wchar_t* name);
void unloadMaps(); // the list or its name has changed
// Fonts that the current drawing lacks, as its opening found out.
void zrdbSetMissingFonts(const ZrStringArray& names);
const ZrStringArray& zrdbMissingFonts();
int findShape(const wchar_t* name);            // in the current font; -1: it has none of that name
bool getShapeName(int number, ZrString& name); // false: there is no such shape

// The box of a text in its own frame, from the start of its baseline; a mirrored text lies on the other
// side. A style below 0 means the current one. False: there is nothing to see.
bool txtbox(const wchar_t* text, double height, bool countsBlanks, int length, bool raw, int generation,
            int style, double widthFactor, double obliquing, double (&low)[2], double (&high)[2],
            int charset = 1, ZrGiWorldDraw* draw = nullptr);
// Four corners in world coordinates: low start, low end, high end, high start.
bool get_extents(double height, double rotation, double widthFactor, double obliquing, const wchar_t* text,
                 const ZrGePoint3d& position, const ZrGeVector3d& normal, int style, int generation,
                 ZrGePoint3d (&corners)[4]);
// In the current font, for a text 1 high: from start to end, and from the lowest to the highest letter.
bool uctxtbox(const wchar_t* text, int length, bool raw, double (&corners)[4][3]);
// The same for a text that stands for itself as a box, without what hangs below the line.
bool qtxtbox(const wchar_t* text, int length, bool raw, double (&corners)[4][3]);

// Strokes. shpset pushes the text's frame on the model transform, mp_pop ends it; the pen stands at the
// start. Strokes go to the editor's hook drawSegment.
void shpset(double rotation, double size, In3 origin, double widthFactor, double obliquing, int generation,
            In3 normal, double thickness = 0, ZrGiWorldDraw* draw = nullptr);
bool shtext(const wchar_t* text, bool draws, int length, bool raw);
bool shdraw(int number, bool draws); // a shape of the current font; false: there is none
bool shfindUC(wchar_t letter, int = 0);
bool shdrawUC(wchar_t letter, bool draws = true);
void getfontcurpos(Out3 pen); // in world coordinates

// Outline text.
struct TextParams {
    double height = 1, widthFactor = 1, obliquing = 0, rotation = 0;
    double tracking = 1;
    short flags = 0; // 2 backward, 4 upside down, 8 underline, 16 overline, 256 strike-through
    signed char mode = 0;

    static constexpr int Underline = 8, Overline = 16, Strikethrough = 256;
    static constexpr int Rules = Underline | Overline | Strikethrough;
};
using TextRuleTaker = void (*)(const double from[3], const double to[3], void* context);
// Resolves codes in place, which never makes a text longer, and reports the lines under and over it in world
// coordinates.
void process_uc_string(wchar_t* text, int* length, const TextParams& params, int mode, TextRuleTaker taker,
                       void* context);
void process_underoverline(const wchar_t* text, int length, const TextParams& params, TextRuleTaker taker,
                           void* context);
void setTrackingData(int* tracked); // counts letters that are set wider or closer; null: no more
