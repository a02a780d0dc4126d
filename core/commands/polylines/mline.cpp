// MLINE. Side, scale and style are the drawing's settings and stay for the next one.
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "commandline/text_window.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "drawing/new_curves.h"
#include "hostui/file_requests.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/keyword_text.h"
#include "input/last_point.h"
#include "input/message_names.h"
#include "input/prompts.h"
#include "input/text_question.h"
#include "polylines/message_names.h"
#include "polylines/mlines.h"
#include "polylines/private/mline_styles.h"
#include "properties/property_values.h"
#include "settings/search_path.h"

namespace
{

ZrString nameOfSide()
{
    constexpr unsigned sides[] = {Message::MlineTop, Message::MlineZero, Message::MlineBottom};
    return rcCoreMsg(sides[curDwg->cmljust()]);
}

void showSettings()
{
    const ZrDbObjectPointer<ZrDbMlineStyle> style(curDwg->cmlstyleID());
    if (style && muttering())
        aprintf(rcCoreMsg(Message::MlineSettings), nameOfSide(), curDwg->cmlscale(), style->name());
}

void askSide()
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::MlineSides));
    input.prompt(rcCoreMsg(Message::AskMlineSide), nameOfSide());
    if (const int side = input.GetKeyword(); side > 0)
        curDwg->setCmljust(static_cast<short>(side - 1));
}

void askScale()
{
    double scale = curDwg->cmlscale();
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskMlineScale), scale);
    if (input.GetReal(&scale) == UDStatus::Value)
        curDwg->setCmlscale(scale);
}

void listStyles()
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->mLStyleDictionaryId());
    if (!styles)
        return;
    gotext();
    aprint(rcCoreMsg(Message::MlineStylesHeading));
    const std::unique_ptr<ZrDbDictionaryIterator> each(styles->newIterator());
    for (; !each->done(); each->next())
        if (const ZrDbObjectPointer<ZrDbMlineStyle> style(each->objectId()); style)
            aprintf(L"%-15s  %-25s\n", style->name(), style->look().description);
}

// Loads a style from a file that the user names. Null: he gave up, or it isn't there.
ZrDbObjectId loadStyle(const ZrString& name)
{
    const ZrString byDefault = getMlinesCoreServices()->getDefaultMlnFilename();
    ZrString chosen, path;
    if (dlfnloop(rcCoreMsg(Message::MlineFileTitle), byDefault, L"mln", FileRequest::DialogWanted,
                 ZrString::format(rcCoreMsg(Message::AskMlineFile), byDefault), nullptr,
                 chosen) != FileRequest::Given)
        return {};
    auto style = std::make_unique<ZrDbMlineStyle>();
    if (MainSearchPath::FindAlternateExtension(chosen, L"mln", path, 0) &&
        readMlStyleNamed(path, name, *style))
        return postMlStyleToDb(*curDwg, std::move(style));
    refuseAnswer(ZrString::format(rcCoreMsg(Message::NoSuchMlineStyle), name, chosen));
    return {};
}

void askStyle()
{
    ZrString name;
    while (askText(Message::AskMlineStyle, name) && !name.empty()) {
        if (asksForList(name)) {
            listStyles();
            continue;
        }
        name = name.substr(0, ZrDbMlineStyle::longestName);
        ZrDbObjectId style = mlStyleNamed(*curDwg, name);
        if (style.isNull())
            style = loadStyle(name);
        if (!style.isNull()) {
            curDwg->setCmlstyleID(style);
            return;
        }
    }
}

std::optional<ZrGePoint3d> askStart()
{
    constexpr void (*options[])() = {askSide, askScale, askStyle};
    for (;;) {
        showSettings();
        ZrGePoint3d point;
        const int answer =
            askPoint(rcCoreMsg(Message::AskMlineStart), point, rcCoreMsg(Message::MlineOptions));
        if (answer == UDStatus::Value)
            return point;
        if (answer < 1)
            return {};
        options[answer - 1]();
        if (cancel())
            return {};
    }
}

// Through points that the user gives, in his coordinates.
std::unique_ptr<ZrDbMline> through(const std::vector<ZrGePoint3d>& points)
{
    auto made = std::make_unique<ZrDbMline>();
    made->setStyle(curDwg->cmlstyleID());
    made->setJustification(static_cast<ZrDbMline::Justification>(curDwg->cmljust()));
    made->setScale(curDwg->cmlscale());
    made->setNormal(planeNormal());
    for (const ZrGePoint3d& point : points)
        made->appendSeg(inWorld(point));
    return made;
}

// Enter and Escape both keep what is there.
std::unique_ptr<ZrDbMline> askVertices(const ZrGePoint3d& start)
{
    std::vector<ZrGePoint3d> points{start};
    for (;;) {
        const std::size_t count = points.size();
        const bool canClose = count > 2;
        ZrGePoint3d next;
        const auto make = [&]() -> std::unique_ptr<ZrDbEntity> {
            std::vector<ZrGePoint3d> all = points;
            all.push_back(next);
            return through(all);
        };
        const ZrString question = rcCoreMsg(canClose    ? Message::AskMlineNext
                                            : count > 1 ? Message::AskMlineThird
                                                        : Message::AskMlineSecond);
        const ZrString words = rcCoreMsg(canClose ? Message::MlineCloseOrUndo : Message::MlineUndo);
        const ZrGePoint3d from = points.back();
        const int answer = askPoint(question, next, words, make, &from);
        if (answer == UDStatus::Value) {
            if (!next.isEqualTo(from))
                points.push_back(next);
            else
                aprintf(L"\n%s\n", rcCoreMsg(Message::PointsAreOne)); // a script goes on
        } else if (answer == 1 && canClose) {
            auto made = through(points);
            made->setClosedMline(true);
            return made;
        } else if (answer > 0) {
            if (count > 1)
                points.pop_back();
            setLastInputPoint(points.back());
        } else {
            return count > 1 ? through(points) : nullptr;
        }
    }
}

} // namespace

void mlineCmd()
{
    if (!curDwg)
        return;
    if (const ZrDbObjectPointer<ZrDbMlineStyle> current(curDwg->cmlstyleID()); !current)
        curDwg->setCmlstyleID(createDefaultMlineTable(*curDwg));
    const ZrDbObjectPointer<ZrDbMlineStyle> style(curDwg->cmlstyleID());
    if (!style || style->look().elements.empty()) {
        prompt(rcCoreMsg(Message::NoMlineStyle));
        return;
    }
    if (const auto start = askStart())
        addToDrawing(askVertices(*start));
}
