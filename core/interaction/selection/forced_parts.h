// What programs change about picking parts of objects.
#pragma once

#include <set>
#include <utility>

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

// While this lives, a question takes no piece of a solid for an answer.
class PiecesAreNoAnswer
{
public:
    PiecesAreNoAnswer() : m_before(std::exchange(piecesPassedOver().byQuestion, true)) {}
    ~PiecesAreNoAnswer() { piecesPassedOver().byQuestion = m_before; }
    PiecesAreNoAnswer(const PiecesAreNoAnswer&) = delete;
    PiecesAreNoAnswer& operator=(const PiecesAreNoAnswer&) = delete;

private:
    bool m_before;
};
