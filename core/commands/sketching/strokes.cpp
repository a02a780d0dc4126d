/*
 * Asks for places of the pen while strokes are shown, and tells how the plane and the pixels lie
 * in the view. askPen gives the question two callbacks that share the caller's PenPlace: one
 * writes the point just read into it, the other notes whether it has moved and then has the caller
 * build what is shown. The shown strokes are an entity with its own world points, so the caller's
 * strokes may change meanwhile.
 */
#include "sketching/private/strokes.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDbEntity.h"
#include "drawing/new_curves.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiWorldDraw.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "requests/request_bits.h"
#include "sketching/message_names.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{
class ShownStrokes : public ZrDbEntity
{
public:
    ShownStrokes(const std::vector<Stroke>& strokes, unsigned short colour) : m_colour(colour)
    {
        for (const Stroke& stroke : strokes) {
            m_strokes.emplace_back();
            for (const ZrGePoint3d& point : stroke)
                m_strokes.back().push_back(inWorld(LocalPoint::ofNumbers(point)));
        }
    }

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        draw->subEntityTraits().setColor(m_colour);
        for (const auto& stroke : m_strokes)
            draw->geometry().polyline(static_cast<unsigned>(stroke.size()), stroke.data());
        return true;
    }

private:
    const unsigned short m_colour;
    std::vector<std::vector<ZrGePoint3d>> m_strokes;
};
} // namespace

bool isPlaneOnEdge()
{
    constexpr double onEdge = 1e-10;
    const ZrViewport* const view = GetCurVP();
    // Seen on edge, the view's direction is at right angles to the plane's normal, so their
    // product is near 0. Without a viewport the answer is false.
    if (!view || std::abs(view->settings().view.direction.normal().dotProduct(planeNormal())) > onEdge)
        return false;
    say(Message::PlaneOnEdge);
    return true;
}

double unitsPerPixel()
{
    ZrGePoint3d from, to;
    // The width of one pixel; 0 if either end can't be converted.
    return pixelToLocal(0, 0, from.data()) && pixelToLocal(1, 0, to.data()) ? from.distanceTo(to) : 0;
}

Answer askPen(const Question& question, PenPlace& place,
              const std::function<std::unique_ptr<ZrDbEntity>()>& show)
{
    const auto read = [&](Reading& input) {
        LocalPoint point = LocalPoint::ofNumbers(place.point);
        input.point(point);
        place.point = point.numbers();
        place.isRelease = input.how() & InputResult::AtRelease;
    };
    const auto shown = [&] {
        // Once true it stays true for this request. The exchange compares with the previous place
        // and stores the new one in one step.
        place.hasMoved |= place.point != std::exchange(place.pointer, place.point);
        return show();
    };
    place.hasMoved = false;
    return askByReading(
        question, read,
        {.control = InputControl::NoObjectSnap | InputControl::TakesRelease, .preview = shown});
}

std::unique_ptr<ZrDbEntity> shownStrokes(const std::vector<Stroke>& strokes, unsigned short colour)
{
    return std::make_unique<ShownStrokes>(strokes, colour);
}
