#pragma once

#include <optional>
#include <utility>

#include "geometry/points.h"

// While one lives a text is edited in its place: keys and the pointer are for it.
class TextEditingScope
{
public:
    TextEditingScope() { ++count; }
    ~TextEditingScope() { --count; }
    TextEditingScope(const TextEditingScope&) = delete;
    TextEditingScope& operator=(const TextEditingScope&) = delete;
    static bool isActive() { return count > 0; }

private:
    static inline int count = 0;
};

// Where a double click puts the caret of the next text that is edited; in world coordinates.
inline std::optional<ZrGePoint3d> nextEditPoint;
// The only text that the next TEXTEDIT changes, because a double click has shown it already.
inline std::optional<ZrGePoint3d> shownTextPlace;
inline void IPESetEditPoint(bool isUsed, const ZrGePoint3d& point)
{
    nextEditPoint = isUsed ? std::optional(point) : std::nullopt;
}
