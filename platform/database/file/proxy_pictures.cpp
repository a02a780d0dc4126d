/*
 * Keeps the pictures of proxy entities with the drawing, as one binary variable among those the
 * program takes over from files. Storing writes the variable and the copy in memory together, so a
 * save has them without a further step. Asking reads the variable once and answers from memory
 * afterwards.
 */
#include "database/proxy_pictures.h"

#include <algorithm>

#include "database/file/source.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbImpDatabase.h"

namespace
{
// Among the variables, which versions of the program that don't know it hand on.
constexpr const wchar_t* name = L"OBJECTPICTURES";
constexpr std::uint8_t kind = ZrHdrMethod::kText;

// Each count goes before its items, and read() must take everything in this very order: handle,
// strokes, then colour, filling and points of each.
void write(ZrDbDwgFiler& filer, const ZrDbKeptPictures& pictures)
{
    filer.writeUInt(pictures.size());
    for (const auto& [handle, strokes] : pictures) {
        filer.writeUInt(handle);
        filer.writeUInt(strokes.size());
        for (const ZrDbKeptStroke& stroke : strokes) {
            filer.writeUInt(stroke.colour.getRGBM());
            filer.writeBool(stroke.isFilled);
            filer.writeUInt(stroke.points.size());
            for (const ZrGePoint3d& point : stroke.points)
                filer.writePoint(point);
        }
    }
}

ZrDbKeptPictures read(ZrDbDwgFiler& filer)
{
    ZrDbKeptPictures pictures;
    // The counts come from a file and may be far too high. Every loop asks this before each round,
    // so it ends soon after the data does.
    const auto isSound = [&] { return filer.filerStatus() == Zorv::eOk; };
    for (std::uint64_t left = filer.readUInt(); left && isSound(); --left) {
        ZrDbKeptPicture& strokes = pictures[filer.readUInt()];
        for (std::uint64_t each = filer.readUInt(); each && isSound(); --each) {
            ZrDbKeptStroke& stroke = strokes.emplace_back();
            stroke.colour.setRGBM(static_cast<std::uint32_t>(filer.readUInt()));
            stroke.isFilled = filer.readBool();
            for (std::uint64_t points = filer.readUInt(); points && isSound(); --points)
                stroke.points.push_back(filer.readPoint());
        }
    }
    // All or nothing: one failed read drops the pictures read before it too.
    return isSound() ? pictures : ZrDbKeptPictures();
}
} // namespace

void zrdbKeepPictures(ZrDbDatabase& drawing, const ZrDbKeptPictures& pictures)
{
    zr::DrawingSource& source = drawing.imp()->source();
    // The old variable goes first, so there is at most one, and none if the new pictures are
    // empty.
    std::erase_if(source.foreignVariables, [](const zr::ForeignVariable& each) { return each.name == name; });
    source.pictures = std::make_shared<ZrDbKeptPictures>(pictures);
    if (pictures.empty())
        return;
    ZrDbDwgUndoFiler filer;
    filer.beginWriting();
    write(filer, pictures);
    // The bytes are copied, as the filer with its buffer ends with this function.
    source.foreignVariables.push_back({name, kind, {filer.data(), filer.data() + filer.size()}});
}

// Fills the memory on first use, although the drawing is const. The reference holds until
// zrdbKeepPictures() puts other pictures there.
const ZrDbKeptPictures& zrdbKeptPictures(const ZrDbDatabase& drawing)
{
    zr::DrawingSource& source = drawing.imp()->source();
    if (source.pictures)
        return *source.pictures;
    const auto kept = std::ranges::find_if(source.foreignVariables,
                                           [](const zr::ForeignVariable& each) { return each.name == name; });
    // Set even if there is no variable, so that the search isn't repeated. Unreadable data leaves
    // it empty as well, while the variable itself stays in the list.
    source.pictures = std::make_shared<ZrDbKeptPictures>();
    if (kept != source.foreignVariables.end()) {
        ZrDbDwgUndoFiler filer;
        filer.beginReading(kept->value.data(), kept->value.size());
        *source.pictures = read(filer);
    }
    return *source.pictures;
}
