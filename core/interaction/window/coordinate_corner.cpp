// Where the pointer is, in the lower right corner of the current viewport (VPCOORDDISPLAY).
#include "window/coordinate_corner.h"

#include <memory>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "window/corner_words.h"

namespace
{
// Kept among the globals of a document, so each drawing has its own text and picture.
struct CoordinateCorner {
    std::unique_ptr<OverlayPicture> picture; // null: the user doesn't want it
    short window = 0;                        // that it lies over
    ZrString text;
    int height = 0; // pixels
};

// Decides anew on each call whether there is a picture, for new text as well as for a switched
// variable. The text outlives the picture, so switching the variable on brings back the last
// coordinates before the pointer moves.
void show(CoordinateCorner& corner)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || corner.text.empty() || !ZrRxVariablesDictionary::getBool(L"VPCOORDDISPLAY"))
        return corner.picture.reset();
    // A picture isn't carried over to another viewport: a different window number makes a new one,
    // and the assignment ends the old one.
    if (!corner.picture || corner.window != viewport->windowNumber())
        corner.picture = std::make_unique<OverlayPicture>();
    corner.window = viewport->windowNumber();
    const DisplayRect& seen = viewport->scale().window;
    OverlayPicture::Label label;
    label.place = {seen.xMax, seen.yMin}; // it gives way to the borders
    label.away = 0;
    label.picture = paintCornerWords(*viewport, corner.text);
    // Remembered for zrGetCoordHeight, which others ask without painting.
    corner.height = label.picture.height();
    corner.picture->show({}, label);
}

class CoordinatesFollowPointer : public ZrCoordinateSystemReactor
{
public:
    void coordinateChanged(const ZrString& text) override
    {
        auto& corner = GetDocGlobals()->part<CoordinateCorner>();
        corner.text = text;
        show(corner);
    }
    void outsideOfActiveViewport(bool) override {}
    void crosshairHidden(bool) override {}
};

CoordinatesFollowPointer follower;
} // namespace

// The constant exists for its initialiser, which registers the callback. The variable may change
// while there is no document, hence the test.
[[maybe_unused]] static const bool followsSwitch = whenVariableChanges(L"VPCOORDDISPLAY", [] {
    if (ZrDocGlobals* const globals = GetDocGlobals())
        show(globals->part<CoordinateCorner>());
});

int zrGetCoordHeight()
{
    constexpr int gap = 5;
    ZrDocGlobals* const globals = GetDocGlobals();
    const CoordinateCorner* const corner = globals ? &globals->part<CoordinateCorner>() : nullptr;
    // The picture decides, since height keeps its last value after the picture has gone. A picture
    // 18 pixels high gives 23.
    return corner && corner->picture ? corner->height + gap : 0;
}

void startCoordinateCorner()
{
    ZrCoordinateSystemManager::instance()->addReactor(&follower);
}

void stopCoordinateCorner()
{
    ZrCoordinateSystemManager::instance()->removeReactor(&follower);
}
