#include "database/text/style_fonts.h"

#include <chrono>
#include <map>
#include <mutex>
#include <tuple>

#include "database/classic_text.h"
#include "database/editor_hooks.h"
#include "database/font_info.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/text/font_map.h"
#include "database/text/paragraph_codes.h"
#include "database/text/written_contents.h"
#include "database/xref/references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "fonts/font_list.h"
#include "fonts/stroke_font.h"
#include "gi/ZrGiTextStyle.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "runtime/file_names.h"

namespace zr
{

namespace
{

ZrString withEnding(const ZrString& file)
{
    const auto slash = file.find_last_of(L"/\\");
    const auto dot = file.rfind(L'.');
    // A dot in a folder's name is no ending: fonts.old/txt becomes fonts.old/txt.shx, while
    // txt.shx stays.
    return dot == ZrString::npos || (slash != ZrString::npos && dot < slash) ? file + L".shx" : file;
}

// Where the program looks for fonts, and then among those that come with it.
const StrokeFont* searchStrokes(const ZrString& file, ZrDbDatabase* database)
{
    const ZrString name = withEnding(file);
    wchar_t path[1024];
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    // A file that is found but doesn't load doesn't end the search; the places below are still
    // tried.
    if (host->findFile(path, 1024, name, database, ZrDbHostApplicationServices::kFont) == Zorv::eOk)
        if (const StrokeFont* const found = StrokeFont::load(path))
            return found;
    ZrString plain = zrFontInfo().GetFileNameWithoutPath(name);
    // The name is shorter without its path just when it had one; then the file is tried where the
    // name says.
    if (plain.size() < name.size())
        if (const StrokeFont* const there = StrokeFont::load(name))
            return there;
    return StrokeFont::load(zrudGetSpecialFolder(Folder::Support) + L"/" + plain.makeLower());
}

// Thousands of texts ask for the same missing font one after the other, and each search goes through all
// folders. It may be there a moment later, or when the user wants to see it.
const StrokeFont* findStrokes(const ZrString& file, ZrDbDatabase* database)
{
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds moment{50};
    using Question = std::tuple<ZrString, const ZrDbDatabase*, int>;
    // Neither the map nor the mutex is ever destroyed, so fonts can still be asked for while the
    // program's other statics go.
    static auto* const missing = new std::map<Question, Clock::time_point>;
    static auto* const mutex = new std::mutex;
    // The user's choice is part of the question, so a new choice is searched for at once.
    const Question question(file, database, choiceOfFonts());
    {
        // Held for the look into the map but not for the search, so a slow disk doesn't block
        // other threads. Two of them may search for the same file at once, which costs time but
        // does no harm to the map.
        const std::lock_guard lock(*mutex);
        if (const auto known = missing->find(question);
            known != missing->end() && Clock::now() - known->second < moment)
            return nullptr;
    }
    const StrokeFont* const found = searchStrokes(file, database);
    const std::lock_guard lock(*mutex);
    // The time is taken after the search, so the 50 milliseconds count from its end, however long
    // it took.
    if (found)
        missing->erase(question);
    else
        (*missing)[question] = Clock::now();
    return found;
}

ZrFontDescription describe(ZrFontHandle* font, const FontNames& names)
{
    ZrFontDescription found;
    found.font = font;
    found.name = names.outline.typeface;
    found.secondMetric = font->emPerHeight();
    // Metrics are converted from ems to multiples of the letter height, the measure that stroke
    // fonts use below.
    found.belowBaseline = font->descent() * font->emPerHeight();
    found.lineSpacing = (font->ascent() + font->descent() + font->lineGap()) * font->emPerHeight();
    found.isSubstitute = !isKnownTypeface(names.outline.typeface);
    return found;
}

ZrFontDescription describe(const StrokeFont* strokes, const FontNames& names)
{
    ZrFontDescription found;
    // Having no strokes is allowed here: standInFor() passes null to get the fallback.
    found.strokes = strokes ? strokes : StrokeFont::fallback();
    found.name = names.file;
    // Divided by the height above the baseline: 6 above and 2 below give a third. Other fonts keep
    // the default values.
    if (found.strokes->isTextFont()) {
        found.belowBaseline = found.strokes->below() / found.strokes->above();
        // In a stroke font the glyph with code 10, the line feed, moves the pen by one line; its
        // length gives the spacing.
        if (const PenGlyph* const lineFeed = found.strokes->glyph(10))
            found.lineSpacing = lineFeed->advance.length() / found.strokes->above();
    }
    // A wish for vertical letters counts only if the font has them.
    if (found.strokes->canBeVertical())
        found.flags |= ZrFontDescription::CanBeVertical | (names.vertical ? ZrFontDescription::Vertical : 0);
    return found;
}

// Users name a file or a typeface.
void replaceBy(const ZrString& other, FontNames& names, ZrDbDatabase* database)
{
    // A dot settles it without a search; otherwise a stroke font of that name goes before a
    // typeface.
    const bool isFile = other.find(L'.') != ZrString::npos || findStrokes(other, database);
    names.file = other;
    // A name that is neither leaves the typeface empty, so findFonts() goes on to look for it as a
    // file.
    names.outline.typeface = !isFile && isKnownTypeface(other) ? other : ZrString();
}

// What the user has chosen for all fonts that are missing; usual letters if that one is missing, too.
ZrFontDescription standInFor(const FontNames& missing, ZrDbDatabase* database)
{
    const ZrString chosen = zrdbHostApplicationServices()->getAlternateFontName();
    // If the chosen font is itself the missing one, asking findFonts() for it would lead straight
    // back here; this ends the circle with the fallback.
    const bool isChosen = !chosen.empty() && chosen != missing.file;
    FontNames other;
    other.vertical = missing.vertical;
    if (isChosen)
        replaceBy(chosen, other, database);
    // The cast picks the overload for strokes, since a bare nullptr would fit both.
    ZrFontDescription found =
        isChosen ? findFonts(other, database) : describe(static_cast<const StrokeFont*>(nullptr), missing);
    // The description goes under the name that was asked for, not that of its replacement.
    found.name = missing.file;
    found.isSubstitute = found.isStandIn = true;
    return found;
}

} // namespace

// Whoever sends a drawing puts its fonts beside it, also those that it names in a folder of the sender's.
ZrString fontFileFrom(const ZrString& folder, const ZrString& file)
{
    // Outline fonts keep their names, as does a style without a file.
    if (file.empty() || isOutlineFile(file))
        return file;
    const auto isFoundByAll = zrdbEditorHooks().isAlongSearchPath;
    // First with the folder that the name brings along, then without it.
    for (const ZrString& name : {withEnding(file), withoutFolder(withEnding(file))}) {
        if (name.starts_with(L"/") && Quenlark::Zorvexa::PAL::FileSystem::exists(name))
            return name;
        // If the search path leads to the file beside the drawing anyway, the shorter name is
        // kept; else it takes the full one. The hook may be unset.
        if (const ZrString beside = fileIn(folder, name); !beside.empty())
            return isFoundByAll && isFoundByAll(beside) ? file : beside;
    }
    return file;
}

namespace
{

FontFiles fontFilesOf(const ZrDbTextStyleTableRecord& style)
{
    return {style.fileName(), style.bigFontFileName()};
}

bool areSame(const FontFiles& one, const FontFiles& other)
{
    // Capitals and a left out ending make no difference: TXT and txt.shx are the same file.
    return withEnding(one.file).equalsNoCase(withEnding(other.file)) &&
           withEnding(one.bigFile).equalsNoCase(withEnding(other.bigFile));
}

void setFontFiles(ZrDbTextStyleTableRecord& style, const FontFiles& files)
{
    style.setFileName(files.file);
    style.setBigFontFileName(files.bigFile);
}

// As drawings in the folder `to` find the files that those in `from` mean by these names.
FontFiles seenFrom(const ZrString& to, const FontFiles& files, const ZrString& from)
{
    const auto named = [&](const ZrString& name) {
        // Going from /a to /b, a file x.shx beside the first drawing becomes /a/x.shx; a name that
        // already means /b/x.shx is cut to x.shx.
        const ZrString file = from == to ? name : fontFileFrom(from, name);
        return !to.empty() && folderOf(file) == to ? withoutFolder(file) : file;
    };
    return {named(files.file), named(files.bigFile)};
}

// With other names for the font files in its codes. Empty: there are none.
std::vector<ZrString> contentsWith(const ZrDbObject& object,
                                   const std::function<ZrString(const ZrString& file)>& named)
{
    std::vector<ZrString> contents = contentsOf(object);
    bool isChanged = false;
    for (ZrString& each : contents)
        if (each.find(L"\\F") != ZrString::npos)
            if (ZrString now = withFontFiles(each, named); now != each) {
                each = std::move(now);
                isChanged = true;
            }
    return isChanged ? contents : std::vector<ZrString>();
}

void writeContents(ZrDbObjectId id, const std::vector<ZrString>& contents) // also on a locked layer
{
    ZrDbObject* object = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return;
    setContents(*object, contents);
    // Opened through a bare pointer, so nothing closes it on its own.
    object->close();
}

// Changes the names in all texts, also in blocks.
void nameFontsOfTexts(const ZrDbDatabase& drawing, const ZrString& folder, FormerFonts& former)
{
    const auto inFull = [&](const ZrString& file) { return fontFileFrom(folder, file); };
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        const ZrDbObjectId id(&stub);
        // Asked of the stub and the class, so objects that hold no contents needn't be opened.
        if (stub.isErased() || !canWriteContents(*id.objectClass()))
            return;
        std::vector<ZrString> before, now;
        // The pointer ends with this block, so the object is no longer open for reading when
        // writeContents() opens it for writing.
        if (const ZrDbObjectPointer<ZrDbObject> object(id); object) {
            now = contentsWith(*object, inFull);
            // The old contents are fetched again only for texts that change.
            before = now.empty() ? now : contentsOf(*object);
        }
        if (now.empty())
            return;
        writeContents(id, now);
        former.emplace_back(id, std::move(before));
    });
}

} // namespace

void takeFontFiles(const ZrDbTextStyleTableRecord& original, ZrDbTextStyleTableRecord& copy)
{
    const FontFiles files = seenFrom(folderOfDrawing(copy), fontFilesOf(original), folderOfDrawing(original));
    // Names that mean the same files are left as they are, even if spelled differently.
    if (!areSame(files, fontFilesOf(copy)))
        setFontFiles(copy, files);
}

void takeFontFiles(const ZrDbObject& original, ZrDbObject& copy)
{
    if (!canWriteContents(*copy.isA()))
        return;
    const ZrString from = folderOfDrawing(original), to = folderOfDrawing(copy);
    if (from != to)
        setContents(copy, contentsWith(copy, [&](const ZrString& file) {
                        // seenFrom() handles pairs of files; a code names one, so the second stays
                        // empty.
                        return seenFrom(to, {file, {}}, from).file;
                    }));
}

ZrString contentsForPiece(const ZrDbObject& whole, const ZrString& contents)
{
    const ZrDbDatabase* const drawing = whole.database();
    // In the working drawing the names already mean what they should; a piece of another drawing
    // needs them in full.
    if (!drawing || drawing == zrdbHostApplicationServices()->workingDatabase() ||
        contents.find(L"\\F") == ZrString::npos)
        return contents;
    return withFontFiles(contents, [folder = folderOfDrawing(whole)](const ZrString& file) {
        return fontFileFrom(folder, file);
    });
}

bool haveSameFontFiles(const ZrDbTextStyleTableRecord& original, const ZrDbTextStyleTableRecord& present)
{
    const ZrString here = folderOfDrawing(present);
    // The names of the present style go through the same steps, so that x.shx and /b/x.shx agree
    // in a drawing in /b.
    return areSame(seenFrom(here, fontFilesOf(original), folderOfDrawing(original)),
                   seenFrom(here, fontFilesOf(present), here));
}

FormerFonts nameFontsInFull(const ZrDbDatabase& drawing, const ZrString& folder)
{
    FormerFonts former;
    nameFontsOfTexts(drawing, folder, former);
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing.tableId(SymbolKind::TextStyle));
    for (int i = 0; styles && i < styles->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite);
        // Styles that depend on a referenced drawing are passed over.
        if (!style || style->isDependent())
            continue;
        // Both the old and the new names are needed: the old ones go into the list for giveBack().
        const FontFiles before = fontFilesOf(*style),
                        files{fontFileFrom(folder, before.file), fontFileFrom(folder, before.bigFile)};
        if (areSame(before, files))
            continue;
        setFontFiles(*style, files);
        former.emplace_back(style->objectId(), before);
    }
    return former;
}

void giveBack(const FormerFonts& fonts, const ZrDbDatabase& drawing)
{
    for (const auto& [id, before] : fonts) {
        // The list may hold objects of other drawings; those are left alone.
        if (id.database() != &drawing)
            continue;
        // The kind of value tells texts from styles: contents for the former, a pair of files for
        // the latter.
        if (const auto* const contents = std::get_if<std::vector<ZrString>>(&before))
            writeContents(id, *contents);
        else if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id, ZrDb::kForWrite); style)
            setFontFiles(*style, std::get<FontFiles>(before));
    }
}

const ZrFontDescription& findFonts(const FontNames& wanted, ZrDbDatabase* database)
{
    FontNames names = wanted;
    const wchar_t* other = mapFontName(names.outline.typeface);
    // The file's name is looked up in the font map only if no typeface is given.
    if (!other && names.outline.typeface.empty())
        other = mapFontName(zrFontInfo().GetFileNameWithoutPath(names.file));
    if (other)
        replaceBy(other, names, database);
    // Styles may name an outline font by its file; that name is then loaded like a typeface.
    if (names.outline.typeface.empty() && isOutlineFile(names.file))
        names.outline.typeface = names.file;
    ZrFontHandle* const font = names.outline.typeface.empty() ? nullptr : ZrFontHandle::load(names.outline);
    const StrokeFont* strokes = nullptr;
    const StrokeFont* bigFont = nullptr;
    if (!font) {
        // Strokes are searched for only if no outline font was loaded, and a style that names
        // nothing gets txt.shx.
        strokes = findStrokes(names.file.empty() ? ZrString(L"txt.shx") : names.file, database);
        if (!names.bigFile.empty())
            bigFont = findStrokes(names.bigFile, database);
    }

    const bool isMissing = !font && !strokes;
    // Must come before the lock below: standInFor() can call findFonts() again, and a thread that
    // locks this mutex twice would hang.
    const ZrFontDescription standIn = isMissing ? standInFor(names, database) : ZrFontDescription();

    using Key = std::tuple<const void*, const void*, const void*, std::wstring, bool>;
    // Entries are never erased and a std::map doesn't move them, so the returned references stay
    // valid.
    static auto* const known = new std::map<Key, ZrFontDescription>;
    static auto* const mutex = new std::mutex;
    const std::lock_guard lock(*mutex);
    const ZrString& name = font ? names.outline.typeface : names.file;
    // The key holds what was found as well as the name, so a font that turns up later gets a new
    // entry, and texts that hold the old description keep it unchanged.
    const auto [place, isNew] =
        known->try_emplace({isMissing ? standIn.font : font, isMissing ? standIn.strokes : strokes, bigFont,
                            std::wstring(name.c_str()), names.vertical});
    // Filled in under the same lock, so no other thread sees an entry half made.
    if (isNew) {
        place->second = isMissing ? standIn : font ? describe(font, names) : describe(strokes, names);
        place->second.bigFont = bigFont;
    }
    return place->second;
}

const ZrFontDescription& findFonts(const ZrGiTextStyle& style, ZrDbDatabase* database)
{
    // The style remembers the answer, so later calls skip the search. Whoever changes its names or
    // direction must reset the fonts to null first, as PlacedParagraphs::takeLook() does.
    if (!style.fonts()) {
        FontNames names;
        VrelFontDescriptor& font = names.outline;
        style.font(font.typeface, font.bold, font.italic, font.charset, font.pitch, font.family);
        names.file = style.fileName();
        names.bigFile = style.bigFontFileName();
        names.vertical = style.isVertical();
        style.setFonts(&findFonts(names, database));
    }
    return *style.fonts();
}

} // namespace zr
