#include "database/exchange/others/text_frame.h"

#include "database/ZrDbMText.h"

namespace zr
{

void writeFrame(FieldWriter& f, const ZrDbMText& text)
{
    const TextColumns& columns = text.columns();
    f.put(10, text.direction());
    f.put(11, text.location());
    f.put(40, columns.kind == TextColumns::None ? text.width() : columns.width);
    f.put(41, text.height());
    f.put(42, text.actualWidth());
    f.put(43, text.actualHeight());
    f.put(71, static_cast<int>(columns.kind));
    if (columns.kind == TextColumns::None)
        return;
    f.put(72, columns.kind == TextColumns::Static ? columns.count : static_cast<int>(columns.heights.size()));
    f.put(44, columns.width);
    f.put(45, columns.gutter);
    f.put(73, columns.heights.empty() ? 1 : 0);
    f.put(74, 0);
    for (const double height : columns.heights)
        f.put(46, height);
}

} // namespace zr
