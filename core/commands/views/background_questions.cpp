#include "views/background_questions.h"

#include <memory>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "references/attach_picture.h"
#include "viewports/backgrounds.h"
#include "viewports/message_names.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"

namespace
{
using Made = std::unique_ptr<ZrDbBackground>;

// Enter keeps it. False: cancelled.
bool askColour(unsigned question, ZrCmColor& colour)
{
    return zredSetColorPrompt(rcCoreMsg(question), colour, false);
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
    enum Way { Fill = 1, Stretch, Centre, Tile };
    const ZrString file = askPictureFile(Message::BackgroundPictureTitle, Message::AskBackgroundPicture);
    const int way =
        file.empty() ? UDStatus::Cancelled : askKeyword(Message::AskPictureWay, Message::PictureWayKeywords);
    if (way <= 0 && way != UDStatus::Null)
        return nullptr;
    auto made = std::make_unique<ZrDbImageBackground>();
    made->setImageFilename(file);
    made->setFitToScreen(way == Fill || way == Stretch || way == UDStatus::Null);
    made->setMaintainAspectRatio(way != Stretch);
    made->setUseTiling(way == Tile);
    return made;
}
} // namespace

std::optional<ZrDbObjectId> askBackground()
{
    enum Kind { Solid = 1, Gradient, Image, Sky, None };
    const int kind = askKeyword(Message::AskBackground, Message::BackgroundKeywords);
    if (kind == None)
        return ZrDbObjectId();
    if (kind == Sky) {
        if (!(GetCurVP()->settings().view.mode & ViewMode::Perspective))
            sayLine(Message::SkyNeedsPerspective);
        return ViewportBackground::newSky(*GetCurVP());
    }
    Made made = kind == Solid      ? askSolid()
                : kind == Gradient ? askGradient()
                : kind == Image    ? askImage()
                                   : nullptr;
    ZrDbObjectId id;
    if (!made || !ViewportBackground::appendBackground(curDwg, made.get(), nullptr, id))
        return {};
    (void)made.release(); // the drawing's
    return id;
}
