// Histories of solids in drawings and undo records.
#include <cmath>

#include "database/ZrDbDwgFiler.h"
#include "modeler/history.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/fields.h"

namespace zr
{
namespace
{

constexpr int deepest = 200; // of steps on steps; more than that is a damaged record

struct Needs {
    std::size_t sizes, pieces; // at least
};
// One row for each kind of step, in the order of Step::Kind, as it is looked up by that. Its
// length also bounds the kinds that a record may name, so a new kind needs a row here.
constexpr Needs needs[] = {{0, 0}, {3, 0}, {3, 0}, {4, 0}, {1, 0}, {2, 0}, {4, 0}, {4, 1},
                           {7, 1}, {0, 1}, {0, 1}, {0, 1}, {3, 1}, {5, 1}, {7, 2}};

// Writes kind, place, sizes, the shape of a body, and then the pieces in the same way. read() has
// to take them in exactly this order.
void write(ZrDbDwgFiler& filer, const Piece& piece, int depth)
{
    const Step& step = *piece.step;
    // Beyond that nobody asks for the pieces any more: what they made stays.
    const ShapeResult made =
        depth == deepest && step.kind != Step::Body ? shapeOf({piece.step, {}}) : ShapeResult();
    const Step plain{Step::Body, {}, {}, made.shape};
    const Step& written = made.shape ? plain : step;
    filer.writeByte(static_cast<std::uint8_t>(written.kind + 1)); // 0: there is none
    for (const auto& row : piece.place.entry)
        for (const double number : row)
            filer.writeReal(number);
    filer.writeUInt(written.sizes.size());
    for (const double size : written.sizes)
        filer.writeReal(size);
    if (written.kind == Step::Body)
        writeShape(filer, written.shape);
    filer.writeUInt(written.pieces.size());
    for (const Piece& inner : written.pieces)
        write(filer, inner, depth + 1);
}

// Hands back even a bad number; callers have to look at the status before they use it.
double readNumber(ZrDbDwgFiler& filer)
{
    const double number = filer.readReal();
    if (!isSane(number))
        filer.setFilerStatus(Zorv::eUnreadable);
    return number;
}

bool isPlace(const ZrGeMatrix3d& matrix)
{
    // A uniform scale counts with its third power, so the bound means a scale of about 1e-10.
    // Places get inverted later, which a vanishing one wouldn't allow.
    return matrix.isUniScaledOrtho() && std::abs(matrix.det()) > 1e-30;
}

bool isComplete(const Step& step)
{
    // Those who make shapes take the first sizes and pieces unasked, so they rely on this.
    return step.kind == Step::Body
               ? step.shape != nullptr
               : step.sizes.size() >= needs[step.kind].sizes && step.pieces.size() >= needs[step.kind].pieces;
}

Piece read(ZrDbDwgFiler& filer, int depth)
{
    const int kind = filer.readByte();
    if (kind == 0)
        return {};
    Piece piece;
    Step step;
    for (auto& row : piece.place.entry)
        for (double& number : row)
            number = readNumber(filer);
    const std::uint64_t sizes = filer.readUInt();
    // A number takes up space in the record, so a count above the bytes left can't be true, and it
    // is refused before the loop starts.
    if (depth > deepest || kind > static_cast<int>(std::size(needs)) || sizes > filer.bytesLeft() ||
        !isPlace(piece.place))
        filer.setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < sizes && filer.filerStatus() == Zorv::eOk; ++i)
        step.sizes.push_back(readNumber(filer));
    step.kind = static_cast<Step::Kind>(kind - 1);
    if (step.kind == Step::Body && filer.filerStatus() == Zorv::eOk)
        step.shape = readShape(filer);
    const std::uint64_t pieces = filer.readUInt();
    // A damaged piece sets the status, which also ends the loops of the steps around it.
    for (std::uint64_t i = 0; i < pieces && filer.filerStatus() == Zorv::eOk; ++i) {
        step.pieces.push_back(read(filer, depth + 1));
        // No piece at all is fine for a whole history, but not within a step.
        if (!step.pieces.back())
            filer.setFilerStatus(Zorv::eUnreadable);
    }
    if (filer.filerStatus() == Zorv::eOk && !isComplete(step))
        filer.setFilerStatus(Zorv::eUnreadable);
    if (filer.filerStatus() != Zorv::eOk)
        return {};
    // Drawings have known numbers of pieces, and combinations of one, that told in which order they were
    // made.
    if (isCombination(step))
        step.sizes.clear();
    // The combination vanishes, so its place goes to its only piece.
    if (isCombination(step) && step.pieces.size() == 1)
        return movedPiece(step.pieces.front(), piece.place);
    piece.step = std::make_shared<const Step>(std::move(step));
    return piece;
}

} // namespace

void writeHistory(ZrDbDwgFiler& filer, const Piece& history)
{
    // The single zero is what read() takes for no history.
    history ? write(filer, history, 0) : filer.writeByte(0);
}

Piece readHistory(ZrDbDwgFiler& filer)
{
    return read(filer, 0);
}

} // namespace zr
