// How a solid was made: of which pieces, how large each is, and what became of them. Nothing of it ever
// changes: an edit makes new steps and shares the others, so that copies and a failure cost nothing.
#pragma once

#include <map>

#include "geometry/matrices.h"
#include "modeler/shape_kernel.h"

class ZrDbDwgFiler;

namespace zr
{

struct Step;

struct Piece {
    std::shared_ptr<const Step> step; // null: nobody knows how it was made
    ZrGeMatrix3d place;               // from the step's coordinates to those around it

    explicit operator bool() const { return step != nullptr; }
};

struct Step {
    enum Kind : std::uint8_t { // the sizes of each, as ShapeKernel asks for them
        Body,                  // none: it is a shape and nothing more
        Box,
        Wedge,
        Frustum,
        Sphere,
        Torus,
        Pyramid,
        Extrusion,  // of an area: the way, the taper
        Revolution, // of an area: a point and the direction of the axis, the angle
        Union,
        Intersection,
        Difference, // the first piece without the others
        Fillets,    // how many edges the piece had; then an edge and its radius, again and again
        Chamfers,   // the same number, the face, the distance in it and beside it, then the edges
        Loft        // of areas: as numbersOf(LoftWishes) gives them
    };
    Kind kind = Body;
    std::vector<double> sizes;
    std::vector<Piece> pieces;
    mutable SharedShape shape; // in its own coordinates; made when somebody asks, unless it is a body
    mutable std::vector<PartsNow> parts = {}; // what became of those of each piece in it
    mutable bool isProven = false;            // see makes()
};

Piece bodyPiece(const SharedShape& shape);
Piece pieceOf(Step::Kind kind, std::vector<double> sizes, std::vector<Piece> pieces = {});
Piece combinedPieces(Combination how, const std::vector<Piece>& pieces);
// Fillets or chamfers of a solid that was made so. The sizes name parts as the solid does, and lack the
// number of its edges; the same pieces, combined anew, may have other numbers.
Piece blendedPiece(Step::Kind kind, std::vector<double> sizes, const Piece& history, const Shape& solid);
Piece movedPiece(const Piece& piece, const ZrGeMatrix3d& matrix);
ShapeResult shapeOf(const Piece& piece);
// Fillets and chamfers name their edges by numbers. Of a drawing another kernel may have given these, and
// they mean other edges now.
bool makes(const Piece& history, const Shape& solid);

// What the user drew and then combined: each piece that isn't made of others, counted from 1 on.
int pieceCount(const Piece& history);
Piece pieceAt(const Piece& history, int number); // in its place; null: there is none
// The history with another piece in place of that one, or without it. Null: nothing would be left, or fillets
// and chamfers would lose an edge.
Piece withPiece(const Piece& history, int number, const Piece& changed);
// All at once: in between their fillets might have no edge.
using PieceChanges = std::map<int, Piece>;
Piece withPieces(const Piece& history, const PieceChanges& changes);

// Without the fillets and chamfers whose faces have these middles. Null: some of them are no such faces.
Piece withoutBlends(const Piece& history, const std::vector<ZrGePoint3d>& middles);

// Places at which a piece can be taken hold of to change a size.
struct SizeHandle {
    ZrGePoint3d at, from;  // the size is the way between them
    bool isRadius = false; // or a distance that users know: a number that is typed is the whole size
};
std::vector<SizeHandle> sizeHandles(const Piece& piece);
Piece withHandleMoved(const Piece& piece, int handle, const ZrGeVector3d& way);

// The same for the radii of fillets and the distances of chamfers that were made last; then those in pieces.
std::vector<SizeHandle> blendHandles(const Piece& history, bool alsoInPieces = false);
std::vector<int> blendHandlesOf(const Piece& history, const Shape& solid, int face); // which made that one
Piece withBlendHandleMoved(const Piece& history, int handle, const ZrGeVector3d& way);

void writeHistory(ZrDbDwgFiler& filer, const Piece& history);
Piece readHistory(ZrDbDwgFiler& filer); // a damaged one reads as none, and the filer tells

} // namespace zr
