/*
 * Asks for the kind of a background, lets a helper ask for its details and adds the object to the
 * current drawing. The helpers give null when the user gives up, which becomes an empty result; a
 * null id is different and means that None was chosen. A sky needs no details and is made for the
 * current viewport directly.
 */
#include "views/background_questions.h"

#include <memory>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "questions/questions.h"
#include "references/attach_picture.h"
#include "viewports/backgrounds.h"
#include "viewports/message_names.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"

namespace
{
using Made = std::unique_ptr<ZrDbBackground>;

bool askColour(unsigned question, ZrCmColor& colour)
{
    return ::askColour(question, colour, {.takesLogical = false}).isGiven();
}

Made askSolid()
{
    auto made = std::make_unique<ZrDbSolidBackground>();
    ZrCmColor colour = made->colorSolid();
    if (!askColour(Message::AskBackgroundColour, colour))
        return nullptr;
    made->setColorSolid(colour);
    return made;
}

Made askGradient()
{
    auto made = std::make_unique<ZrDbGradientBackground>();
    ZrCmColor top = made->colorTop(), middle = made->colorMiddle(), bottom = made->colorBottom();
    // The first question given up ends the row, and the object gets its colours only when all
    // three are known.
    if (!askColour(Message::AskTopColour, top) || !askColour(Message::AskMiddleColour, middle) ||
        !askColour(Message::AskBottomColour, bottom))
        return nullptr;
    made->setColorTop(top);
    made->setColorMiddle(middle);
    made->setColorBottom(bottom);
    made->setHeight(1);
    return made;
}

Made askImage()
{
    const ZrString file = askPictureFile(Message::BackgroundPictureTitle, Message::AskBackgroundPicture);
    // Without a file there is nothing to place, so the second question is left out.
    const Answer way =
        file.empty() ? Answer::cancelled() : askWord(Message::AskPictureWay, {.byDefault = L"Fills"});
    if (!way.isOption())
        return nullptr;
    auto made = std::make_unique<ZrDbImageBackground>();
    made->setImageFilename(file);
    // Fills fits the picture and keeps its proportions, Stretched fits it and gives them up, Tiled
    // repeats it unfitted.
    made->setFitToScreen(way.is(L"Fills") || way.is(L"Stretched"));
    made->setMaintainAspectRatio(!way.is(L"Stretched"));
    made->setUseTiling(way.is(L"Tiled"));
    return made;
}
} // namespace

std::optional<ZrDbObjectId> askBackground()
{
    const Answer kind = askWord(Message::AskBackground);
    if (kind.is(L"None"))
        return ZrDbObjectId();
    if (kind.is(L"sKy")) {
        // Only a remark: the sky is made all the same.
        if (!(GetCurVP()->settings().view.mode & ViewMode::Perspective))
            sayLineOfShortfall(Message::SkyNeedsPerspective);
        return ViewportBackground::newSky(*GetCurVP());
    }
    // An answer that is none of these words, a cancelled one too, ends in null and so in an empty
    // result.
    Made made = kind.is(L"Solid")      ? askSolid()
                : kind.is(L"Gradient") ? askGradient()
                : kind.is(L"Image")    ? askImage()
                                       : nullptr;
    ZrDbObjectId id;
    // If the drawing doesn't take the object, it is still owned here and deleted on return;
    // release must wait until that is settled.
    if (!made || !ViewportBackground::appendBackground(curDwg, made.get(), nullptr, id))
        return {};
    (void)made.release(); // the drawing's
    return id;
}
