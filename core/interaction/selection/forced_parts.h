// What programs change about picking parts of objects.
#pragma once

#include <set>

class ZrRxClass;

// Kinds of objects of which users always pick parts, never the whole. Those derived from them are other
// kinds.
std::set<const ZrRxClass*>& classesPickedInParts();

// With Ctrl a solid that knows its pieces gives one of them first. While one of these is set it gives faces,
// edges and vertices at once, as every other solid does.
struct PiecesPassedOver {
    bool byDrillingDown = false, bySolidBody = false;
    bool byQuestion = false; // that a piece is no answer to

    explicit operator bool() const { return byDrillingDown || bySolidBody || byQuestion; }
};
PiecesPassedOver& piecesPassedOver();
