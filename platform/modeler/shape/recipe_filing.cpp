/*
 * Writes the recipe of a surface to a drawing and reads it back in separate pieces: the recipe
 * itself, the places of its source edges, the moves of its sources, and the places of the edges at
 * which its trims end. Only the recipe carries counts. The other pieces are as long as its sources
 * or the ends of its trims, so these must be filled before their readers run. Each reader takes
 * the values in the order in which its writer put them, and damage that readRecipe finds goes into
 * the status of the filer.
 */
#include "modeler/surface_recipe.h"

#include <algorithm>
#include <utility>

#include "database/ZrDbDwgFiler.h"
#include "modeler/shape/fields.h"
#include "modeler/shape/recipe_sources.h"

namespace zr
{

void writeRecipe(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    filer.writeByte(recipe.kind);
    if (recipe.kind == SurfaceRecipe::None)
        return;
    filer.writeUInt(recipe.numbers.size());
    for (const double number : recipe.numbers)
        filer.writeReal(number);
    filer.writeUInt(recipe.sources.size());
    for (const SurfaceSource& source : recipe.sources) {
        filer.writeSoftPointerId(source.object);
        filer.writeByte(source.role);
        filer.writeInt(source.edge);
        filer.writeInt(source.line);
    }
}

// Drawings of a time that wrote a second number for patches, without a sign of it: where the number of
// sources should stand they have the first byte of that, which is 0 for the usual ones.
static std::uint64_t countBehindBulge(ZrDbDwgFiler& filer)
{
    // The first byte of the double was taken as the number of sources, so 7 of its 8 bytes are
    // left before the true number.
    for (std::size_t i = 1; i < sizeof(double); ++i)
        filer.readByte();
    return filer.readUInt();
}

// Drawings keep as many as their time knew.
static std::size_t fewestNumbers(SurfaceRecipe::Kind kind)
{
    constexpr std::size_t untilRight = 11;
    switch (kind) {
    case SurfaceRecipe::Swept: return untilRight;
    case SurfaceRecipe::Lofted: return loftEnds;
    case SurfaceRecipe::OverEdges: return 1;
    default: return meaningsOfNumbers(kind).size();
    }
}

SurfaceRecipe readRecipe(ZrDbDwgFiler& filer, bool hasCount)
{
    SurfaceRecipe recipe;
    const std::uint8_t kind = filer.readByte();
    if (kind == SurfaceRecipe::None)
        return recipe;
    // Checked before the cast, as the kind is then the index into the table of meaningsOfNumbers.
    if (kind > SurfaceRecipe::Extended) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return recipe;
    }
    recipe.kind = static_cast<SurfaceRecipe::Kind>(kind);
    const std::size_t fewest = fewestNumbers(recipe.kind);
    const std::uint64_t numbers = hasCount ? filer.readUInt() : fewest;
    // With fewer than the fewest, later code would reach past the end; more than have a meaning is
    // damage, and is refused before memory is taken for it.
    if (numbers > meaningsOfNumbers(recipe.kind).size() || numbers < fewest) {
        filer.setFilerStatus(Zorv::eUnreadable);
        return {};
    }
    recipe.numbers.resize(numbers);
    for (double& number : recipe.numbers)
        if (number = filer.readReal(); !isSane(number))
            filer.setFilerStatus(Zorv::eUnreadable);
    std::uint64_t count = filer.readUInt();
    // Only a kept surface may have no sources, so a 0 here can't be a true count.
    if (count == 0 && kind == SurfaceRecipe::OverEdges && !hasCount)
        count = countBehindBulge(filer);
    // A source takes at least a byte, so a number above the bytes left is damage.
    if (count > filer.bytesLeft() || (count == 0 && kind != SurfaceRecipe::Kept))
        filer.setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer.filerStatus() == Zorv::eOk; ++i) {
        SurfaceSource source;
        source.object = filer.readSoftPointerId();
        // A role beyond the last one known becomes that one and doesn't make the recipe
        // unreadable.
        source.role = static_cast<SurfaceSource::Role>(
            std::min<std::uint8_t>(filer.readByte(), SurfaceSource::LeftMark));
        source.edge = static_cast<int>(filer.readInt());
        source.line = static_cast<int>(filer.readInt());
        recipe.sources.push_back(source);
    }
    // After damage the caller gets an empty recipe, not the part read so far.
    return filer.filerStatus() == Zorv::eOk ? recipe : SurfaceRecipe();
}

static void writePlace(ZrDbDwgFiler& filer, const KnownEdge& place)
{
    for (const ZrGePoint3d& point : {place.start, place.middle, place.end})
        filer.writePoint(point);
    filer.writeReal(place.length);
    filer.writeUInt(place.form);
}

static void readPlace(ZrDbDwgFiler& filer, KnownEdge& place)
{
    for (ZrGePoint3d* const point : {&place.start, &place.middle, &place.end})
        *point = filer.readPoint();
    place.length = filer.readReal();
    place.form = static_cast<std::uint32_t>(filer.readUInt());
}

void writeEdgePlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (const SurfaceSource& source : recipe.sources)
        writePlace(filer, source.place);
}

void readEdgePlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceSource& source : recipe.sources)
        readPlace(filer, source.place);
}

void writeMoves(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    for (std::size_t i = 0; i < recipe.sources.size(); ++i)
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
                filer.writeReal(row == column ? 1 : 0);
}

void readMoves(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    ZrGeMatrix3d ofSection;
    // All are read, also those not used, so that the filer stands behind them for what follows. Of
    // several usable moves of sections the last one counts.
    for (const SurfaceSource& source : recipe.sources) {
        ZrGeMatrix3d move;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
                move(row, column) = filer.readReal();
        const bool isSane = move.isUniScaledOrtho() && move.scale() > 1e-10; // else the file is damaged
        if (isSane && source.role == SurfaceSource::Section)
            ofSection = move;
    }
    if (recipe.kind != SurfaceRecipe::Swept)
        return;
    // Its numbers told where all lay when it was made. What cuts it was kept where it is.
    std::vector<SurfaceTrim> trims = std::exchange(recipe.trims, {});
    recipe = movedRecipe(std::move(recipe), ofSection);
    recipe.trims = std::move(trims);
}

void writeEndPlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe)
{
    // A trim that lacks places gets empty ones, as the reader expects one for each end: 3 ends
    // with 1 place write that one and 2 empty ones.
    for (const SurfaceTrim& trim : recipe.trims)
        for (std::size_t i = 0; i < trim.ends.size(); ++i)
            writePlace(filer, i < trim.places.size() ? trim.places[i] : KnownEdge());
}

void readEndPlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe)
{
    for (SurfaceTrim& trim : recipe.trims) {
        trim.places.resize(trim.ends.size());
        for (KnownEdge& place : trim.places)
            readPlace(filer, place);
    }
}

} // namespace zr
