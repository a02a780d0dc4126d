// What texts keep.
#pragma once

#include "database/text/place.h"
#include "runtime/ZrString.h"

struct ZrFontDescription;

namespace zr
{

// What attributes with paragraphs have beside a text's place.
struct TextColumn {
    double width = 0, height = 0; // 0: only paragraphs end lines
    double spacing = 1;
    bool isExact = false;
};

class TextData : public ZrDbImpEntity
{
public:
    int tcode() const override { return 7; }
    void fields(Fields& f) override;
    virtual const ZrString& shownText() const { return text; }
    virtual TextColumn* column() const { return nullptr; } // null: a single line
    const ZrFontDescription* fontsOfPiece() const { return stub() ? nullptr : ownFonts; }
    bool showsParagraphs() const { return column() && &shownText() == &text; }

    // False and unchanged when the matrix leaves no height.
    bool transformBy(const ZrGeMatrix3d& matrix, std::optional<ZrGeVector3d> reader = {},
                     ZrGePoint2d centre = {});
    void enlargeColumn(double lines, double letters); // its letters have grown

    TextPlace place;
    ZrGePoint3d alignment;
    ZrString text;
    ZrDbStub* style = nullptr;
    const ZrFontDescription* ownFonts = nullptr; // of a piece (fonts_of_pieces.h)
    signed char horizontal = 0, vertical = 0;
};

} // namespace zr
