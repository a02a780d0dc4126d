#pragma once

#include <optional>
#include <utility>

#include "geometry/points.h"

// While one lives a text is edited in its place: keys and the pointer are for it.
class TextEditingScope
{
public:
    enum class Enter { BeginsLine, Ends, GoesOn, GoesDown }; // on to another text, down to another cell
    explicit TextEditingScope(Enter enter) : m_before(std::exchange(current, enter)) { ++count; }
    ~TextEditingScope()
    {
        --count;
        current = m_before;
    }
    TextEditingScope(const TextEditingScope&) = delete;
    TextEditingScope& operator=(const TextEditingScope&) = delete;
    static bool isActive() { return count > 0; }
    static Enter enterKey() { return current; }

private:
    static inline int count = 0;
    static inline Enter current = Enter::BeginsLine;
    const Enter m_before;
};

// Where a double click puts the caret of the next text that is edited; in world coordinates.
inline std::optional<ZrGePoint3d> nextEditPoint;
// The only text that the next TEXTEDIT changes, because a double click has shown it already.
inline std::optional<ZrGePoint3d> shownTextPlace;
inline void IPESetEditPoint(bool isUsed, const ZrGePoint3d& point)
{
    nextEditPoint = isUsed ? std::optional(point) : std::nullopt;
}
