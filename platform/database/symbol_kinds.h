// The numbers of the tables of a drawing.
#pragma once

#include <cstddef>

enum class SymbolKind : int {
    Block = 1,
    Layer = 2,
    TextStyle = 3,
    Linetype = 5,
    View = 6,
    Ucs = 7,
    Viewport = 8,
    Application = 9,
    DimStyle = 10,
    ViewportEntities = 11
};

inline constexpr std::size_t symbolKinds = 12;
