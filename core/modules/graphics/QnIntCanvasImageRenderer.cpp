/*
 * Decodes the bytes of a picture on the first drawing and keeps the pixels for later ones. The
 * bytes are given up at that point, so a picture that yields no pixels answers NoPicture from then
 * on.
 */
#include "modules/graphics/QnIntCanvasImageRenderer.h"

#include "gi/ZrGiWorldDraw.h"
#include "imaging/image.h"
#include "transients/text_and_pictures.h"

QnIntCanvasImageRenderer::Status
QnIntCanvasImageRenderer::renderImageOnCanvasFromBuffer(ZrGiViewportDraw* draw, const ZrGePoint3d& upperLeft,
                                                        const ZrGePoint3d& lowerRight)
{
    if (const std::string bytes = std::exchange(m_bytes, {}); !bytes.empty()) {
        const Imvel::Image picture = zr::decodeImage(bytes);
        m_pixels = pixelsOf(picture);
        m_width = static_cast<unsigned>(picture.width());
        m_height = static_cast<unsigned>(picture.height());
    }
    if (m_pixels.empty())
        return NoPicture;
    // The picture is spanned from its lower left corner: for (0,10) and (20,0) that is (0,0), with
    // sides (20,0,0) and (0,10,0).
    const ZrGePoint3d corner(upperLeft.x, lowerRight.y, 0);
    const bool isDrawn =
        draw->geometry().image({m_width, m_height, m_pixels.data()}, corner,
                               {lowerRight.x - upperLeft.x, 0, 0}, {0, upperLeft.y - lowerRight.y, 0});
    return isDrawn ? NotDrawn : Drawn; // true: the user interrupts
}
