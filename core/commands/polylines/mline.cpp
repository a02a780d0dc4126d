// MLINE. Side, scale and style are the drawing's settings and stay for the next one.
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "hostui/file_requests.h"
#include "input/message_names.h"
#include "polylines/message_names.h"
#include "polylines/mlines.h"
#include "polylines/private/mline_styles.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "settings/search_path.h"

namespace
{

// Gives the side in the user's language, for the settings line and as the default in askSide.
ZrString nameOfSide()
{
    // Indexed by the stored setting itself: 0 is top, 1 zero, 2 bottom. A new order here would
    // show the wrong name for drawings that already hold a value.
    constexpr unsigned sides[] = {Message::MlineTop, Message::MlineZero, Message::MlineBottom};
    return rcCoreMsg(sides[curDwg->cmljust()]);
}

void showSettings()
{
    // Nothing is shown when the current style can't be opened or when muttering() is false.
    const ZrDbObjectPointer<ZrDbMlineStyle> style(curDwg->cmlstyleID());
    if (style && muttering())
        say(Message::MlineSettings, nameOfSide(), curDwg->cmlscale(), style->name());
}

void askSide()
{
    // The place of the keyword is the value stored, so this order must match nameOfSide() and,
    // through the cast in through(), ZrDbMline::Justification. "Zero" is stored as 1; a negative
    // place leaves the setting alone.
    constexpr const wchar_t* sides[] = {L"Top", L"Zero", L"Bottom"};
    if (const int side = askWord({Message::AskMlineSide, nameOfSide()}).placeIn(sides); side >= 0)
        curDwg->setCmljust(static_cast<short>(side));
}

void askScale()
{
    // Serves both as the default shown and as the place for the answer. The drawing's setting is
    // written only when a number was given.
    double scale = curDwg->cmlscale();
    if (askNumber({Message::AskMlineScale, scale}, scale).isGiven())
        curDwg->setCmlscale(scale);
}

// Called back by the question in askStyle(). The drawing's styles come first, then those that the
// usual file could add.
void listStyles()
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->mLStyleDictionaryId());
    if (!styles)
        return;
    openTextWindow();
    say(Message::MlineStylesHeading);
    const std::unique_ptr<ZrDbDictionaryIterator> each(styles->newIterator());
    for (; !each->done(); each->next())
        if (const ZrDbObjectPointer<ZrDbMlineStyle> style(each->objectId()); style)
            aprintf(L"%-15s  %-25s\n", style->name(), style->look().description);
    const ZrString usual = mlineStylesFile;
    say(Message::MlineStylesOfFile, usual);
    // A name that the drawing already has is left out here: it was listed above, and askStyle()
    // would take the drawing's style before looking in a file.
    for (const std::unique_ptr<ZrDbMlineStyle>& style : readMlStyles(usual))
        if (mlStyleNamed(*curDwg, style->name()).isNull())
            aprintf(L"%-15s  %-25s\n", style->name(), style->look().description);
}

// From the program's own file, or from one that the user names. Null: he gave up, or it isn't there.
ZrDbObjectId loadStyle(const ZrString& name)
{
    const ZrString byDefault = mlineStylesFile;
    ZrString chosen, path;
    // The usual file is tried before the user is asked for another. The style belongs to this
    // function until it is moved into postMlStyleToDb().
    if (auto usual = std::make_unique<ZrDbMlineStyle>(); readMlStyleNamed(byDefault, name, *usual))
        return postMlStyleToDb(*curDwg, std::move(usual));
    if (askFileName(rcCoreMsg(Message::MlineFileTitle), byDefault, L"mln", FileRequest::DialogWanted,
                    ZrString::format(rcCoreMsg(Message::AskMlineFile), byDefault), nullptr,
                    chosen) != FileRequest::Given)
        return {};
    // From here on the file is read by the path that was found, while messages show the name as
    // the user gave it.
    if (!MainSearchPath::FindAlternateExtension(chosen, L"mln", path, 0)) {
        refuseAnswer(Message::NoSuchMlineFile, chosen);
        return {};
    }
    auto style = std::make_unique<ZrDbMlineStyle>();
    if (readMlStyleNamed(path, name, *style))
        return postMlStyleToDb(*curDwg, std::move(style));
    refuseAnswer(Message::NoSuchMlineStyle, name, chosen);
    return {};
}

void askStyle()
{
    ZrString name;
    // A name that leads to no style brings the question back, also when the user gave up the file
    // dialog. The loop ends with a style set or with an answer that gives no text.
    while (askText(Message::AskMlineStyle, name, {.kind = TextKind::Name, .list = listStyles}).isGiven()) {
        // Cut before both searches, so that the drawing and the file are asked for the same name.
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

// Empty when the command should end. An option changes a setting and comes round again, so the
// settings line then shows the new value.
std::optional<OpenEnd> askStart()
{
    constexpr std::pair<const wchar_t*, void (*)()> options[] = {
        {L"Justification", askSide}, {L"Scale", askScale}, {L"STyle", askStyle}};
    for (;;) {
        showSettings();
        LocalPoint point;
        // Lives only as long as the point question. It is reset before an option runs, so that the
        // option's own questions are asked without it.
        std::optional<OpenEndsAllowed> mayTouch(std::in_place);
        const Answer answer = askPoint(Message::AskMlineStart, point, {.layPlane = true});
        mayTouch.reset();
        if (answer.isGiven())
            return OpenEnd::ofLastPoint(inWorld(point));
        const auto* const option = answer.rowIn(options);
        if (!option)
            return {};
        option->second();
        // An option that was cancelled ends the whole command instead of asking for the start
        // again.
        if (cancel())
            return {};
    }
}

// Makes a new object that is not in the drawing yet, from the settings as they are now. The
// preview calls it again and again, the end of the command once, so both look the same.
std::unique_ptr<ZrDbMline> through(const std::vector<LocalPoint>& points)
{
    auto made = std::make_unique<ZrDbMline>();
    made->setStyle(curDwg->cmlstyleID());
    made->setJustification(static_cast<ZrDbMline::Justification>(curDwg->cmljust()));
    made->setScale(curDwg->cmlscale());
    made->setNormal(planeNormal());
    for (const LocalPoint& point : points)
        made->appendSeg(inWorld(point));
    return made;
}

// Enter and Escape both keep what is there.
std::unique_ptr<ZrDbMline> askVertices(const OpenEnd& start)
{
    // Must keep at least one point, since each round reads points.back() before it asks.
    std::vector<LocalPoint> points{LocalPoint::fromWorld(start.pick)};
    for (;;) {
        const std::size_t count = points.size();
        // Closing needs three points: with two the closing segment would run back over the first.
        // One point asks for the second, two for the third, and from three on the question is
        // AskMlineNext.
        const bool canClose = count > 2;
        LocalPoint next = points.back();
        // Holds next by reference, so each call draws to wherever the question has moved it. The
        // points already given are copied and stay as they are.
        const auto make = [&]() -> std::unique_ptr<ZrDbEntity> {
            std::vector<LocalPoint> all = points;
            all.push_back(next);
            return through(all);
        };
        const unsigned question = canClose    ? Message::AskMlineNext
                                  : count > 1 ? Message::AskMlineThird
                                              : Message::AskMlineSecond;
        // Only the first segment can depend on the curve touched at the start. Once there is a
        // second point, each question runs from the last one.
        const Answer answer =
            start.curve && count == 1
                ? askLineFrom(start, question, points.front(), next, make)
                : askPoint(question, next, {.from = points.back(), .preview = make, .leavesPlane = false});
        if (answer.isGiven()) {
            if (next != points.back())
                points.push_back(next);
            else
                sayLine(Message::PointsAreOne); // a script goes on
        } else if (answer.is(L"Close")) {
            // The closing segment is drawn by the closed flag, so a last point that lies on the
            // first would leave a segment without length. A, B, C, A becomes A, B, C and is
            // closed.
            if (endsWhereItBegan(count, points.front(), points.back()))
                points.pop_back();
            auto made = through(points);
            made->setClosedMline(true);
            return made;
        } else if (answer.is(L"Undo")) {
            points.pop_back();
            // Relative input must count from the point that is now the last, not from the one
            // taken away.
            setLastPoint(points.back());
        } else {
            // A single point makes no multiline, hence null.
            return count > 1 ? through(points) : nullptr;
        }
    }
}

} // namespace

void mlineCmd()
{
    if (!curDwg)
        return;
    // The pointer is gone before the next statement, which opens whatever style is then current,
    // be it the old one or the one just made.
    if (const ZrDbObjectPointer<ZrDbMlineStyle> current(curDwg->cmlstyleID()); !current)
        curDwg->setCmlstyleID(createDefaultMlineTable(*curDwg));
    const ZrDbObjectPointer<ZrDbMlineStyle> style(curDwg->cmlstyleID());
    // A style without elements has no lines to draw, so the command stops before it asks for
    // points.
    if (!style || style->look().elements.empty())
        return say(Message::NoMlineStyle);
    if (const auto start = askStart())
        addToDrawing(askVertices(*start));
}
