/*
 * Serves the requests of list programs that draw over the drawing, switch screens, write in the
 * status line, calibrate a tablet and measure texts or lines. Arguments are checked first, then
 * turned into calls of the display, tablet and text routines, and results go back as lists or
 * through the caller's arrays. Much of the state is shared with the rest of the program: the
 * current colour, the viewport list, the current drawing and the style record that getts fills.
 * Lines end up in one helper, whether they come singly or as a list.
 */
#include "scripting/program_drawing.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrApApp.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/text_window.h"
#include "coordinates/status_line.h"
#include "coordinates/tablet_state.h"
#include "database/classic_lists.h"
#include "database/classic_text.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "display/display_queue.h"
#include "display/display_segments.h"
#include "display/display_services.h"
#include "display/entity_segments.h"
#include "geometry/lines_circles.h"
#include "regeneration/direct_vectors.h"
#include "regeneration/highlight.h"
#include "regeneration/redraw.h"
#include "scripting/private/entity_names.h"
#include "scripting/private/named_objects.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// How one line is drawn. The defaults give a plain line in the foreground colour, which also holds
// for a list that names no colour before its first points.
struct Ink {
    short colour = ZrCm::indexForeground;
    bool isHighlighted = false;
    bool goesAgain = false; // when it is drawn a second time
};

void draw(const ZrGePoint3d& from, const ZrGePoint3d& to, const Ink& ink)
{
    // Both flags together choose among four modes: a line that goes again and is highlighted takes
    // the contrast mode, one that only goes again the stroke mode.
    const DrawingMode mode = ink.goesAgain       ? ink.isHighlighted ? kFirstContrastMode : kStrokeMode
                             : ink.isHighlighted ? kHighlightStrokeMode
                                                 : kRenderMode;
    // The colour is global, so the former one is put back after the stroke; otherwise whatever is
    // drawn next would take the colour of this line.
    const ComplexColor before = std::exchange(color, ComplexColor::index(ink.colour));
    vclip2(StrokeInk::Current, {from, to}, mode, nullptr,
           ink.goesAgain ? StrokeKind::Twin : StrokeKind::Plain);
    color = before;
}

// The conversion works in place, so it gets a copy and the program's own point stays as it is.
ZrGePoint3d seen(const double* users)
{
    ZrGePoint3d point(users[0], users[1], users[2]);
    userToDisplay(point.data());
    return point;
}

bool isPoint(const resbuf* item)
{
    return item && (item->restype == RTPOINT || item->restype == RT3DPOINT);
}

// The sign carries the highlighting: −3 gives colour 3, highlighted. From 255 on the number is no
// colour any more, but asks for a line that goes when drawn again.
Ink inkOf(short colour)
{
    constexpr short contrast = 255;
    if (colour >= contrast)
        return {.goesAgain = true};
    return {static_cast<short>(std::abs(colour)), colour < 0, false};
}

// Rows are multiplied with the point as a column, and the fourth column is added as the shift. The
// fourth row isn't read, so there is no perspective division.
ZrGePoint3d changed(const double (*matrix)[4], const double* point)
{
    const auto row = [&](int i) {
        return matrix[i][0] * point[0] + matrix[i][1] * point[1] + matrix[i][2] * point[2] + matrix[i][3];
    };
    return {row(0), row(1), row(2)};
}
} // namespace

int zredGrDraw(const double* from, const double* to, int colour, int highlighted)
{
    constexpr int colours = 256;
    if (!from || !to || !GetCurVP())
        return ListStatus::Error;
    // Numbers outside 0 to 255 fall back to the foreground colour. Thus −1 draws in it and goes
    // again, while 300 is just a plain line.
    const bool isColour = colour >= 0 && colour < colours;
    draw(seen(from), seen(to),
         {isColour ? static_cast<short>(colour) : ZrCm::indexForeground, highlighted != 0, colour < 0});
    return ListStatus::Normal;
}

int zredGrVecs(const resbuf* list, const double (*matrix)[4])
{
    Ink ink;
    // With a matrix the points skip userToDisplay, as the matrix already leads to display
    // coordinates.
    const auto place = [&](const double* point) { return matrix ? changed(matrix, point) : seen(point); };
    // In a list 1, p1, p2, p3, p4, −2, p5, p6 the first two lines get colour 1 and the third
    // colour 2, highlighted. Any other item ends the list without an error. A point without a
    // partner answers Error, but lines before it have been drawn by then.
    for (; list && GetCurVP(); list = list->next) {
        if (list->restype == RTSHORT) {
            ink = inkOf(list->value.shortValue);
            continue;
        }
        if (!isPoint(list))
            break;
        if (!isPoint(list->next))
            return ListStatus::Error;
        draw(place(list->value.pointValue), place(list->next->value.pointValue), ink);
        // Steps over the second point of the pair; the loop itself then goes on to the next item.
        list = list->next;
    }
    return ListStatus::Normal;
}

int zredGraphScr()
{
    if (dragret)
        return ListStatus::Rejected;
    showDrawingScreen();
    return ListStatus::Normal;
}

int zredTextScr()
{
    if (dragret)
        return ListStatus::Rejected;
    showTextScreen();
    return ListStatus::Normal;
}

int zredTextPage()
{
    return zredTextScr();
}

int zredGrText(int box, const wchar_t* text, int)
{
    enum { Coordinates = -2, UsersLine = -1 };
    ZrApApp* const application = ZrApApp::theApp();
    // Box 0 and above are refused here, so what follows deals with −1, −2 and anything below.
    if (box > UsersLine || !application)
        return ListStatus::Error;
    if (box < Coordinates) {
        modelupd(1);
        modeline();
        coordline(nullptr);
    } else if (application->applicationStatusBar())
        application->setCoordinatesStr(ZrString(text ? text : L"").substr(0, statusLineWidth),
                                       box == Coordinates);
    return ListStatus::Normal;
}

int zredRedraw(const zds_name* name, int mode)
{
    enum { Shows = 1, Hides, Highlights, Plain };
    if (!name) {
        redrawViewport();
        return ListStatus::Normal;
    }
    const ZrDbObjectId entity = drawnEntity(name);
    if (entity.isNull())
        return ListStatus::Normal; // ERRNO tells
    // Comes before the segments are looked up, so that they match the objects as the program has
    // left them.
    synchZorvDisplay(true);
    ZrDbStub* const stub = entity;
    switch (mode) {
    // Showing and hiding work on the segment of the object, and the answer depends on whether it
    // has one. Highlighting doesn't ask for that.
    case Shows: zredShowSegment(segmentOf(stub)); return listStatus(segmentOf(stub) != 0);
    case Hides: zredHideSegment(segmentOf(stub)); return listStatus(segmentOf(stub) != 0);
    case Highlights: enthilit(stub); return ListStatus::Normal;
    case Plain: entdehilit(stub); return ListStatus::Normal;
    default: return ListStatus::Error;
    }
}

// The rows, then the normal. False: these are no four points.
static bool takeCalibration(const resbuf* item, double (&calibration)[4][3])
{
    // Fills the three rows and then the normal, in the order of the list. Only the end of the list
    // or a None item may follow the fourth point.
    for (double(&each)[3] : calibration) {
        if (!item || (item->restype != RT3DPOINT && item->restype != RTPOINT))
            return false;
        std::copy_n(item->value.pointValue, 3, each);
        // A flat point says nothing about its third coordinate, so whatever stands there is
        // replaced by 0.
        if (item->restype == RTPOINT)
            each[2] = 0;
        item = item->next;
    }
    return !item || item->restype == ItemType::None;
}

int zredTablet(const resbuf* arguments, resbuf** result)
{
    constexpr short badArguments = 70, asks = 0, sets = 1;
    if (dragret)
        return ListStatus::Rejected;
    // Without a short number in front the code becomes −1, which neither asks nor sets and so ends
    // as bad arguments.
    const short code = arguments && arguments->restype == RTSHORT ? arguments->value.shortValue : short{-1};
    double now[4][3] = {};
    // A request to set needs four valid points and a tablet that takes them; if either fails, the
    // answer is the number for bad arguments.
    const bool isSound = code == asks ? !arguments->next || arguments->next->restype == ItemType::None
                                      : code == sets && takeCalibration(arguments->next, now) &&
                                            gtabcal(1, now, now[3]) == TabletStatus::Done;
    // After setting, too, the calibration is read back, so the result tells what holds now and not
    // just what was passed in.
    const int status = isSound ? gtabcal(0, now, now[3]) : badArguments;
    if (status != TabletStatus::Done)
        return refuse(status);
    // The list starts with 1 even if the program only asked, so it can be passed back unchanged to
    // restore this calibration.
    if (result)
        *result = zrutBuildList(RTSHORT, sets, RT3DPOINT, now[0], RT3DPOINT, now[1], RT3DPOINT, now[2],
                                RT3DPOINT, now[3], 0);
    return ListStatus::Normal;
}

int zredVports(resbuf** viewports)
{
    if (!viewports)
        return ListStatus::Error;
    // Starting at 1 keeps the divisions below from meeting a 0 when there is no viewport or an
    // empty one.
    int left = 0, bottom = 0, right = 0, top = 0, width = 1, height = 1;
    for (const ZrViewport* each = windlist; each; each = each->next()) { // together they fill the window
        each->windowBounds(left, bottom, right, top);
        width = std::max(width, right + 1);
        height = std::max(height, top + 1);
    }
    ValueListBuilder list;
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        each->windowBounds(left, bottom, right, top);
        // Bounds include their last pixel, hence the + 1. Two viewports from 0 to 499 and 500 to
        // 999 give a width of 1000: the first ends at 500 / 1000 = 0.5, exactly where the second
        // begins.
        const double low[] = {1. * left / width, 1. * bottom / height, 0},
                     high[] = {(right + 1.) / width, (top + 1.) / height, 0};
        list.add(zrutBuildList(ItemType::ListBegin, RTSHORT, each->windowNumber(), RTPOINT, low, RTPOINT,
                               high, ItemType::ListEnd, 0));
    }
    *viewports = list.take().release();
    return ListStatus::Normal;
}

namespace
{
bool failsBecause(int errorNumber)
{
    refuse(errorNumber);
    return false;
}

// What a list or an object says about a text. A height or width factor of 0 means that none was
// given, and the style fills it in later.
struct MeasuredText {
    ZrString text, tag, style;
    bool showsTag = false; // as definitions of attributes do
    ZrDbObjectId styleId;
    double height = 0, widthFactor = 0, obliquing = 0;
    bool hasObliquing = false;
    int generation = 0;
};

constexpr int backward = 2, upsideDown = 4;

bool readObject(const zds_name& name, MeasuredText& text)
{
    const ZrDbObjectId id = objectNamed(&name);
    const ZrDbObjectPointer<ZrDbText> object(id);
    // For a null id objectNamed has already set ERRNO; only an object that can't be opened as a
    // text needs its own number.
    if (!object)
        return id.isNull() ? false : failsBecause(ListError::CantBeMade);
    text.text = object->textString();
    if (const auto* const attribute = ZrDbTaggedText::cast(object))
        text.tag = attribute->tag();
    text.showsTag = ZrDbAttributeDefinition::cast(object) != nullptr;
    text.styleId = object->textStyle();
    text.height = object->height();
    text.widthFactor = object->widthFactor();
    text.generation = (object->isBackward() ? backward : 0) | (object->isUpsideDown() ? upsideDown : 0);
    return true;
}

// Items are taken in order and later ones win: a 40 behind the −1 replaces the height of the named
// object, while one before it is overwritten by that object.
bool readText(const resbuf* list, MeasuredText& text)
{
    for (; list && list->restype != ItemType::None; list = list->next)
        switch (list->restype) {
        case -1:
            if (!readObject(list->value.nameValue, text))
                return false;
            break;
        case 0: {
            const ZrString kind(list->value.stringValue);
            text.showsTag = kind.equalsNoCase(L"ATTDEF");
            if (!text.showsTag && !kind.equalsNoCase(L"TEXT") && !kind.equalsNoCase(L"ATTRIB"))
                return failsBecause(ListError::CantBeMade);
            break;
        }
        case 1: text.text = list->value.stringValue; break;
        case 2: text.tag = list->value.stringValue; break;
        case 7: text.style = list->value.stringValue; break;
        case 40: text.height = list->value.realValue; break;
        case 41: text.widthFactor = list->value.realValue; break;
        case 51:
            text.obliquing = list->value.realValue;
            text.hasObliquing = true;
            break;
        case 71: text.generation = list->value.shortValue & (backward | upsideDown); break;
        default: break;
        }
    // Waits until the whole list is read, as group 2 with the tag may stand behind group 0 with
    // the type.
    if (text.showsTag)
        text.text = text.tag;
    return !text.text.empty() || failsBecause(ListError::Missing);
}
} // namespace

int zredTextBox(const resbuf* list, double* low, double* high)
{
    MeasuredText text;
    if (!curDwg || !low || !high || !readText(list, text))
        return ListStatus::Error;
    // A style named by group 7 wins over that of the object, and the current text style of the
    // drawing serves if neither is given.
    ZrDbObjectId id = text.styleId.isNull() ? curDwg->textstyle() : text.styleId;
    if (!text.style.empty() && SymUtil::getSymbolId(SymUtil::kTextStyle, text.style, id, curDwg) != Zorv::eOk)
        return refuse(ListError::TextStyle);
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id);
    // Also loads the style into ts_rec, which the fallbacks for height, width and obliquing read
    // below, so it must come before them.
    if (!style || getts(style->tableIndex(), curDwg) <= 0)
        return refuse(ListError::TextStyle);
    // The first usable height counts: the given one, then the fixed one of the style, then the
    // last one used with it. Without group 40 and with a style height of 0, lastHeight is taken.
    const double height = text.height > 0         ? text.height
                          : ts_rec.height > 1e-10 ? ts_rec.height
                                                  : ts_rec.lastHeight;
    double corner[2] = {}, opposite[2] = {};
    // An obliquing of 0 is a valid wish for upright text, so a flag tells whether it was given;
    // for the width factor, being above 0 is enough.
    if (!txtbox(text.text, height, false, -1, false, text.generation, style->tableIndex(),
                text.widthFactor > 0 ? text.widthFactor : ts_rec.widthFactor,
                text.hasObliquing ? text.obliquing : ts_rec.obliquing, corner, opposite))
        return refuse(ListError::Text);
    std::copy_n(corner, 2, low);
    std::copy_n(opposite, 2, high);
    low[2] = high[2] = 0;
    return ListStatus::Normal;
}

int zrdbInters(const double* from1, const double* to1, const double* from2, const double* to2, int onLines,
               double* point)
{
    if (!from1 || !to1 || !from2 || !to2 || !point)
        return ListStatus::Error;
    double points[4][3], crossing[3];
    const double* const given[] = {from1, to1, from2, to2};
    for (int i = 0; i < 4; ++i)
        std::copy_n(given[i], 3, points[i]);
    // The crossing goes into an array of its own and is copied only on success, so the caller's
    // point stays untouched if the lines don't meet.
    if (!int3dline(points, onLines != 0, crossing))
        return ListStatus::Error;
    std::copy_n(crossing, 3, point);
    return ListStatus::Normal;
}
