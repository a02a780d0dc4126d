// The columns of a paragraph text: it runs through them from the left to the right.
#pragma once

#include <cstdint>
#include <vector>

struct TextColumns {
    // A static text has so many from the start, a dynamic one as many as its lines fill.
    enum Kind : std::uint8_t { None, Static, Dynamic };
    static constexpr int most = 1000;

    Kind kind = None;
    int count = 0;                // of a static text
    double width = 0, gutter = 0; // of each, and between two
    // Of a dynamic text whose columns differ; 0, or none of a further one: it takes the rest. Empty: all are
    // as high as the text.
    std::vector<double> heights;

    bool isPossible() const;
    bool operator==(const TextColumns&) const = default;
};
