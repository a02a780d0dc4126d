// The only place that knows how this machine finds and reads fonts.
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_BBOX_H
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <new>
#include <tuple>

#include "fonts/font_list.h"
#include "fonts/ZrFontHandle.h"
#include "pal/FontProvider.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"

#ifdef __SANITIZE_ADDRESS__
// It forgets a few bytes while it reads its settings.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig";
}
#endif

namespace
{

// One lock for both libraries: they are asked once a font, and once a letter.
std::recursive_mutex& libraryMutex()
{
    // Recursive, because it is taken again while held: load locks it, and resolveFile then asks
    // installedFonts, which locks it as well.
    static auto* const mutex = new std::recursive_mutex; // letters may be read until the very end
    return *mutex;
}

// Where memory ends while the machine's fonts are read, folders would count as empty, and a cache would tell
// that to every program from then on.
void readMachinesFonts()
{
    static const bool areRead = [] {
        constexpr std::size_t enough = std::size_t{32} << 20;
        // Takes 32 MiB and gives them back before the fonts are read. If they can't be had, this
        // throws, the static stays unset, and the next call tries again. Through the volatile
        // pointer the compiler can't drop the pair as useless.
        void* volatile room = ::operator new(enough);
        ::operator delete(room);
        return FcInit() == FcTrue;
    }();
    static_cast<void>(areRead);
}

FT_Library library()
{
    // Never closed, as the faces opened with it are kept until the program ends.
    static const FT_Library made = [] {
        FT_Library started = nullptr;
        FT_Init_FreeType(&started);
        return started;
    }();
    return made;
}

// For patterns that the caller owns, such as those made here or returned by FcFontMatch. Patterns
// inside a font set belong to the set and must not be wrapped in this.
struct PatternCloser {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, PatternCloser>;

ZrString textOf(FcPattern* pattern, const char* object)
{
    // The text belongs to the pattern, so it is copied before the pattern can go. A property that
    // is absent gives an empty string.
    FcChar8* text = nullptr;
    return FcPatternGetString(pattern, object, 0, &text) == FcResultMatch
               ? zr::fromUtf8(reinterpret_cast<const char*>(text))
               : ZrString();
}

// A narrow or light font has the name of the plain one, and then its own. Others repeat theirs in the letters
// of their country.
ZrString familyOf(FcPattern* font)
{
    ZrString family = textOf(font, FC_FAMILY);
    FcChar8 *name = nullptr, *language = nullptr;
    // The first name holds unless later ones are marked as English, and of these the last wins:
    // "DejaVu Sans" followed by "DejaVu Sans Condensed" gives the second. A later name in another
    // language is passed over.
    for (int i = 1; FcPatternGetString(font, FC_FAMILY, i, &name) == FcResultMatch &&
                    FcPatternGetString(font, FC_FAMILYLANG, i, &language) == FcResultMatch;
         ++i)
        if (std::string_view(reinterpret_cast<const char*>(language)) == "en")
            family = zr::fromUtf8(reinterpret_cast<const char*>(name));
    return family;
}

int numberOf(FcPattern* pattern, const char* object, int fallback)
{
    int value = fallback;
    // Writes the value only if it finds one, so the fallback stays otherwise.
    FcPatternGetInteger(pattern, object, 0, &value);
    return value;
}

// Drawings from elsewhere name fonts by file. Metric twins of these typefaces are known to the system.
struct ForeignFile {
    // The file is without folder and ending, as resolveFile cuts both off before it compares.
    const wchar_t *file, *typeface;
    bool bold, italic;
};
constexpr ForeignFile foreignFiles[] = {
    {L"arial", L"Arial", false, false},           {L"arialbd", L"Arial", true, false},
    {L"ariali", L"Arial", false, true},           {L"arialbi", L"Arial", true, true},
    {L"times", L"Times New Roman", false, false}, {L"timesbd", L"Times New Roman", true, false},
    {L"timesi", L"Times New Roman", false, true}, {L"timesbi", L"Times New Roman", true, true},
    {L"cour", L"Courier New", false, false},      {L"courbd", L"Courier New", true, false},
    {L"couri", L"Courier New", false, true},      {L"courbi", L"Courier New", true, true},
    {L"symbol", L"Symbol", false, false},         {L"wingding", L"Wingdings", false, false},
};

// Turns the name of a file into typeface and style; a name without a dot passes unchanged.
// "arialbd.ttf" becomes Arial, bold, whatever style was asked for, since the file already decides
// it. A file that is installed here goes before the table, and one that neither knows is left as
// the typeface.
VrelFontDescriptor resolveFile(const VrelFontDescriptor& wanted)
{
    const ZrString name = zr::withoutFolder(wanted.typeface);
    const auto dot = name.rfind(L'.');
    if (dot == ZrString::npos)
        return wanted;
    VrelFontDescriptor found = wanted;
    if (const zr::InstalledFont* const installed = zr::findFontByFile(wanted.typeface)) {
        found.typeface = installed->typeface;
        found.bold = installed->bold;
        found.italic = installed->italic;
        return found;
    }
    for (const ForeignFile& foreign : foreignFiles)
        if (name.substr(0, dot).equalsNoCase(foreign.file)) {
            found.typeface = foreign.typeface;
            found.bold = foreign.bold;
            found.italic = foreign.italic;
        }
    return found;
}

Pattern match(const VrelFontDescriptor& wanted, char32_t letter = 0)
{
    readMachinesFonts();
    const Pattern pattern(FcPatternCreate());
    FcPatternAddString(pattern.get(), FC_FAMILY,
                       reinterpret_cast<const FcChar8*>(zr::toUtf8(wanted.typeface).c_str()));
    FcPatternAddInteger(pattern.get(), FC_WEIGHT, wanted.bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(pattern.get(), FC_SLANT, wanted.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
    // Makes the letter one of the wishes, not a condition: the answer may still lack it, which is
    // why findWith checks.
    if (letter) {
        FcCharSet* const letters = FcCharSetCreate();
        FcCharSetAddChar(letters, letter);
        FcPatternAddCharSet(pattern.get(), FC_CHARSET, letters);
        // The pattern holds its own reference to the set, so ours can go at once.
        FcCharSetDestroy(letters);
    }
    // Both substitutions must come before the match: the first brings in the aliases and
    // replacements of the system's settings, the second fills in what is still unset.
    FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    FcResult result = FcResultNoMatch;
    return Pattern(FcFontMatch(nullptr, pattern.get(), &result));
}

// Turns an outline of FreeType into pieces of a glyph, from the font's units to parts of the em:
// with 2048 units to the em, 1024 becomes 0.5.
class GlyphBuilder
{
public:
    GlyphBuilder(zr::Glyph& glyph, double em) : m_glyph(glyph), m_scale(1 / em) {}

    void run(FT_Outline& outline)
    {
        // Called in the order of the outline, so each piece can start where the last one ended.
        // The two zeros at the end are shift and offset: coordinates come as they are.
        constexpr FT_Outline_Funcs parts = {
            [](const FT_Vector* to, void* self) { return add(self, zr::Glyph::Piece::Start, {to}); },
            [](const FT_Vector* to, void* self) { return add(self, zr::Glyph::Piece::Line, {to}); },
            [](const FT_Vector* control, const FT_Vector* to, void* self) {
                return add(self, zr::Glyph::Piece::Quadratic, {control, to});
            },
            [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* self) {
                return add(self, zr::Glyph::Piece::Cubic, {first, second, to});
            },
            0,
            0};
        FT_Outline_Decompose(&outline, &parts, this);
        FT_BBox box;
        // The true extent of the curves, not of their control points, which may lie outside the
        // ink. A blank has no points and keeps its zeros.
        if (outline.n_points > 0 && FT_Outline_Get_BBox(&outline, &box) == 0) {
            m_glyph.left = static_cast<double>(box.xMin) * m_scale;
            m_glyph.low = static_cast<double>(box.yMin) * m_scale;
            m_glyph.right = static_cast<double>(box.xMax) * m_scale;
            m_glyph.high = static_cast<double>(box.yMax) * m_scale;
        }
    }

private:
    static int add(void* self, zr::Glyph::Piece::Kind kind, std::initializer_list<const FT_Vector*> points)
    {
        auto& builder = *static_cast<GlyphBuilder*>(self);
        zr::Glyph::Piece piece{kind, {}, {}};
        std::size_t i = 0;
        for (const FT_Vector* point : points) {
            piece.x[i] = static_cast<float>(static_cast<double>(point->x) * builder.m_scale);
            piece.y[i++] = static_cast<float>(static_cast<double>(point->y) * builder.m_scale);
        }
        builder.m_glyph.pieces.push_back(piece);
        // Anything but 0 would end the decomposition there.
        return 0;
    }

    zr::Glyph& m_glyph;
    double m_scale;
};

} // namespace

struct ZrFontHandle::Face {
    FT_Face face = nullptr;
    double em = 1000;

    // Index 0 is the glyph that fonts keep for letters they lack.
    bool has(char32_t code) const { return FT_Get_Char_Index(face, code) != 0; }
    double height(char letter) const // above the baseline, in ems
    {
        zr::Glyph glyph;
        read(static_cast<char32_t>(letter), glyph);
        return glyph.high;
    }
    void read(char32_t code, zr::Glyph& glyph) const
    {
        // Unscaled, so that values are in the font's units and free of hinting. A failure leaves
        // the glyph blank; that is also what happens without a face, as in the blank font of
        // ofProgram.
        if (FT_Load_Char(face, code, FT_LOAD_NO_SCALE) != 0)
            return;
        glyph.advance = static_cast<double>(face->glyph->metrics.horiAdvance) / em;
        // The face has one slot that the next letter overwrites, so the outline is taken out right
        // away. A glyph that is only a bitmap gives its advance and no pieces.
        if (face->glyph->format == FT_GLYPH_FORMAT_OUTLINE)
            GlyphBuilder(glyph, em).run(face->glyph->outline);
    }
};

// Keeps the fonts that were asked for.
class FontShelf
{
public:
    static ZrFontHandle* find(const VrelFontDescriptor& wanted)
    {
        static auto* const fonts = new std::map<Key, ZrFontHandle*>;
        // A slot that is still null means not found so far, so a failed search is repeated when
        // the font is asked for again.
        ZrFontHandle*& font = (*fonts)[keyOf(wanted)];
        // Opened by its path, without asking fontconfig. If the file isn't there, open gives null
        // and the usual search follows.
        if (!font && wanted.typeface.equalsNoCase(programsFont) && !wanted.bold && !wanted.italic)
            font = open({programsFile, 0, false}, {programsFont});
        if (font)
            return font;
        const Pattern found = match(resolveFile(wanted));
        return font = found ? open(found.get(), wanted.italic) : nullptr;
    }

    // The font of this machine that has the letter and looks most like the one that lacks it.
    static ZrFontHandle* findWith(const VrelFontDescriptor& like, char32_t letter)
    {
        const Pattern found = match(like, letter);
        ZrFontHandle* const font = found ? open(found.get(), false) : nullptr;
        return font && font->m_face->has(letter) ? font : nullptr;
    }

private:
    using Key = std::tuple<std::wstring, bool, bool>;
    // Case is levelled, so "ARIAL" and "Arial" share an entry. Charset, pitch and family are left
    // out, as they have no part in the choice.
    static Key keyOf(const VrelFontDescriptor& font)
    {
        ZrString name = font.typeface;
        name.makeLower();
        return {std::wstring(name.c_str(), name.size()), font.bold, font.italic};
    }

    // Every start shows some words in it. Whoever asks where it lies reads the settings of all fonts first.
    static constexpr const char* programsFile = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    static constexpr const wchar_t* programsFont = L"DejaVu Sans";

    static ZrFontHandle* open(FcPattern* pattern, bool wantsItalic)
    {
        // Oblique counts as italic. If italic is wanted and only an upright font is found, the
        // place asks for a slant and the description still says italic; a font that is italic
        // itself gets no slant on top.
        const bool isItalic = numberOf(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
        const bool isBold = numberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR) >= FC_WEIGHT_DEMIBOLD;
        return open(
            {zr::toUtf8(textOf(pattern, FC_FILE)), numberOf(pattern, FC_INDEX, 0), wantsItalic && !isItalic},
            {familyOf(pattern), isBold, wantsItalic || isItalic});
    }

    // What makes two fonts the same: the file, the face within it, as a collection holds several,
    // and the slant. One file can thus have two handles, upright and slanted, because the flag is
    // part of the handle.
    struct Place {
        std::string file;
        int index;
        bool needsSlant;
        auto operator<=>(const Place&) const = default;
    };
    static ZrFontHandle* open(const Place& place, const VrelFontDescriptor& description)
    {
        static auto* const faces = new std::map<Place, ZrFontHandle*>;
        // Different wishes often end at the same file; they share one handle here, so its glyphs
        // are read only once.
        ZrFontHandle*& font = (*faces)[place];
        if (font)
            return font;
        FT_Face face = nullptr;
        if (FT_New_Face(library(), place.file.c_str(), place.index, &face) != 0)
            return nullptr;
        // Fonts made of bitmaps have no outlines to fill, and an em of 0 units would be divided
        // by.
        if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) {
            FT_Done_Face(face);
            return nullptr;
        }
        auto* const opened = new ZrFontHandle;
        opened->m_description = description;
        opened->m_file = zr::fromUtf8(place.file);
        opened->m_flags = place.needsSlant ? ZrFontHandle::needsSlant : 0;
        opened->m_face->face = face;
        opened->m_face->em = face->units_per_EM;
        measure(*opened);
        return font = opened; // only now: a half that memory ended would be taken for a font
    }

    // Needs face and em to be set. With 1000 units to the em, ascender 800, descender -200 and
    // height 1200, the ascent is 0.8, the descent 0.2 and the line gap 0.2.
    static void measure(ZrFontHandle& font)
    {
        const FT_Face face = font.m_face->face;
        const double em = font.m_face->em;
        font.m_ascent = face->ascender / em;
        font.m_descent = -face->descender / em;
        font.m_lineGap = std::max(0.0, face->height / em - font.m_ascent - font.m_descent);
        // The height of capitals is in this table from its version 2 on. Without it the ink of an
        // H is measured, and if that is blank, 0.7 is taken: emPerHeight divides by this value, so
        // it must stay above 0.
        const auto* const table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
        font.m_capitalHeight = table && table->version >= 2 && table->sCapHeight > 0
                                   ? table->sCapHeight / em
                                   : font.m_face->height('H');
        if (font.m_capitalHeight <= 0)
            font.m_capitalHeight = 0.7;
    }
};

// One place for each 256 codes up to 0x10FFFF, 4352 in all and null at first. Pages are made when
// a letter of theirs is first read.
ZrFontHandle::ZrFontHandle()
    : m_face(std::make_unique<Face>()), m_pages(new std::atomic<Page*>[0x110000 / pageSize]())
{
}
// Defined here, where Face is complete: the pointer to it couldn't be destroyed elsewhere.
ZrFontHandle::~ZrFontHandle() = default;

ZrFontHandle* ZrFontHandle::load(const VrelFontDescriptor& wanted, VrelFontDescriptor* used)
{
    const std::lock_guard lock(libraryMutex());
    ZrFontHandle* const font = FontShelf::find(wanted);
    // Where no font is found, used is left as it was.
    if (font && used)
        *used = font->description();
    return font;
}

const ZrFontHandle& ZrFontHandle::ofProgram()
{
    if (const ZrFontHandle* const font = load({L"DejaVu Sans"}))
        return *font;
    // Has no face, so reading a letter fails and leaves it blank, while the other measures keep
    // their defaults.
    static const auto* const blank = new ZrFontHandle;
    return *blank;
}

bool ZrFontHandle::hasGlyph(char32_t code) const
{
    const std::lock_guard lock(libraryMutex());
    return m_face->has(code);
}

// The slow way of glyph(), taken when the letter isn't in its page yet. Under the lock it looks
// again, as another thread may have read the letter while this one waited. Code 0x20AC, for
// example, lies in page 32 at place 172.
const zr::Glyph& ZrFontHandle::read(char32_t code) const
{
    const std::lock_guard lock(libraryMutex());
    std::atomic<Page*>& place = m_pages[code / pageSize];
    Page* page = place.load();
    if (!page)
        place.store(page = new Page, std::memory_order_release);
    std::atomic<const zr::Glyph*>& slot = page->glyphs[code % pageSize];
    if (const zr::Glyph* const known = slot.load())
        return *known;
    auto* const glyph = new zr::Glyph;
    // Control codes count as the font's own and stay blank, without a search for another font.
    const bool isOwn = code < 32 || m_face->has(code);
    const ZrFontHandle* const other = isOwn ? nullptr : FontShelf::findWith(m_description, code);
    glyph->isMissing = !isOwn && !other;
    // If no font has the letter, this one is read after all and gives the glyph it keeps for
    // missing letters. Sizes are parts of the em, so a letter from another font needs no
    // conversion.
    if (code >= 32)
        (other ? other : this)->m_face->read(code, *glyph);
    // Last, when the glyph is complete: from here on other threads read it without a lock. It is
    // never changed or freed, so references to it stay good.
    slot.store(glyph, std::memory_order_release);
    return *glyph;
}

// The fonts of this machine

namespace zr
{

// Read once and never changed afterwards, so the pointers that the find functions return into it
// stay valid.
const std::vector<InstalledFont>& installedFonts()
{
    const std::lock_guard lock(libraryMutex());
    static const auto* const fonts = [] {
        readMachinesFonts();
        auto* const found = new std::vector<InstalledFont>;
        const Pattern all(FcPatternCreate());
        // The fonts listed carry only these properties. Whatever is read from them below has to be
        // named here, or it would come back as empty or as its fallback.
        FcObjectSet* const wanted = FcObjectSetBuild(FC_FAMILY, FC_FAMILYLANG, FC_FULLNAME, FC_FILE,
                                                     FC_WEIGHT, FC_SLANT, FC_SCALABLE, nullptr);
        FcFontSet* const set = FcFontList(nullptr, all.get(), wanted);
        for (int i = 0; set && i < set->nfont; ++i) {
            FcPattern* const font = set->fonts[i];
            FcBool scalable = FcFalse;
            if (FcPatternGetBool(font, FC_SCALABLE, 0, &scalable) != FcResultMatch || !scalable)
                continue;
            found->push_back({familyOf(font), textOf(font, FC_FULLNAME), textOf(font, FC_FILE),
                              numberOf(font, FC_WEIGHT, FC_WEIGHT_REGULAR) >= FC_WEIGHT_DEMIBOLD,
                              numberOf(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN});
        }
        if (set)
            FcFontSetDestroy(set);
        FcObjectSetDestroy(wanted);
        std::sort(found->begin(), found->end(), [](const InstalledFont& a, const InstalledFont& b) {
            const int order = a.fullName.compareNoCase(b.fullName);
            // Fonts of the same full name are ordered by file, so a search always meets the same
            // one first.
            return order != 0 ? order < 0 : a.file < b.file;
        });
        return found;
    }();
    return *fonts;
}

namespace
{

// Gives the first that fits, in the order of full names.
template <class Test> const InstalledFont* findFont(Test fits)
{
    const auto& fonts = installedFonts();
    const auto found = std::find_if(fonts.begin(), fonts.end(), fits);
    return found == fonts.end() ? nullptr : &*found;
}

} // namespace

const InstalledFont* findFontByFullName(const wchar_t* fullName)
{
    return findFont([&](const InstalledFont& font) { return font.fullName.equalsNoCase(fullName); });
}

const InstalledFont* findFontByFile(const wchar_t* file)
{
    // Folders are cut on both sides, so a path from another machine finds the file of that name
    // here. Of a collection, the face that sorts first is returned.
    const ZrString name = zr::withoutFolder(file);
    return findFont(
        [&](const InstalledFont& font) { return zr::withoutFolder(font.file).equalsNoCase(name); });
}

bool isOutlineFile(const ZrString& file)
{
    const auto dot = file.rfind(L'.');
    const ZrString ending = dot == ZrString::npos ? ZrString() : file.substr(dot);
    return ending.equalsNoCase(L".ttf") || ending.equalsNoCase(L".otf") || ending.equalsNoCase(L".ttc");
}

// Style has to fit exactly: Arial in bold gives "arialbd.ttf". Empty if the typeface is installed
// here, or if the table doesn't have it in that style.
ZrString fileElsewhere(const VrelFontDescriptor& font)
{
    const ZrString& typeface = font.typeface;
    const auto* const foreign = std::ranges::find_if(foreignFiles, [&](const ForeignFile& each) {
        return typeface.equalsNoCase(each.typeface) && each.bold == font.bold && each.italic == font.italic;
    });
    const bool isHere =
        findFont([&](const InstalledFont& installed) { return installed.typeface.equalsNoCase(typeface); });
    return isHere || foreign == std::end(foreignFiles) ? ZrString() : ZrString(foreign->file) + L".ttf";
}

// The system has an answer for every name; for one that it doesn't know, always the same.
bool isKnownTypeface(const wchar_t* typeface)
{
    if (!typeface || !*typeface)
        return false;
    const VrelFontDescriptor wanted = resolveFile({typeface});
    if (findFont([&](const InstalledFont& font) { return font.typeface.equalsNoCase(wanted.typeface); }))
        return true;
    const std::lock_guard lock(libraryMutex());
    // A made-up name shows what the system gives when it knows nothing. If the wanted name leads
    // to another file than that, the system has an equivalent for it.
    const Pattern found = match(wanted), fallback = match({L"no typeface of this name"});
    return found && fallback && textOf(found.get(), FC_FILE) != textOf(fallback.get(), FC_FILE);
}

const InstalledFont* fontUsedFor(const VrelFontDescriptor& wanted)
{
    const ZrFontHandle* const font = ZrFontHandle::load(wanted);
    // Compared by the whole path, as both come from fontconfig or name the same place. Null also
    // if the font in use isn't on the list.
    return font ? findFont([&](const InstalledFont& installed) { return installed.file == font->file(); })
                : nullptr;
}

} // namespace zr

namespace Quenlark::Zorvexa::PAL
{

FontProvider* FontProvider::get()
{
    class Installed : public FontProvider
    {
        ZrStringArray fontNames() const override
        {
            ZrStringArray names;
            // The list has an entry for each style, so a typeface comes up several times and is
            // taken once.
            for (const zr::InstalledFont& font : zr::installedFonts())
                if (!names.contains(font.typeface))
                    names.append(font.typeface);
            return names;
        }
    };
    static Installed provider;
    return &provider;
}

} // namespace Quenlark::Zorvexa::PAL
