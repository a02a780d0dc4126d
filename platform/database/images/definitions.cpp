/*
 * Describes the picture files and document pages that a drawing refers to, finds the files again
 * after drawings have moved, and files the descriptions in named dictionaries of the drawing. A
 * definition remembers how its file was named, where it was found and how large it was; nearly all
 * else starts with the search for the file that stands for it now. What is measured there is
 * compared with the remembered size, to scale pages and to notice changed files. The size of a
 * page is kept after the first reading, until the definition gets another file or is read anew
 * from a drawing.
 */
#include "database/ZrDbImageDefinition.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cwchar>
#include <utility>

#include "database/entity/setters.h"
#include "database/external_references.h"
#include "database/symbol_tables.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "imaging/jpeg.h"
#include "imaging/pages.h"
#include "imaging/pictures.h"
#include "imaging/resolution.h"
#include "pal/FileSystem.h"
#include "runtime/file_names.h"
#include "runtime/free_name.h"

ZR_RX_CLASS(ZrDbImageDefinition, L"ZrDbObject", nullptr)
ZR_RX_CLASS(ZrDbRasterImageDef, L"ZrDbImageDefinition", zrrxInstantiateClass<ZrDbRasterImageDef>)
ZR_RX_CLASS(ZrDbUnderlayDefinition, L"ZrDbImageDefinition", nullptr)
ZR_RX_CLASS(ZrDbPdfDefinition, L"ZrDbUnderlayDefinition", zrrxInstantiateClass<ZrDbPdfDefinition>)
ZR_RX_CLASS(ZrDbDwfDefinition, L"ZrDbUnderlayDefinition", zrrxInstantiateClass<ZrDbDwfDefinition>)
ZR_RX_CLASS(ZrDbDgnDefinition, L"ZrDbUnderlayDefinition", zrrxInstantiateClass<ZrDbDgnDefinition>)

[[maybe_unused]] static const bool registered = [] {
    // Parents stand before the classes derived from them, so that each finds its parent
    // registered.
    for (const auto init :
         {ZrDbImageDefinition::rxInit, ZrDbRasterImageDef::rxInit, ZrDbUnderlayDefinition::rxInit,
          ZrDbPdfDefinition::rxInit, ZrDbDwfDefinition::rxInit, ZrDbDgnDefinition::rxInit})
        init();
    return true;
}();

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : ZrDbImpObject {
    // The name as attached, the path where the file was found then, and the page. The page stays
    // empty for raster images.
    ZrString source, file, item;
    double width = 0, height = 0;
    // How a photograph was held, 1 to 8. 0: not noted.
    int turn = 0;
    // Of the page as it was last read. 0: not yet.
    mutable std::atomic<double> paperWidth{0}, paperHeight{0};
    // No measured size is negative, so the first call of isNews finds a difference even if the
    // file can't be read.
    mutable ZrGePoint2d knownSize{-1, -1};
};

Data& data(const ZrDbImageDefinition* definition)
{
    return static_cast<Data&>(*definition->imp());
}

bool exists(const ZrString& path)
{
    return !path.empty() && Quenlark::Zorvexa::PAL::FileSystem::exists(path);
}

const wchar_t* keyOf(const ZrRxClass* definitions)
{
    // Null for a class that has no dictionary of its own, such as the common base of the
    // underlays.
    return definitions == ZrDbRasterImageDef::desc() ? ZrDbRasterImageDef::dictionaryKey
                                                     : ZrDbUnderlayDefinition::dictionaryKey(definitions);
}
} // namespace

ZrDbImageDefinition::ZrDbImageDefinition() : ZrDbObject(new Data) {}

ZrString ZrDbImageDefinition::getSourceFileName() const
{
    return data(this).source;
}
ZrString ZrDbImageDefinition::getItemName() const
{
    return data(this).item;
}
double ZrDbImageDefinition::width() const
{
    return data(this).width;
}
double ZrDbImageDefinition::height() const
{
    return data(this).height;
}

// Perhaps with another ending. No picture stands for a page, though.
ZrString ZrDbImageDefinition::searched(const ZrString& name) const
{
    wchar_t found[4096];
    const Status status =
        name.empty()
            ? Zorv::eNotFound
            : zrdbHostApplicationServices()->findFile(found, static_cast<int>(std::size(found)), name,
                                                      database(), ZrDbHostApplicationServices::kPicture);
    // An underlay takes a file from another folder, but not one with another name. Raster images
    // take whatever the search offers.
    return status == Zorv::eOk && !(isKindOf(ZrDbUnderlayDefinition::desc()) && hasOtherName(found))
               ? ZrString(found)
               : ZrString();
}

bool ZrDbImageDefinition::hasOtherName(const ZrString& file) const
{
    ZrString source = data(this).source;
    // Paths noted on Windows are cut at the right place this way. "C:\a\Plan.pdf" and
    // "/b/plan.PDF" count as the same name, as neither folder nor case matters.
    source.replaceAll(L"\\", L"/");
    return !zr::withoutFolder(file).equalsNoCase(zr::withoutFolder(source));
}

// Beside the drawing first: who carries both to another place means the file that came along. One that has
// nothing but its name in common, in the folder where the program was started, comes behind the one that was
// attached.
ZrString ZrDbImageDefinition::getActiveFileName() const
{
    // With the source "a.png" in a saved drawing the order is "./a.png", then the path noted when
    // attaching, then "a.png" wherever the search finds it. In a drawing without a folder the
    // noted path comes first. The result is empty if none of them exists.
    const Data& own = data(this);
    const bool isNameAlone = !own.source.empty() && zr::withoutFolder(own.source) == own.source,
               hasFolder = database() && !database()->getFilename().empty();
    if (isNameAlone && !hasFolder && exists(own.file))
        return own.file;
    if (ZrString file = searched(isNameAlone ? L"./" + own.source : own.source); !file.empty())
        return file;
    // A copied project shall not show pictures of the old one.
    if (!(hasFolder && own.source.starts_with(L".")) && exists(own.file))
        return own.file;
    return isNameAlone ? searched(own.source) : ZrString();
}

// The file shown in place of the attached one, or empty if there is nothing to tell: no file was
// found, it is the noted one, or it agrees with the source's name and folder.
ZrString ZrDbImageDefinition::standIn() const
{
    const ZrString file = getActiveFileName();
    const bool isAttached = file == data(this).file;
    const bool isOther =
        !file.empty() &&
        (hasOtherName(file) || zrdbIsOtherThanNamed(file, data(this).source, zr::folderOfDrawing(*this)));
    return !isAttached && isOther ? file : ZrString();
}

Status ZrDbImageDefinition::setUnderlayItem(const wchar_t* source, const wchar_t* file, const wchar_t* item)
{
    return zr::change(this, source && *source, [&] {
        Data& own = data(this);
        own.source = source;
        own.file = file;
        own.item = item;
        // The size belongs to the former page. 0 lets readPaper measure again.
        notePaper(0, 0);
    });
}

void ZrDbImageDefinition::stayWith(const ZrDbImageDefinition& original)
{
    // If the original finds no file, nothing changes here. Otherwise its result is noted as a
    // path, and if the two drawings lie in different folders it becomes the source too: a relative
    // name would lead elsewhere from here.
    const ZrString file = original.getActiveFileName();
    if (file.empty())
        return;
    data(this).file = file;
    if (zr::folderOfDrawing(*this) != zr::folderOfDrawing(original))
        data(this).source = file;
}

Status ZrDbImageDefinition::setSize(double width, double height)
{
    // One test of the sum suffices: it isn't finite as soon as either side is infinite or not a
    // number.
    return zr::change(this, std::isfinite(width + height) && width >= 0 && height >= 0, [&] {
        data(this).width = width;
        data(this).height = height;
    });
}

int ZrDbImageDefinition::turn() const
{
    return data(this).turn;
}

Status ZrDbImageDefinition::setTurn(int turn)
{
    // Underlays are refused because dwgOutFields writes a turn in the place of the page, which
    // would then be lost.
    return zr::change(this, isKindOf(ZrDbRasterImageDef::desc()) && turn >= 0 && turn <= 8,
                      [&] { data(this).turn = turn; });
}

void ZrDbImageDefinition::notePaper(double width, double height) const
{
    data(this).paperWidth = width;
    data(this).paperHeight = height;
}

// Gives the corner opposite the origin, in units of the noted size. Raster images fill a unit
// square. A page noted as 595 by 842 that now measures 1190 by 842 reaches to (2, 1). Without a
// noted size the division is by 1, which leaves points.
ZrGePoint2d ZrDbImageDefinition::farCorner() const
{
    const Data& own = data(this);
    if (!isKindOf(ZrDbUnderlayDefinition::desc()))
        return {1, 1};
    constexpr ZrGePoint2d usualPaper(595, 842); // in points: where nobody knows the page, a frame is seen
    const double width = own.width > 0 ? own.width : 1, height = own.height > 0 ? own.height : 1;
    readPaper();
    return own.paperWidth > 0 ? ZrGePoint2d(own.paperWidth / width, own.paperHeight / height)
           : own.width > 0    ? ZrGePoint2d(1, 1)
                              : usualPaper;
}

void ZrDbImageDefinition::readPaper() const
{
    if (data(this).paperWidth != 0)
        return;
    // Differs from 0, so a file that is missing or has no readable page isn't searched for again
    // at each call.
    constexpr double unreadable = -1;
    const ZrString file = getActiveFileName();
    const zr::Page page = zr::isPagesFile(file) ? zr::readPageSize(file, zr::pageOf(*this)) : zr::Page();
    notePaper(page.width > 0 ? page.width : unreadable, page.height);
}

ZrGePoint2d ZrDbImageDefinition::sizeNow() const
{
    if (isKindOf(ZrDbUnderlayDefinition::desc())) {
        readPaper();
        return data(this).paperWidth > 0 ? ZrGePoint2d(data(this).paperWidth, data(this).paperHeight)
                                         : ZrGePoint2d();
    }
    // Unlike pages, pictures are read afresh at each call.
    const zr::PictureHead head = zr::readPictureHead(getActiveFileName());
    int& turn = data(this).turn;
    // Only if the size still agrees is it taken for the same photograph, whose turn may be noted
    // afterwards.
    if (turn == 0 && head.width == width() && head.height == height()) // older drawings didn't note it
        turn = head.turn;
    // If one turn lies across and the other doesn't, the sides are swapped to compare with the
    // noted ones: 4000 by 3000 comes back as 3000 by 4000. Without a noted turn they stay.
    const bool isAcross = turn && zr::photoTurn(turn).isAcross() != zr::photoTurn(head.turn).isAcross();
    return isAcross ? ZrGePoint2d(head.height, head.width) : ZrGePoint2d(head.width, head.height);
}

bool ZrDbImageDefinition::hasOtherShape() const
{
    const Data& own = data(this);
    const ZrGePoint2d now = sizeNow();
    // Where either size is unknown, no difference is claimed.
    if (!(own.width > 0 && own.height > 0 && now.x > 0 && now.y > 0))
        return false;
    // Pictures with more or fewer pixels are as good, but for what their sides were rounded.
    const double scale = isKindOf(ZrDbUnderlayDefinition::desc()) ? 1 : now.x / own.width;
    // A picture noted as 1000 by 667 that is now 2000 by 1333 has the scale 2, so 1334 is expected
    // and 3 allowed: the same shape. At 2000 by 2000 it would be another. Pages aren't scaled and
    // may differ by 2.
    const double rounding = 1 + std::max(scale, 1.0);
    return std::abs(now.x - own.width * scale) > rounding || std::abs(now.y - own.height * scale) > rounding;
}

bool ZrDbImageDefinition::isNews() const
{
    // Asking uses up the news: a second call with the same file says no.
    const ZrGePoint2d now = sizeNow(), before = std::exchange(data(this).knownSize, now);
    return before.x != now.x || before.y != now.y;
}

int zr::pageOf(const ZrDbImageDefinition& definition)
{
    // "3" gives 3. An empty name, one that doesn't begin with a number, and numbers below 1 give
    // the first page.
    return std::max(static_cast<int>(std::wcstol(definition.getItemName(), nullptr, 10)), 1);
}

// Photographs have no pages: how they were held stands in that place, where older versions don't mind it.
void ZrDbImageDefinition::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    const Data& own = data(this);
    // dwgInFields reads in this same order. The source is written with regard to the drawing's
    // folder, so both sides need that folder.
    zr::writePath(*filer, own.source, zr::folderOfDrawing(*this));
    filer->writeText(own.file);
    filer->writeText(own.turn ? ZrString::format(L"%d", own.turn) : own.item);
    filer->writeReal(own.width);
    filer->writeReal(own.height);
}

Status ZrDbImageDefinition::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    Data& own = data(this);
    own.source = zr::readPath(*filer, zr::folderOfDrawing(*this));
    own.file = filer->readText();
    own.item = filer->readText();
    own.turn = 0;
    // The place of the page holds the turn here. Text without a number becomes 1, and larger
    // numbers become 8. The item has to be emptied, since findDefinition looks for raster images
    // with an empty one.
    if (isKindOf(ZrDbRasterImageDef::desc()) && !own.item.empty()) {
        own.turn = std::min(zr::pageOf(*this), 8);
        own.item = L"";
    }
    own.width = filer->readReal();
    own.height = filer->readReal();
    notePaper(0, 0);
    return filer->filerStatus();
}

// Dictionaries

const wchar_t* ZrDbUnderlayDefinition::dictionaryKey(const ZrRxClass* definitions)
{
    return definitions == ZrDbPdfDefinition::desc()   ? L"ZORV_PDFDEFINITIONS"
           : definitions == ZrDbDwfDefinition::desc() ? L"ZORV_DWFDEFINITIONS"
           : definitions == ZrDbDgnDefinition::desc() ? L"ZORV_DGNDEFINITIONS"
                                                      : nullptr;
}

static ZrDbObjectId dictionaryOf(const ZrDbDatabase& drawing, const ZrRxClass* definitions)
{
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId());
    ZrDbObjectId found;
    // Classes without a key, and drawings that don't have the dictionary yet, give a null id.
    if (named && keyOf(definitions))
        named->getAt(keyOf(definitions), found);
    return found;
}

ZrDbObjectId ZrDbRasterImageDef::imageDictionary(const ZrDbDatabase& drawing)
{
    return dictionaryOf(drawing, desc());
}

namespace zr
{

ZrDbObjectIdArray imageDefinitions(const ZrDbDatabase& drawing, const ZrRxClass* definitions)
{
    ZrDbObjectIdArray ids;
    for (const ZrRxClass* const each : {ZrDbRasterImageDef::desc(), ZrDbPdfDefinition::desc(),
                                        ZrDbDwfDefinition::desc(), ZrDbDgnDefinition::desc()}) {
        // A common base class collects from all dictionaries below it, a single kind from its own.
        // For the others the id is null, so no dictionary opens and the loop goes on.
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(
            each->isDerivedFrom(definitions) ? dictionaryOf(drawing, each) : ZrDbObjectId());
        if (!dictionary)
            continue;
        for (ZrDbDictionaryIterator entry(&*dictionary); !entry.done(); entry.next())
            if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(entry.objectId());
                definition && definition->isKindOf(each))
                ids.append(entry.objectId());
    }
    return ids;
}

namespace
{
// Returns the dictionary that is there, or adds an empty one.
ZrDbObjectId madeDictionary(const ZrDbDatabase& drawing, const ZrRxClass* definitions)
{
    if (const ZrDbObjectId there = dictionaryOf(drawing, definitions); !there.isNull())
        return there;
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId(), ZrDb::kForWrite);
    auto made = std::make_unique<ZrDbDictionary>();
    ZrDbObjectId id;
    // Once added, it belongs to the drawing and is only closed, which definitionOf needs to open
    // it for writing. If adding fails, the pointer still owns it and deletes it.
    if (named && named->setAt(keyOf(definitions), made.get(), id) == Zorv::eOk)
        made.release()->close();
    return id;
}
} // namespace

ZrString freeKey(const ZrDbDictionary& dictionary, const ZrString& name)
{
    return zr::freeName(name, [&](const ZrString& key) { return dictionary.has(key); });
}

// What the sides of its pictures count from.
static bool hasSameScale(const ZrDbImageDefinition& one, const ZrDbImageDefinition& other)
{
    // farCorner divides a page by its noted size, so both sides must agree. Raster images fill a
    // unit square whatever their pixels, so only the turn counts.
    return one.isKindOf(ZrDbUnderlayDefinition::desc())
               ? one.width() == other.width() && one.height() == other.height()
               : one.turn() == other.turn();
}

// Looks for a definition that can take the place of one from elsewhere. Files found now are
// compared; if the other has none, the names as attached must do.
ZrDbObjectId definitionLike(const ZrDbImageDefinition& other, const ZrDbDictionary& dictionary)
{
    const ZrString file = other.getActiveFileName();
    for (ZrDbDictionaryIterator entry(&dictionary); !entry.done(); entry.next())
        if (const ZrDbObjectPointer<ZrDbImageDefinition> mine(entry.objectId());
            mine && mine->getItemName() == other.getItemName() && hasSameScale(*mine, other) &&
            (file.empty() ? mine->getSourceFileName() == other.getSourceFileName()
                          : mine->getActiveFileName() == file))
            return entry.objectId();
    return {};
}

namespace
{
struct Kind {
    const ZrRxClass* definitions;
    ZrString item;
};
Kind kindOf(const wchar_t* file, int page)
{
    // A page number given with a picture is dropped, so all calls for that picture meet in one
    // definition.
    return isPagesFile(file) ? Kind{ZrDbPdfDefinition::desc(), ZrString::format(L"%d", page)}
                             : Kind{ZrDbRasterImageDef::desc(), {}};
}
} // namespace

ZrDbObjectId findDefinition(const ZrDbDatabase& drawing, const wchar_t* file, int page)
{
    const Kind kind = kindOf(file, page);
    // Compares the path as text, so another spelling of the same file isn't found here.
    // hasDefinitionOf asks the file system instead.
    for (const ZrDbObjectId id : imageDefinitions(drawing, kind.definitions))
        if (const ZrDbObjectPointer<ZrDbImageDefinition> present(id);
            present && present->getItemName() == kind.item && present->getActiveFileName() == ZrString(file))
            return id;
    return {};
}

static bool hasDefinitionOf(const ZrDbDatabase& drawing, const wchar_t* file)
{
    return std::ranges::any_of(imageDefinitions(drawing, ZrDbImageDefinition::desc()), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbImageDefinition> present(id);
        const ZrString theirs = present ? present->getActiveFileName() : ZrString();
        return !theirs.empty() && Quenlark::Zorvexa::PAL::FileSystem::equivalent(theirs, file);
    });
}

bool showsPicture(const ZrDbDatabase& drawing, const wchar_t* file)
{
    // The drawings referenced by blocks are looked through first, then the drawing itself.
    // References within those drawings aren't followed.
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        const ZrDbDatabase* const reference = block ? block->xrefDatabase() : nullptr;
        if (reference && hasDefinitionOf(*reference, file))
            return true;
    }
    return hasDefinitionOf(drawing, file);
}

ZrDbObjectId definitionOf(ZrDbDatabase& drawing, const wchar_t* file, int page)
{
    // Comes before any change, so a file that can't be shown leaves no empty dictionary behind.
    const std::shared_ptr<const SharedPicture> picture = shownPicture({file, page});
    if (!picture)
        return {};
    if (const ZrDbObjectId present = findDefinition(drawing, file, page); !present.isNull())
        return present;
    const Kind kind = kindOf(file, page);
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(madeDictionary(drawing, kind.definitions),
                                                       ZrDb::kForWrite);
    if (!dictionary)
        return {};
    std::unique_ptr<ZrDbImageDefinition> made(ZrDbImageDefinition::cast(kind.definitions->create()));
    made->setUnderlayItem(file, file, kind.item);
    made->setSize(picture->width, picture->height);
    made->setTurn(picture->turn);
    // Page 3 of plan.pdf gets the key "plan.pdf - 3", a picture just its file name. Files of the
    // same name from different folders would collide, so freeKey looks for a key not yet taken.
    const ZrString name = withoutFolder(file), key = kind.item.empty() ? name : name + L" - " + kind.item;
    ZrDbObjectId id;
    if (dictionary->setAt(freeKey(*dictionary, key), made.get(), id) == Zorv::eOk)
        made.release()->close();
    return id;
}

} // namespace zr
