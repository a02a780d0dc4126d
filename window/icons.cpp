/*
 * Turns the program's pictures and colours into images and icons of the toolkit.
 */
#include "window/icons.h"

#include "gi/colour.h"

#include <QImage>
#include <QPainter>
#include <QPixmap>

QImage imageOf(const Imvel::Image& picture)
{
    if (picture.isEmpty())
        return {};
    // Only borrows the pixels, which must lie row after row without gaps. mirrored() turns them
    // upside down into a copy that can outlive the picture.
    const QImage rows(reinterpret_cast<const uchar*>(picture.row(0)), picture.width(), picture.height(),
                      QImage::Format_RGBA8888);
    return rows.mirrored();
}

QIcon iconOf(const Imvel::Image& picture)
{
    return picture.isEmpty() ? QIcon() : QIcon(QPixmap::fromImage(imageOf(picture)));
}

QIcon swatchOf(const ZrCmColor& colour)
{
    QPixmap picture(14, 14);
    picture.fill(Qt::transparent);
    if (colour.isByIndex() || colour.isByRGB()) {
        QPainter painter(&picture);
        painter.setPen(Qt::gray); // white ones are seen, too
        painter.setBrush(QColor(colour.red(), colour.green(), colour.blue()));
        // One less, as the outline is drawn one pixel further: 13 fills all 14.
        painter.drawRect(0, 0, picture.width() - 1, picture.height() - 1);
    }
    return picture;
}
