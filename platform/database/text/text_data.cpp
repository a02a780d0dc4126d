/*
 * Lets a text's column follow when its place is transformed: the width grows with the width of the
 * letters, the height and the contents with their height.
 */
#include "database/text/text_data.h"

#include "database/text/paragraph_codes.h"

namespace zr
{

bool TextData::transformBy(const ZrGeMatrix3d& matrix, std::optional<ZrGeVector3d> reader, ZrGePoint2d centre)
{
    // Kept from before the change, as both factors below compare with it.
    const double height = place.height, width = height * place.widthFactor;
    if (!place.transformBy(matrix, reader, centre))
        return false;
    enlargeColumn(place.height * place.widthFactor / width, place.height / height);
    return true;
}

void TextData::enlargeColumn(double lines, double letters)
{
    TextColumn* const own = column();
    if (!own)
        return;
    own->width *= lines;
    own->height *= letters;
    text = withHeights(text, letters);
}

} // namespace zr
